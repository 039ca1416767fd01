import type { Topic } from '../../../../model/topic'
import { page, state } from '../../../../navigation/page_state'
import { HttpApi } from '../../../../net/http_api'
import type { Reply } from '../../../../net/http_api/endpoint'
import { isUnsure } from '../../../../net/response/failure_code'
import { EditorState } from '../../../../widget/editor/editor_state'
import { VisibilityEditor } from '../../../../widget/editor/visibility_editor'
import { topicChanges, visibilities, visibilityOf } from './topic_marks'

export class EditTopicPermissionPageState extends EditorState<{ topic: Topic }, Topic> {
  @state accessor isPublic = false
  /** The server may have done what it was asked for, though nobody could tell. */
  #isUnsure = false

  override initState() {
    this.isPublic = visibilityOf(this.args.topic).value
  }

  async finish() {
    const { isPublic } = this
    const { id, isPublic: present } = this.args.topic
    if (isPublic === (present !== 0) && !this.#isUnsure) return
    await this.send(
      () => topicChanges.save(id, { isPublic: Number(isPublic) }, () => this.#change(isPublic)),
      ({ topic }) => topic!,
    )
  }

  /** Each change is told in the conversation. So after a lost reply it isn't made again, but looked for. */
  async #change(isPublic: boolean): Promise<Reply<{ topic?: Topic }>> {
    const { id, sessionId, sessionType } = this.args.topic
    const reply = await HttpApi.setSessionTopicIsPublic({ topicId: id, isPublic })
    if (!isUnsure(reply)) return reply
    const present = await HttpApi.checkTopicMode({ sessionId, sessionType, topicId: id })
    this.#isUnsure = present.code !== 0
    return present.code === 0 && present.topic?.isPublic === Number(isPublic) ? present : reply
  }
}

export const EditTopicPermissionPage = page(EditTopicPermissionPageState, ({ state }) => (
  <VisibilityEditor state={state} title="话题可见范围" options={visibilities} />
))

import type { Topic } from '../../../../model/topic'
import { page, state } from '../../../../navigation/page_state'
import { HttpApi } from '../../../../net/http_api'
import { EditorState } from '../../../../widget/editor/editor_state'
import { VisibilityEditor } from '../../../../widget/editor/visibility_editor'
import { topicChanges, visibilities, visibilityOf } from './topic_marks'

export class EditTopicPermissionPageState extends EditorState<{ topic: Topic }, Topic> {
  @state accessor isPublic = false

  override initState() {
    this.isPublic = visibilityOf(this.args.topic).value
  }

  async finish() {
    const { isPublic } = this
    const { id, isPublic: present } = this.args.topic
    if (isPublic === (present !== 0)) return
    await this.send(
      () =>
        topicChanges.save(id, { isPublic: Number(isPublic) }, () =>
          HttpApi.setSessionTopicIsPublic({ topicId: id, isPublic }),
        ),
      ({ topic }) => topic,
    )
  }
}

export const EditTopicPermissionPage = page(EditTopicPermissionPageState, ({ state }) => (
  <VisibilityEditor state={state} title="话题可见范围" options={visibilities} />
))

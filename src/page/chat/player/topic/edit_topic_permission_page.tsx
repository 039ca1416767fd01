import type { Topic } from '../../../../model/topic'
import { page, PageState, state } from '../../../../navigation/page_state'
import { HttpApi } from '../../../../net/http_api'
import { showErrorSnackBar } from '../../../../utils/message'
import { VisibilityEditor } from '../../../../widget/editor/visibility_editor'
import { visibilities, visibilityOf } from './topic_marks'

class EditTopicPermissionPageState extends PageState<{ topic: Topic }, Topic> {
  @state accessor isPublic = false

  override initState() {
    this.isPublic = visibilityOf(this.args.topic).value
  }

  async finish() {
    const { isPublic, args } = this
    if (isPublic === (args.topic.isPublic !== 0)) return
    const reply = await HttpApi.setSessionTopicIsPublic({ topicId: args.topic.id, isPublic })
    if (reply.code !== 0) return showErrorSnackBar(reply.msg)
    this.pop(reply.topic)
  }
}

export const EditTopicPermissionPage = page(EditTopicPermissionPageState, ({ state }) => (
  <VisibilityEditor state={state} title="话题可见范围" options={visibilities} />
))

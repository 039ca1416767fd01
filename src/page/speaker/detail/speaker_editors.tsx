import { page } from '../../../navigation/page_state'
import { EditorFrame, FieldCard } from '../../../widget/editor/editor'
import { VisibilityEditor, visibilityOptions } from '../../../widget/editor/visibility_editor'
import { EditAISpeakerNamePageState, EditAISpeakerPermissionPageState } from './speaker_editor_states'

const maxNameLength = 10

export const EditAISpeakerNamePage = page(EditAISpeakerNamePageState, ({ state }) => (
  <EditorFrame state={state} title="修改AI机器人名称">
    <FieldCard state={state} label="名称" limit={maxNameLength} />
  </EditorFrame>
))

export const EditAISpeakerPermissionPage = page(EditAISpeakerPermissionPageState, ({ state }) => (
  <VisibilityEditor state={state} title="AI机器人可见范围" options={visibilityOptions('仅自己可见')} />
))

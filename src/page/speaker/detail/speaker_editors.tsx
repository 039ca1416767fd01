import { page } from '../../../navigation/page_state'
import { CheckedOptions } from '../../../widget/checked_options'
import { EditorFrame, FieldCard } from '../../../widget/editor/editor'
import { IconType } from '../../../widget/icons/icon_type'
import { EditAISpeakerNamePageState, EditAISpeakerPermissionPageState } from './speaker_editor_states'

const maxNameLength = 10

export const EditAISpeakerNamePage = page(EditAISpeakerNamePageState, ({ state }) => (
  <EditorFrame state={state} title="修改AI机器人名称">
    <FieldCard state={state} label="名称" limit={maxNameLength} />
  </EditorFrame>
))

const visibilities = [
  { value: true, icon: IconType.PublicRead, title: '公开', description: '所有人可见' },
  { value: false, icon: IconType.SelfRead, title: '仅自己可见', description: '仅自己可见' },
]

export const EditAISpeakerPermissionPage = page(EditAISpeakerPermissionPageState, ({ state }) => (
  <EditorFrame state={state} title="AI机器人可见范围" actionText="修改">
    <CheckedOptions
      label="可见范围"
      options={visibilities}
      selected={state.isPublic}
      onSelect={isPublic => (state.isPublic = isPublic)}
    />
  </EditorFrame>
))

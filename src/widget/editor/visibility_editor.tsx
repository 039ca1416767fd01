import { CheckedOptions } from '../checked_options'
import { IconType } from '../icons/icon_type'
import { EditorFrame, type EditorFrameProps } from './editor'

/** For what is either public or not. `notPublic` says who sees it then. */
export const visibilityOptions = (notPublic: string) =>
  [
    { value: true, icon: IconType.PublicRead, title: '公开', description: '所有人可见' },
    { value: false, icon: IconType.SelfRead, title: '仅自己可见', description: notPublic },
  ] as const

interface VisibilityEditorProps {
  state: EditorFrameProps['state'] & { isPublic: boolean }
  title: string
  options: ReturnType<typeof visibilityOptions>
}

export const VisibilityEditor = ({ state, title, options }: VisibilityEditorProps) => (
  <EditorFrame state={state} title={title} actionText="修改">
    <CheckedOptions
      label="可见范围"
      options={options}
      selected={state.isPublic}
      onSelect={isPublic => (state.isPublic = isPublic)}
    />
  </EditorFrame>
)

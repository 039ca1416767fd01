import type { ComponentChildren } from 'preact'
import { page } from '../../../navigation/page_state'
import { EditorFrame, FieldCard } from '../../../widget/editor/editor'
import { Glyph } from '../../../widget/icons/glyph'
import { LoadingView } from '../../../widget/waiting/loading_view'
import {
  AudioDescEditorState,
  DescEditorState,
  NameEditorState,
  type SettingEditorState,
} from './text_editor_states'
import styles from './text_editors.module.css'

function Editor<Args>({
  state,
  children,
}: {
  state: SettingEditorState<Args>
  children?: ComponentChildren
}) {
  const { label, action, most, lines } = state.field
  return (
    <EditorFrame state={state} title={`编辑AI分身${label}`} actionText={action}>
      {children}
      <FieldCard state={state} label={label} limit={most} maxLines={lines} />
    </EditorFrame>
  )
}

export const EditAIStandInSettingNamePage = page(NameEditorState, ({ state }) => <Editor state={state} />)

export const EditAIStandInSettingDescPage = page(DescEditorState, ({ state }) => <Editor state={state} />)

export const EditAIStandInSettingAudioDescPage = page(AudioDescEditorState, ({ state }) => (
  <Editor state={state}>
    <button class={styles.voice} onClick={() => void state.pickSpeaker()}>
      <span class={styles.label}>声音</span>
      <span class={styles.name}>
        {state.speaker?.name ?? <LoadingView color="#000" dotSize={5} spacing={3} />}
      </span>
      <Glyph name="chevronRight" size={24} color="var(--text-faint)" />
    </button>
  </Editor>
))

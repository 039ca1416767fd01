import type { ComponentChildren } from 'preact'
import { AppBar, Next, TextButton } from '../bars'
import { BusyBox } from '../waiting/busy_box'
import { LimitedField, type LimitedFieldProps } from '../text/limited_field'
import { CounterText } from '../text/counter_text'
import styles from './editor.module.css'

export interface EditorFrameProps {
  state: { isBusy?: boolean; pop(): void; finish(): Promise<void> }
  title: string
  actionText?: string
  /** With a colour the action is a text, not a black pill. */
  actionColor?: string
  barColor?: string
  children: ComponentChildren
}

/** A touch beside the field puts the keyboard away. A button takes the focus by itself, and must not move first. */
export function leaveField({ target }: Event) {
  if (!(target as Element).closest('input, textarea, label, button'))
    (document.activeElement as HTMLElement | null)?.blur()
}

/** The screen of an `EditorState`: 取消, the title and the action over a body that scrolls. It shows that it saves. */
export function EditorFrame(props: EditorFrameProps) {
  const { state, title, actionText = '完成', actionColor, children } = props
  const action = { text: actionText, onTap: () => void state.finish() }
  return (
    <main class={styles.page} aria-busy={state.isBusy} onPointerDown={leaveField}>
      <AppBar
        leading={<TextButton text="取消" onTap={() => state.pop()} />}
        leadingWidth={66}
        title={title}
        backgroundColor={props.barColor}
        actions={
          actionColor ? (
            <span class={styles.textAction}>
              <TextButton {...action} textColor={actionColor} />
            </span>
          ) : (
            <Next {...action} />
          )
        }
      />
      <div class={styles.body}>{children}</div>
      {state.isBusy && <BusyBox />}
    </main>
  )
}

interface FieldProps extends Omit<LimitedFieldProps, 'value' | 'onChange' | 'class'> {
  state: { text: string }
}

const Field = ({ state, ...field }: FieldProps) => (
  <LimitedField {...field} value={state.text} onChange={text => (state.text = text)} />
)

/** A white card with the label beside a field of several lines, and the counter below. */
export const FieldCard = ({ showsLabel = true, ...field }: FieldProps & { showsLabel?: boolean }) => (
  <label class={styles.card}>
    {showsLabel && <span class={styles.label}>{field.label}</span>}
    <span class={styles.text}>
      <Field hint="未填写" maxLines={3} {...field} />
      <CounterText count={field.state.text.length} limit={field.limit} />
    </span>
  </label>
)

interface FieldRowProps extends FieldProps {
  leading?: ComponentChildren
  height?: number
}

/** A white row with a field of one line, and the counter at its end. */
export const FieldRow = ({ leading, height = 60, ...field }: FieldRowProps) => (
  <label class={styles.row} style={{ height: `${height}px` }}>
    {leading}
    <Field {...field} />
    <CounterText count={field.state.text.length} limit={field.limit} />
  </label>
)

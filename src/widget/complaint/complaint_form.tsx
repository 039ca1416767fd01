import type { ComponentChildren } from 'preact'
import { ComplaintType, complaintTypeLabels } from '../../model/enum/enums'
import { BackBar } from '../back_arrow'
import { BusyBox } from '../waiting/busy_box'
import { TipText } from '../tip_text'
import styles from './complaint_form.module.css'
import type { ComplaintState } from './complaint_state'

const { Fake, Rumor, Gamble, Groupie, Other } = ComplaintType
const offeredTypes = [Fake, Rumor, Gamble, Groupie, Other]

interface ComplaintFormProps<Args> {
  state: ComplaintState<Args>
  title: string
  /** The top line says what is reported: plain words, and a name that stands out. */
  words: string
  name: ComponentChildren
  /** The button that submits stands either at the right of the bar or below the reasons. */
  action?: ComponentChildren
  footer?: ComponentChildren
}

/** The whole screen of a `ComplaintState`. */
export function ComplaintForm<Args>({ state, title, words, name, action, footer }: ComplaintFormProps<Args>) {
  return (
    <main class={styles.page}>
      <BackBar onBack={() => state.pop()} title={title} actions={action} />
      <div class={styles.body}>
        <p class={styles.object}>
          {words}
          <span>{name}</span>
        </p>
        <TipText text="投诉类型" />
        <div class={styles.types} role="radiogroup" aria-label="投诉类型">
          {offeredTypes.map(type => (
            <button
              key={type}
              class={styles.type}
              role="radio"
              aria-checked={type === state.complaintType}
              onClick={() => (state.complaintType = type)}
            >
              {complaintTypeLabels[type]}
            </button>
          ))}
        </div>
        {footer && <div class={styles.footer}>{footer}</div>}
      </div>
      {state.isSubmitting && <BusyBox />}
    </main>
  )
}

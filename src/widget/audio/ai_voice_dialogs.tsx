import { cssColor } from '../../model/color'
import type { ArgsOf } from '../../navigation/route_types'
import dialogs from '../dialogs/dialogs.module.css'
import { Glyph } from '../icons/glyph'
import { appNavigator } from '../../navigation/navigator'
import { page, PageState } from '../../navigation/page_state'
import styles from './ai_voice_dialogs.module.css'

const Tip = ({ text, isError }: { text: string; isError?: boolean }) => (
  <div class={styles.tip} data-error={isError}>
    <Glyph name="error" size={15} />
    <span>{text}</span>
  </div>
)

class ChecklistState extends PageState<ArgsOf<'/checkStartGenAISpeakerDialog'>> {}

/** What has to be right before a voice is made. The buttons' own actions close it. */
export const CheckStartGenAISpeakerDialog = page(ChecklistState, ({ state }) => {
  const { description, errorTip, warningTip, buttonsData } = state.args
  return (
    <div class={`${dialogs.page} ${dialogs.dimmed}`} role="alertdialog" aria-label="生成语音">
      <div class={styles.checklist}>
        <span class={styles.badge}>
          <img src="/images/ic_create.png" alt="" />
        </span>
        <p class={styles.description}>{description}</p>
        {errorTip && <Tip text={errorTip} isError />}
        {warningTip && <Tip text={warningTip} />}
        {buttonsData.map(({ backgroundColor, textColor, buttonText, onTap }) => (
          <button
            key={buttonText}
            class={styles.button}
            style={{ backgroundColor: cssColor(backgroundColor), color: cssColor(textColor) }}
            onClick={onTap}
          >
            {buttonText}
          </button>
        ))}
      </div>
    </div>
  )
})

class StandInPromptState extends PageState<ArgsOf<'/aiStandInSettingTipDialog'>> {
  /** The only way leads on. */
  override onBack() {
    return false
  }

  async create() {
    await appNavigator.pushReplacement(this, '/ai_stand_in_settings')
  }
}

/** Sends a user without a stand-in to its settings. */
export const AIStandInSettingTipDialog = page(StandInPromptState, ({ state }) => (
  <div class={`${dialogs.page} ${styles.blurred}`} role="alertdialog" aria-label={state.args.tip}>
    <div class={styles.prompt}>
      <img src="/images/ic_ai_standin_header.png" width="70" height="70" alt="" />
      <p>{state.args.tip}</p>
      <button class={dialogs.tipButton} onClick={() => void state.create()}>
        创建AI分身
      </button>
    </div>
  </div>
))

import type { ComponentChildren } from 'preact'
import { eventBus } from '../../eventbus/event_bus'
import { ChangeSpeakerEvent, StopAISpeakerTTSCloneEvent } from '../../eventbus/events'
import { PrefsAISpeakerSetting } from '../../manager/settings/prefs_ai_speaker_setting'
import { after } from '../../answers/after'
import { DialogActionButton } from '../bars'
import { appNavigator } from '../../navigation/navigator'
import { page, PageState, state } from '../../navigation/page_state'
import styles from './waiting_dialogs.module.css'

/** In milliseconds. */
export const longestWait = 180_000

/** Waits for a long job of the server, whose result comes by push. */
class WaitingState<Args> extends PageState<Args> {
  @state accessor isTimeout = false

  override initState() {
    this.endWith(after(longestWait, () => (this.isTimeout = true)))
  }
}

interface WaitingViewProps {
  isTimeout: boolean
  /** Two lines each. */
  waiting: string
  timeout: string
  children?: ComponentChildren
}

/** A robot walks along a bar that is full after a minute; from then on both run from end to end. */
const WaitingView = ({ isTimeout, waiting, timeout, children }: WaitingViewProps) => (
  <div class={styles.page} role="alertdialog" aria-label={isTimeout ? timeout : waiting}>
    <div class={styles.card} data-timeout={isTimeout}>
      <div class={styles.path}>
        <img src="/images/ic_create.png" alt="" />
      </div>
      <div class={styles.bar}>
        <i />
      </div>
      <p>{isTimeout ? timeout : waiting}</p>
    </div>
    {children}
  </div>
)

export class RobotWakeUpState extends WaitingState<{ speakerId: string }> {
  override initState() {
    super.initState()
    this.listen(ChangeSpeakerEvent, ({ speaker }) => {
      if (speaker.speakerId === this.args.speakerId) this.pop()
    })
    if (PrefsAISpeakerSetting.wokenSpeakerId === this.args.speakerId) this.pop()
  }

  close() {
    if (this.isTimeout) eventBus.fire(new StopAISpeakerTTSCloneEvent())
    this.pop()
  }
}

/** Shown while an AI voice is woken; it closes when the voice can be used. */
export const RobotWakeUpDialog = page(RobotWakeUpState, ({ state: dialog }) => (
  <WaitingView
    isTimeout={dialog.isTimeout}
    waiting={'正在唤醒AI语音机器人\n预计30-60秒，请稍等片刻...'}
    timeout={'唤醒机器人超时\n请稍后重试...'}
  >
    <DialogActionButton onTap={() => dialog.close()} />
  </WaitingView>
))

class TryAudioState extends WaitingState<void> {}

/** Shown while a new voice speaks its first words; whoever opened it closes it. */
export const TryAudioDialog = page(TryAudioState, ({ state: dialog }) => (
  <WaitingView
    isTimeout={dialog.isTimeout}
    waiting={'试听语音正在生成中\n预计需要60秒...'}
    timeout={'试听语音生成超时\n请稍后重试...'}
  />
))

/** Opens that dialog at once, so that no result can come before it; the function returned closes it. */
export function showTryAudioDialog(): () => void {
  void appNavigator.show(TryAudioDialog, undefined)
  const dialog = appNavigator.top!
  return () => appNavigator.remove(dialog)
}

import { OSSPutType } from '../../model/enum/enums'
import { Language } from '../../model/enum/named_enums'
import { recordedVoice, type Voice } from '../../model/voice'
import { SendAudioButton } from '../audio/send_audio_button'
import type { SendAudioLook } from '../audio/send_audio_painter'
import { ownColors } from '../audio/voice_look'
import { CustomIcon } from '../icons/custom_icon'
import type { IconType } from '../icons/icon_type'
import styles from './action_pill.module.css'

/** In microseconds. */
const shortestVoice = 1_000_000
const longestVoice = 15_000_000

/** What is left out is as in a conversation. */
interface VoiceRecorderProps extends Partial<SendAudioLook> {
  /** Where the phone records to. */
  path: string
  ossPutType?: OSSPutType
  onVoice: (voice: Voice) => void
  /** True once the phone records, false when the button can be used again. */
  onRecording?: (isRecording: boolean) => void
}

/** The button to hold for a voice that goes with a message, a comment, a post or a status. */
export const VoiceRecorder = ({
  path,
  ossPutType = OSSPutType.ChatWithAudio,
  tip = '松开发送  上滑取消',
  colors = ownColors,
  loadingColor = 'var(--accent-bright)',
  onVoice,
  onRecording = () => {},
}: VoiceRecorderProps) => (
  <SendAudioButton
    {...{ path, ossPutType, tip, colors, loadingColor, onRecording }}
    language={Language.ZH}
    enabled
    minDuration={shortestVoice}
    maxDuration={longestVoice}
    onResult={(asrRequestId, audio) => onVoice(recordedVoice(asrRequestId, audio))}
  />
)

export interface PillAction {
  icon: IconType
  /** What a screen reader says. */
  label: string
  onTap: () => void
  iconColor?: string
  color2?: string
  color3?: string
  iconWidth?: number
  strokeWidth?: number
}

/** A round button of the pill; a bar without a recorder has them alone. */
export const ActionButton = ({
  icon,
  label,
  onTap,
  iconColor = '#000',
  color2,
  color3,
  iconWidth = 18,
  strokeWidth = 2.2,
}: PillAction) => (
  <button class={styles.action} aria-label={label} onClick={onTap}>
    <CustomIcon iconType={icon} {...{ iconColor, color2, color3, iconWidth, strokeWidth }} />
  </button>
)

interface ActionPillProps extends VoiceRecorderProps {
  left: PillAction
  /** A second one on the left, next to the recorder. */
  inner?: PillAction
  right: PillAction
}

/** The recorder between two actions, centred at the foot of a screen: 80 high, and the phone's bottom bar. */
export const ActionPill = ({ left, inner, right, ...recorder }: ActionPillProps) => (
  <div class={styles.pill} data-two-left={Boolean(inner)}>
    <ActionButton {...left} />
    {inner && <ActionButton {...inner} />}
    <span class={styles.gap}>
      <VoiceRecorder {...recorder} />
    </span>
    <ActionButton {...right} />
  </div>
)

import { ChangeSpeakerEvent, EditAISpeakerEvent } from '../../eventbus/events'
import { PrefsAISpeakerSetting } from '../../manager/settings/prefs_ai_speaker_setting'
import type { AISpeaker } from '../../model/ai_speaker'
import type { Audio } from '../../model/audio'
import { AISpeakerType } from '../../model/enum/enums'
import { AudioChatControl } from '../audio/audio_chat_control'
import { previewColors } from '../audio/voice_look'
import { Header } from '../avatars/header'
import { Glyph } from '../icons/glyph'
import { CachedImage } from '../pictures/cached_image'
import { AsrContentItem } from '../text/whole_texts'
import { useEvent, useRedraw } from '../use_event'
import { sampleIdOf } from './speaker_actions'
import styles from './speaker_views.module.css'

/** Whether a voice is the one in use. Of all the components that ask, a switch draws only the two that change. */
export function useIsInUse({ speakerId }: AISpeaker): boolean {
  const isInUse = () => speakerId === PrefsAISpeakerSetting.currentSpeaker?.speakerId
  const drawn = isInUse()
  const redraw = useRedraw()
  const check = () => {
    if (isInUse() !== drawn) redraw()
  }
  useEvent(ChangeSpeakerEvent, check)
  useEvent(EditAISpeakerEvent, check)
  return drawn
}

interface SpeakerAvatarProps {
  speaker: AISpeaker
  size: number
  isInUse?: boolean
}

/** A voice's round picture, in a lime ring while it is in use. A personal voice without one shows the robot. */
export function SpeakerAvatar({ speaker, size, isInUse }: SpeakerAvatarProps) {
  const borderColor = isInUse ? 'var(--accent-bright)' : 'var(--placeholder)'
  return speaker.modelType === AISpeakerType.User ? (
    <span class={styles.personal} style={{ width: `${size}px`, height: `${size}px`, borderColor }}>
      <CachedImage url={speaker.avatarThumbnail} />
    </span>
  ) : (
    <Header avatar={speaker.avatarThumbnail} size={size} borderColor={borderColor} borderWidth={1.5} />
  )
}

interface SpeakerPillProps {
  text: string
  /** False makes it grey; what a tap does then is the caller's to say. */
  isReady?: boolean
  onTap?: () => void
}

/** The small black pill that takes a voice. */
export const SpeakerPill = ({ text, isReady = true, onTap }: SpeakerPillProps) => (
  <button class={styles.pill} data-ready={isReady} disabled={!onTap} onClick={onTap}>
    {text}
  </button>
)

interface UseControlProps {
  speaker: AISpeaker
  isInUse: boolean
  onUse: () => void
}

/** Says that a voice is in use, or offers it once it has been trained. */
export const UseControl = ({ speaker: { isAvailable }, isInUse, onUse }: UseControlProps) =>
  isInUse ? (
    <span class={styles.inUse}>使用中</span>
  ) : (
    <SpeakerPill text="使用" isReady={isAvailable} onTap={isAvailable ? onUse : undefined} />
  )

/** Plays a voice's sample or one of its phrases. */
export const SampleControl = ({ audio, widthByDuration }: { audio: Audio; widthByDuration: boolean }) => (
  <AudioChatControl
    audioId={sampleIdOf(audio)}
    audio={audio}
    isSender
    colors={previewColors}
    widthByDuration={widthByDuration}
  />
)

/** The same with what it says below it. */
export const SpokenSample = ({ audio }: { audio: Audio }) => (
  <div class={styles.sample}>
    <SampleControl audio={audio} widthByDuration />
    <AsrContentItem text={audio.text} />
  </div>
)

/** Opens the owner's actions. */
export const SpeakerMenuButton = ({ onTap }: { onTap: () => void }) => (
  <button class={styles.more} aria-label="更多" onClick={onTap}>
    <Glyph name="moreHoriz" size={18} />
  </button>
)

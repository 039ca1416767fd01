import type { AISpeaker } from '../../model/ai_speaker'
import type { Audio } from '../../model/audio'
import { AudioIconPainter } from '../audio/audio_icon_painter'
import { LoadingView } from '../waiting/loading_view'
import { useOwnState } from '../use_own_state'
import styles from './ai_speaker_audios_selector.module.css'
import { AISpeakerAudiosState } from './ai_speaker_audios_state'

/** Without `onTap` it is only shown. */
export function PhraseChip({ phrase, onTap }: { phrase: Audio; onTap?: () => void }) {
  const Chip = onTap ? 'button' : 'span'
  return (
    <Chip class={styles.chip} onClick={onTap}>
      <AudioIconPainter color="#000" width={17} />
      {phrase.asrContent}
    </Chip>
  )
}

interface AISpeakerAudiosSelectorProps {
  /** Another voice needs another `key`. */
  speaker: AISpeaker
  onSelect: (phrase: Audio) => void
}

/** Offers what an AI voice has ready to say. */
export function AISpeakerAudiosSelector({ speaker, onSelect }: AISpeakerAudiosSelectorProps) {
  const { phrases } = useOwnState(AISpeakerAudiosState, { speaker })
  return (
    <div class={styles.phrases} role="group" aria-label="AI常用语" data-empty={!phrases.length}>
      {phrases.map(phrase => (
        <PhraseChip key={phrase.id} phrase={phrase} onTap={() => onSelect(phrase)} />
      ))}
      {!phrases.length && <LoadingView color="var(--text-faint)" />}
    </div>
  )
}

import { createSpeaker } from '../../../manager/sound/create_speaker'
import type { AISpeaker } from '../../../model/ai_speaker'
import { Glyph } from '../../../widget/icons/glyph'
import { VirtualGrid } from '../../../widget/lists/virtual_lists'
import { toSpeakerDetail } from '../../../widget/speaker/speaker_actions'
import {
  SampleControl,
  SpeakerAvatar,
  SpeakerPill,
  UseControl,
  useIsInUse,
} from '../../../widget/speaker/speaker_views'
import styles from './speaker_list.module.css'
import type { SpeakerListState } from './speaker_list_states'

const grid = { columns: 4, gap: 10 }

interface GridProps {
  state: SpeakerListState
  /** Whether a tap on a tile opens the voice's page. */
  opensDetail: boolean
}

function Tile({
  state,
  opensDetail,
  speaker,
  hasSample,
}: GridProps & { speaker: AISpeaker; hasSample?: boolean }) {
  const isInUse = useIsInUse(speaker)
  return (
    <div class={styles.tile} role="group" aria-label={speaker.name} aria-current={isInUse}>
      {opensDetail && (
        <button class={styles.open} aria-label="详情" onClick={() => toSpeakerDetail(speaker)} />
      )}
      <SpeakerAvatar speaker={speaker} size={50} isInUse={isInUse} />
      {hasSample && (
        <span class={styles.sample}>
          <SampleControl audio={speaker.sampleAudio} widthByDuration={false} />
        </span>
      )}
      <span class={styles.name}>{speaker.name}</span>
      {state.args.isFromSelector ? (
        <SpeakerPill text="选择" isReady={speaker.isAvailable} onTap={() => state.pop(speaker)} />
      ) : (
        <UseControl speaker={speaker} isInUse={isInUse} onUse={() => void state.switchAISpeakers(speaker)} />
      )}
    </div>
  )
}

const CreateTile = () => (
  <button class={styles.create} onClick={() => void createSpeaker()}>
    <span>
      <Glyph name="add" size={26} />
    </span>
    克隆
  </button>
)

/** The user's own voices, after the tile that makes another. */
export const PersonalGrid = (props: GridProps) => (
  <div class={styles.grid}>
    <VirtualGrid
      {...grid}
      rowHeight={110}
      items={[undefined, ...props.state.userSpeakers]}
      keyOf={speaker => speaker?.speakerId ?? 'create'}
    >
      {speaker => (speaker ? <Tile {...props} speaker={speaker} /> : <CreateTile />)}
    </VirtualGrid>
  </div>
)

export const OfficialGrid = ({ speakers, ...props }: GridProps & { speakers: AISpeaker[] }) => (
  <div class={styles.grid}>
    <VirtualGrid {...grid} rowHeight={150} items={speakers} keyOf={({ speakerId }) => speakerId}>
      {speaker => <Tile {...props} speaker={speaker} hasSample />}
    </VirtualGrid>
  </div>
)

import { useEffect, useRef, useState } from 'preact/hooks'
import { extractWaveform } from '../../channel/waveform'
import { formatWaveDuration } from '../../utils/duration_labels'
import { Glyph } from '../icons/glyph'
import { useLongPress } from '../gestures/use_long_press'
import { useOwnState } from '../use_own_state'
import styles from './audio_wave_control.module.css'
import { SeekArea } from './seek_area'
import { SeekableVoiceState, type VoiceArgs } from './voice_state'

interface AudioWavePainterProps {
  /** The loudness of each bar, in any scale. */
  waveData: number[]
  /** The part of the bars that has been played, from 0 to 1. */
  progress: number
  playedColor: string
  unplayedColor: string
  /** Lengths are in units. */
  height: number
  strokeWidth: number
  /** From the middle of one bar to the next. */
  spacing: number
}

/** The waveform of a sound, as high as `height` where it is loudest. */
export function AudioWavePainter({ waveData, progress, height, spacing, ...look }: AudioWavePainterProps) {
  const { playedColor, unplayedColor, strokeWidth } = look
  const loudest = Math.max(0, ...waveData)
  const bars = waveData.map((loudness, index) => {
    const length = Math.max(1, loudest && (loudness / loudest) * height)
    return `M${spacing * (index + 0.5)} ${(height - length) / 2}v${length}`
  })
  const played = Math.ceil(progress * bars.length)
  const isOutlined = playedColor !== 'transparent' && unplayedColor !== 'transparent'
  return (
    <svg class={styles.wave} width="100%" height={height} stroke-width={strokeWidth} aria-hidden="true">
      {isOutlined && <path d={bars.join('')} stroke="#00000008" stroke-width={strokeWidth + 2} />}
      <path d={bars.slice(0, played).join('')} stroke={playedColor} />
      <path d={bars.slice(played).join('')} stroke={unplayedColor} />
    </svg>
  )
}

class WaveState extends SeekableVoiceState {
  /** Fetches the voice, and gives what so many bars of it look like. */
  async waveform(bars: number): Promise<number[] | undefined> {
    const path = await this.findFile()
    return path ? extractWaveform(path, bars) : undefined
  }
}

const barSpacing = 4

/** A voice in a row with its waveform, on which its position can be seen and moved. */
export function AudioWaveControl(props: VoiceArgs & { onLongPress?: () => void }) {
  const { audioId, audio, onDeleted, onLongPress } = props
  const voice = useOwnState(WaveState, { audioId, audio, onDeleted }, audioId)
  const held = useLongPress(onLongPress)
  const [waveData, setWaveData] = useState<number[]>([])
  const area = useRef<HTMLSpanElement>(null)

  useEffect(() => {
    const count = Math.floor(area.current!.clientWidth / barSpacing)
    setWaveData(Array.from({ length: count }, () => 0))
    void voice.waveform(count).then(loudness => {
      if (loudness && voice.mounted) setWaveData(loudness)
    })
  }, [voice])

  return (
    <div class={styles.row}>
      <button
        class={styles.play}
        aria-label={voice.isPlaying ? '停止' : '播放'}
        onClick={() => voice.toggle()}
        {...held}
      >
        <Glyph name={voice.isPlaying ? 'pause' : 'play'} size={24} color="#fff" />
      </button>
      <span class={styles.position}>{formatWaveDuration(voice.position)}</span>
      <SeekArea track={voice} areaRef={area}>
        <AudioWavePainter
          waveData={waveData}
          progress={voice.progress}
          playedColor="#000"
          unplayedColor="#fff"
          height={40}
          strokeWidth={2}
          spacing={barSpacing}
        />
      </SeekArea>
      <span>{formatWaveDuration(audio.duration)}</span>
    </div>
  )
}

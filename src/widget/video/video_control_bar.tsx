import { formatDuration, formatWaveDuration } from '../../utils/duration_labels'
import { SeekArea } from '../audio/seek_area'
import { CustomIcon } from '../icons/custom_icon'
import { IconType } from '../icons/icon_type'
import styles from './video.module.css'
import type { VideoPlayback } from './video_playback'

const looks = {
  preview: { sound: { iconWidth: 16, strokeWidth: 2 }, play: { iconWidth: 16, strokeWidth: 2.5 } },
  viewer: { sound: { iconWidth: 18, strokeWidth: 2.4 }, play: { iconWidth: 20, strokeWidth: 2.6 } },
}
const colors = { iconColor: '#fff', color2: '#ffffffbf' }

/** Chromium takes a quick drag for a fling, though nothing scrolls, and the next tap for the wish to stop that. */
const keepFromFlinging = (event: TouchEvent) => event.cancelable && event.preventDefault()

interface VideoControlBarProps {
  playback: VideoPlayback
  look: keyof typeof looks
  onVolumeOff: (isOff: boolean) => void
}

/** Sound, play and pause, the track and the time of a video on a black screen. */
export function VideoControlBar({ playback, look, onVolumeOff }: VideoControlBarProps) {
  const { isPlaying, position, progress } = playback
  const { isVolumeOff, duration } = playback.controller
  const { sound, play } = looks[look]
  return (
    <div class={styles.controls} data-look={look} onTouchMove={keepFromFlinging}>
      <button aria-label={isVolumeOff ? '打开声音' : '静音'} onClick={() => onVolumeOff(!isVolumeOff)}>
        <CustomIcon iconType={isVolumeOff ? IconType.VolumeOff : IconType.VolumeOn} {...colors} {...sound} />
      </button>
      <button aria-label={isPlaying ? '暂停' : '播放'} onClick={() => playback.togglePlay()}>
        <CustomIcon iconType={isPlaying ? IconType.Pause : IconType.Play} {...colors} {...play} />
      </button>
      <SeekArea track={playback}>
        <span class={styles.track}>
          <i style={{ width: `${progress * 100}%` }} />
        </span>
      </SeekArea>
      <time>
        {formatWaveDuration(position)}/{formatDuration(duration)}
      </time>
    </div>
  )
}

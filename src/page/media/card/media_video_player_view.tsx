import { useLayoutEffect, useRef } from 'preact/hooks'
import { PlatformView } from '../../../platform_view/platform_view'
import { formatWaveDuration } from '../../../utils/duration_labels'
import { CustomIcon } from '../../../widget/icons/custom_icon'
import { IconType } from '../../../widget/icons/icon_type'
import { LoadingView } from '../../../widget/waiting/loading_view'
import { CachedImage } from '../../../widget/pictures/cached_image'
import { unit } from '../../../widget/screen'
import { useLongPress } from '../../../widget/gestures/use_long_press'
import { useOwnState } from '../../../widget/use_own_state'
import { type MediaVideoArgs, MediaVideoState } from './media_video_state'
import styles from './squares.module.css'

/** How much of the square lies between the screen's bars, whose heights the styles give as its scroll margins. */
function visiblePart(square: Element): number {
  const { top, bottom, height } = square.getBoundingClientRect()
  if (bottom <= 0 || top >= innerHeight) return 0
  const { scrollMarginTop, scrollMarginBottom } = getComputedStyle(square)
  const from = Math.max(top, parseFloat(scrollMarginTop) * unit())
  const to = Math.min(bottom, innerHeight - parseFloat(scrollMarginBottom) * unit())
  return Math.max(0, to - from) / height
}

/** A post's video as a square. It plays in a loop while it is in view, and a tap opens it in full. */
export function MediaVideoPlayerView({
  onLongPress,
  ...args
}: MediaVideoArgs & { onLongPress: (held: Element) => void }) {
  const { vid, video, screen } = args
  const state = useOwnState(MediaVideoState, args, vid)
  const square = useRef<HTMLDivElement>(null)
  const held = useLongPress(() => onLongPress(square.current!))
  useLayoutEffect(() => screen.videos.add(vid, () => visiblePart(square.current!)), [vid])
  const { playerView, isVolumeOff } = state
  return (
    <div ref={square} class={styles.video}>
      <CachedImage url={video.coverLargePath} />
      {playerView && (
        <div
          class={styles.player}
          style={{ '--ratio': video.width / video.height || 1 }}
          data-shown={playerView.controller.isBuffering}
        >
          <PlatformView view={playerView} />
        </div>
      )}
      <button class={styles.open} aria-label="视频" onClick={() => void state.openViewer()} {...held}>
        {state.isLoading && <LoadingView color="#fff" />}
      </button>
      <button
        class={styles.volume}
        aria-label={isVolumeOff ? '打开声音' : '关闭声音'}
        onClick={() => void state.toggleVolume()}
      >
        <span>
          <CustomIcon
            iconType={isVolumeOff ? IconType.VolumeOff : IconType.VolumeOn}
            iconWidth={14}
            iconColor="#fff"
            strokeWidth={1.4}
          />
        </span>
      </button>
      <span class={styles.caption}>{formatWaveDuration(state.remaining)}</span>
    </div>
  )
}

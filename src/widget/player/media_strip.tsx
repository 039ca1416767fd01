import { useLayoutEffect, useRef } from 'preact/hooks'
import { clamp } from '../../model/numbers'
import { PlatformView } from '../../platform_view/platform_view'
import { formatDuration, formatWaveDuration } from '../../utils/duration_labels'
import { FailedMark } from '../chat/chat_bubbles'
import { CachedImage } from '../pictures/cached_image'
import { ProgressRing } from '../waiting/progress_ring'
import { screenWidth } from '../screen'
import { Spinner } from '../waiting/spinner'
import { ImageErrorTip, VideoPlayErrorTip } from '../pictures/error_tips'
import styles from './media_strip.module.css'
import { type Extent, type MediaItem, placeAt, type StripMedia } from './play_items'
import type { Player } from './player'
import { SeekScroller } from './seek_scroller'
import type { StripState } from './strip_state'
import { usePlayer } from './use_player'

/** In units, between two thumbnails. */
const spacing = 5
/** In milliseconds: a little longer than between two reports of progress, so that the row never stands still. */
const glideTime = 120

/** Thumbnails keep their shapes, from half as wide as high to twice. */
function layOut(medias: StripMedia[], height: number, isSquare: boolean): Extent[] {
  let end = -spacing
  return medias.map(({ image, video }) => {
    const { width: across, height: down } = image ?? video ?? {}
    const length = height * (isSquare || !across || !down ? 1 : clamp(across / down, 0.5, 2))
    const start = end + spacing
    end = start + length
    return { start, length }
  })
}

interface MediaStripProps {
  player: Player
  item: MediaItem
  /** For posts: smaller, square thumbnails under a picture that is no higher than wide. */
  isSquare?: boolean
}

/** The current picture or video, over the thumbnails of all. These pass under the play head, and can be dragged. */
export function MediaStrip({ player, item, isSquare = false }: MediaStripProps) {
  const strip = player.strip!
  const height = (screenWidth() - 65) / (isSquare ? 5 : 4)
  const extents = layOut(item.medias, height, isSquare)
  const latest = useRef(extents)
  latest.current = extents
  const row = useRef<HTMLOListElement>(null)
  useLayoutEffect(() => {
    const scroller = new SeekScroller(row.current!, 'scrollLeft', {
      drag: offset => player.dragStrip(placeAt(latest.current, offset)),
      drop: () => player.drop(),
    })
    let followed = 0
    const stopWatching = player.watch(() => {
      const { start, length } = latest.current[strip.index] ?? { start: 0, length: 0 }
      const offset = start + length * strip.progress
      if (offset !== followed) scroller.scrollTo((followed = offset), offset ? glideTime : 0)
    })
    return () => {
      stopWatching()
      scroller.dispose()
    }
  }, [strip])
  return (
    <div
      class={styles.strip}
      data-play-key={item.key}
      data-square={isSquare}
      style={{ '--thumbnail': `${height}px`, '--spacing': `${spacing}px` }}
    >
      <Preview {...{ player, strip }} />
      <ol ref={row} class={styles.row} aria-label="图片和视频" tabIndex={0}>
        {item.medias.map((media, index) => (
          <Thumbnail key={media.key} {...{ player, strip, media, index }} width={extents[index]!.length} />
        ))}
      </ol>
    </div>
  )
}

interface PartProps {
  player: Player
  strip: StripState
}

function Preview({ player, strip }: PartProps) {
  const media = usePlayer(player, () => strip.medias[strip.index])
  const error = usePlayer(player, () => strip.error)
  const view = usePlayer(player, () => strip.video)
  const loaded = usePlayer(player, () => (player.isPlaying && !player.isDragged ? strip.loaded : undefined))
  const { image, video } = media ?? {}
  const seconds = usePlayer(player, () => Math.trunc((strip.progress * (video?.duration ?? 0)) / 1_000_000))
  return (
    <div class={styles.preview}>
      <div key={media?.key} class={styles.layers}>
        {image ? (
          <>
            <CachedImage url={image.thumbnailPath} fit="contain" />
            <CachedImage url={image.largePath} fit="contain" alt="图片" />
            {error && <ImageErrorTip response={error} />}
            {loaded !== undefined && (
              <span class={styles.download}>
                <ProgressRing value={loaded} size={20} strokeWidth={2} track="#ffffff60" label="加载中" />
              </span>
            )}
          </>
        ) : video ? (
          <>
            <CachedImage url={video.coverThumbnailPath} fit="contain" />
            <CachedImage url={video.coverLargePath} fit="contain" alt="视频" />
            {view && (
              <div
                class={styles.video}
                style={{ '--ratio': video.width < video.height ? video.width / video.height : 0 }}
              >
                <PlatformView view={view} />
              </div>
            )}
            {error && <VideoPlayErrorTip response={error} />}
            {loaded !== undefined && <Spinner size={24} color="#ffffffb3" track="#fff3" />}
            {!error && (
              <span class={styles.position}>
                {formatWaveDuration(seconds * 1_000_000)}/{formatDuration(video.duration)}
              </span>
            )}
          </>
        ) : (
          <p>不支持显示该内容</p>
        )}
      </div>
    </div>
  )
}

function Thumbnail(props: PartProps & { media: StripMedia; index: number; width: number }) {
  const { player, strip, media, index, width } = props
  const isCurrent = usePlayer(player, () => index === strip.index)
  const progress = usePlayer(player, () =>
    index === strip.index ? strip.progress : Number(index < strip.index),
  )
  const { image, video, isFailed } = media
  return (
    <li style={{ width: `${width}px`, '--progress': progress }} aria-current={isCurrent}>
      <div class={styles.thumbnail}>
        <CachedImage url={image?.thumbnailPath ?? video?.coverThumbnailPath ?? ''} />
        <span class={styles.marks}>
          <b>{index + 1}</b>
          {isFailed && <FailedMark size={14} />}
        </span>
        {video && <span class={styles.duration}>{formatDuration(video.duration)}</span>}
      </div>
    </li>
  )
}

import { useEffect, useLayoutEffect, useRef, useState } from 'preact/hooks'
import { VideoStateChangeEvent, VideoVolumeOffEvent } from '../../eventbus/events'
import { AudioPlayerManager } from '../../manager/sound/audio_player_manager'
import { localPath } from '../../manager/files/source_url'
import { VideoConfig } from '../../manager/sound/video_config'
import type { Video } from '../../model/video'
import { PlatformView } from '../../platform_view/platform_view'
import { PlayerPlatformView, type PlayerViewController } from '../../platform_view/player_view'
import { LoadingView } from '../waiting/loading_view'
import { useEvent, useRedraw } from '../use_event'
import styles from './video_player_view.module.css'

/** A video that can be seen less than this doesn't go on. */
const visiblePart = 0.5

interface VideoPlayerViewProps {
  /** A message's or post's id, by which events name the video. */
  vid: string
  video: Video
  isRepeat: boolean
  /** Where it begins, in milliseconds. */
  position: number
  /** The screen's, which hears from the player through it. */
  controller: PlayerViewController
}

/** A video that plays when `VideoConfig` names it, and lets touches through to what the screen lays over it. */
export function VideoPlayerView({ vid, video, isRepeat, position, controller }: VideoPlayerViewProps) {
  const redraw = useRedraw()
  const [isCached, setCached] = useState(true)
  const [playerView, setPlayerView] = useState<PlayerPlatformView>()
  const isPlay = useRef(true)
  const place = useRef<HTMLDivElement>(null)

  // Also one that was told to play and hasn't said yet that it does.
  const pause = () => {
    if (controller.isViewCreated) void controller.pause()
  }
  const follow = (isPlaying: boolean) => {
    // Screens also start a video by the event alone.
    if (isPlaying) VideoConfig.vid = vid
    // Its sound and a voice are never heard together.
    if (isPlaying && !controller.isVolumeOff) AudioPlayerManager.stop()
    const isOutdated = isPlaying && playerView?.isOutdated
    if (controller.isViewCreated && !isOutdated) {
      if (isPlaying) void controller.play()
      else pause()
    } else if (!playerView || isOutdated) {
      // The screen asks for it to be played once it's there.
      const volume = controller.isVolumeOff ? 0 : 1
      const from = isOutdated ? Math.trunc(controller.currentPosition / 1000) : position
      const params = { url: video.videoPath, isLocal: false, isRepeat, volume, position: from }
      setPlayerView(new PlayerPlatformView(params, controller))
    }
  }

  useEvent(VideoStateChangeEvent, ({ videoId, isPlaying }) => {
    isPlay.current = isPlaying && videoId === vid
    if (videoId === vid) follow(isPlaying)
    else pause()
    redraw()
  })
  useEvent(VideoVolumeOffEvent, ({ videoId, volumeOff }) => {
    if (videoId === vid && controller.isPlaying) void controller.setVolumeOff(volumeOff)
  })

  useEffect(() => {
    VideoConfig.play(vid)
    void localPath(video.videoPath).then(path => setCached(path !== ''))
    const watch = new IntersectionObserver(
      entries => {
        const part = entries.at(-1)!.intersectionRatio
        if (part < visiblePart && controller.isPlaying && VideoConfig.isPlayVideo(vid)) VideoConfig.pause()
      },
      { threshold: visiblePart },
    )
    watch.observe(place.current!)
    return () => watch.disconnect()
  }, [])
  // At once: the next video may use the same controller.
  useLayoutEffect(
    () => () => {
      VideoConfig.forget(vid)
      pause()
      controller.reset()
    },
    [],
  )

  const isLoading = isPlay.current && !controller.isPlaying && !controller.hasEnded && !isCached
  return (
    <div
      ref={place}
      class={styles.video}
      style={{ aspectRatio: video.height ? video.width / video.height : 1 }}
    >
      {playerView && <PlatformView view={playerView} />}
      {isLoading && (
        <span class={styles.loading}>
          <LoadingView color="#fff" dotSize={8} spacing={5} />
        </span>
      )}
    </div>
  )
}

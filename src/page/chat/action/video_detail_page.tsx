import { saveVideo } from '../../../manager/files/save_to_gallery'
import { page } from '../../../navigation/page_state'
import { CachedImage } from '../../../widget/pictures/cached_image'
import { VideoPlayErrorTip } from '../../../widget/pictures/error_tips'
import { VideoControlBar } from '../../../widget/video/video_control_bar'
import { VideoPlayerView } from '../../../widget/video/video_player_view'
import { VideoDetailPageState } from './video_detail_page_state'
import { SaveButton, ViewerBar } from './viewer_parts'
import styles from './viewers.module.css'

/** One video over its cover, or why it can't be played. */
export const VideoDetailPage = page(VideoDetailPageState, ({ state }) => {
  const { video, playback, playError, isPlayable } = state
  const { width, height, videoPath } = video
  return (
    <main class={styles.viewer}>
      <div
        class={styles.frame}
        style={{ aspectRatio: width && height ? `${width} / ${height}` : '1' }}
        data-upright={height > width}
      >
        <CachedImage url={video.coverThumbnailPath} fit="contain" />
        {isPlayable && (
          <div>
            <VideoPlayerView
              vid={playback.vid}
              video={video}
              isRepeat
              position={0}
              controller={playback.controller}
            />
          </div>
        )}
      </div>
      {playError && (
        <div class={styles.middle}>
          <VideoPlayErrorTip response={playError} />
        </div>
      )}
      <div class={styles.bottom}>
        {isPlayable && (
          <VideoControlBar
            playback={playback}
            look="viewer"
            onVolumeOff={isOff => state.setVolumeOff(isOff)}
          />
        )}
        <ViewerBar onClose={() => state.pop()}>
          {state.args.bottomWidget}
          {isPlayable && <SaveButton url={videoPath} onTap={() => void saveVideo(videoPath)} />}
        </ViewerBar>
      </div>
    </main>
  )
})

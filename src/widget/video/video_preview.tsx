import { VideoConfig } from '../../manager/sound/video_config'
import { PreviewScreen } from '../pictures/picker_screens'
import { VideoPlayerView } from './video_player_view'
import styles from './video.module.css'
import { VideoControlBar } from './video_control_bar'
import type { VideoPreviewState } from './video_preview_state'

interface VideoPreviewScreenProps<Args extends { path: string }> {
  state: VideoPreviewState<Args>
  confirmText: string
  onConfirm: () => void
}

export function VideoPreviewScreen<Args extends { path: string }>({
  state,
  ...confirm
}: VideoPreviewScreenProps<Args>) {
  const { playback, video } = state
  return (
    <PreviewScreen onBack={() => state.pop()} isReady {...confirm}>
      <main class={styles.player}>
        {video && (
          <VideoPlayerView
            vid={video.id}
            video={video}
            isRepeat
            position={0}
            controller={playback.controller}
          />
        )}
      </main>
      <VideoControlBar
        playback={playback}
        look="preview"
        onVolumeOff={isOff => VideoConfig.volumeOffVideo(isOff)}
      />
    </PreviewScreen>
  )
}

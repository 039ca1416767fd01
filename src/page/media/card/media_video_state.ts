import { hearConnection } from '../../../answers/when_online'
import { VideoStateChangeEvent, VideoVolumeOffEvent } from '../../../eventbus/events'
import { localPath } from '../../../manager/files/source_url'
import { AudioPlayerManager } from '../../../manager/sound/audio_player_manager'
import { VideoConfig } from '../../../manager/sound/video_config'
import type { Video } from '../../../model/video'
import { appNavigator } from '../../../navigation/navigator'
import { PageState, state } from '../../../navigation/page_state'
import { PlayerPlatformView, PlayerViewController } from '../../../platform_view/player_view'
import { pause } from '../../../utils/pause'
import type { PostScreen } from './post_screen'

/** In milliseconds: the phone has let go of this player before the viewer asks for its own. */
const releaseTime = 300

export interface MediaVideoArgs {
  vid: string
  video: Video
  screen: PostScreen
}

/** A post's video. It has a player only while it is the current one; each begins muted, at the start. */
export class MediaVideoState extends PageState<MediaVideoArgs> {
  @state accessor playerView: PlayerPlatformView | undefined = undefined
  @state accessor isCached = true

  override initState() {
    this.listen(VideoStateChangeEvent, () => {
      const isCurrent = VideoConfig.isPlayVideo(this.args.vid)
      if (isCurrent && !this.playerView) void this.#open()
      if (!isCurrent && this.playerView) this.playerView = undefined
    })
    this.listen(VideoVolumeOffEvent, ({ videoId, volumeOff }) => {
      if (videoId === this.args.vid) void this.#setVolumeOff(volumeOff)
    })
    const begin = () => {
      if (VideoConfig.isPlayVideo(this.args.vid) && !this.player?.isPlaying) void this.#open()
    }
    begin()
    // What found no connection begins with the next one.
    this.endWith(hearConnection(begin))
  }

  get player(): PlayerViewController | undefined {
    return this.playerView?.controller
  }

  get isVolumeOff(): boolean {
    return this.player?.isVolumeOff ?? true
  }

  get isLoading(): boolean {
    return this.player !== undefined && !this.player.isPlaying && !this.isCached
  }

  /** In microseconds. */
  get remaining(): number {
    return Math.max(0, this.args.video.duration - (this.player?.currentPosition ?? 0))
  }

  toggleVolume() {
    return this.#setVolumeOff(!this.isVolumeOff)
  }

  async openViewer() {
    const { video, screen } = this.args
    AudioPlayerManager.stop()
    VideoConfig.pause()
    await screen.videos.holdDuring(pause(releaseTime), releaseTime)
    if (screen.isInFront) await appNavigator.push('/videoDetail', { vid: `${video.id}MediaVideo`, video })
  }

  async #open() {
    const url = this.args.video.videoPath
    const player: PlayerViewController = new PlayerViewController(
      () => void player.play(),
      // A video that has been left in view for long comes to its end.
      () => (player.hasEnded ? VideoConfig.pause() : this.redraw()),
      // The cover remains, and nothing seems to load.
      { onPlayError: () => (this.playerView = undefined) },
    )
    const params = { url, isLocal: false, isRepeat: true, volume: 0, position: 0 }
    this.playerView = new PlayerPlatformView(params, player)
    this.isCached = (await localPath(url)) !== ''
  }

  async #setVolumeOff(isOff: boolean) {
    if (!this.player?.isViewCreated) return
    // Its sound and a voice are never heard together.
    if (!isOff) AudioPlayerManager.stop()
    await this.player.setVolumeOff(isOff)
    this.redraw()
  }
}

import { VideoStateChangeEvent } from '../../eventbus/events'
import { VideoConfig } from '../../manager/sound/video_config'
import { clamp } from '../../model/numbers'
import type { AnyPageState } from '../../navigation/page_state'
import { PlayerViewController } from '../../platform_view/player_view'

/** The one video of a screen, as its control bar moves it. It starts as soon as its player is there. */
export class VideoPlayback {
  readonly controller: PlayerViewController
  /** What the track shows, from 0 to 1. */
  progress = 0
  #isDragging = false

  constructor(
    readonly screen: AnyPageState,
    readonly vid: string,
    onPlayError?: () => void,
  ) {
    // Not if it was stopped while its player was made.
    const start = () => this.isPlaying && VideoConfig.play(vid)
    this.controller = new PlayerViewController(start, () => this.#follow(), { vid, onPlayError })
    VideoConfig.vid = vid
    screen.listen(VideoStateChangeEvent, () => screen.redraw())
    screen.endWith(() => this.pause())
  }

  get isPlaying() {
    return VideoConfig.isPlayVideo(this.vid)
  }

  /** In microseconds. */
  get position() {
    return this.controller.currentPosition
  }

  pause() {
    if (this.isPlaying) VideoConfig.pause()
  }

  togglePlay() {
    if (this.isPlaying) VideoConfig.pause()
    else VideoConfig.play(this.vid)
  }

  /** A finger is on the track. The video stays paused when it has left. */
  hold() {
    this.pause()
  }

  drag(percent: number) {
    this.#isDragging = true
    this.#show(percent / 100)
  }

  drop() {
    this.#isDragging = false
    const { controller, progress } = this
    if (controller.isViewCreated) void controller.seekTo(Math.trunc((controller.duration * progress) / 1000))
  }

  cancel() {
    this.#isDragging = false
    this.#follow()
  }

  #follow() {
    // Seen for long enough, it doesn't begin again by itself.
    if (this.controller.hasEnded) this.pause()
    const { currentPosition, duration } = this.controller
    this.#show(this.#isDragging || !duration ? this.progress : currentPosition / duration)
  }

  #show(progress: number) {
    this.progress = clamp(progress, 0, 1)
    this.screen.redraw()
  }
}

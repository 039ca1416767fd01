import { CommonPlugin } from '../../channel/common_plugin'
import { Video } from '../../model/video'
import { state } from '../../navigation/page_state'
import { DarkPageState } from '../dark_page_state'
import { VideoPlayback } from './video_playback'

/** Plays a video of this phone again and again, before it is taken. */
export class VideoPreviewState<Args extends { path: string }> extends DarkPageState<Args> {
  playback!: VideoPlayback
  /** Once it has been measured. */
  @state accessor video: Video | undefined

  override initState() {
    super.initState()
    this.playback = new VideoPlayback(this, `${Date.now()}VideoPreview`)
    void this.#measure()
  }

  async #measure() {
    const { path } = this.args
    // Whoever takes a video that can't be opened is told so.
    const info = await CommonPlugin.videoInfo(path).catch(() => undefined)
    if (info) this.video = Video.of({ id: this.playback.vid, videoPath: path, ...info })
  }
}

import { HttpUrlErrorEvent } from '../../../eventbus/events'
import { localPath } from '../../../manager/files/source_url'
import { VideoConfig } from '../../../manager/sound/video_config'
import { Video } from '../../../model/video'
import { state } from '../../../navigation/page_state'
import type { ArgsOf } from '../../../navigation/route_types'
import { HttpErrorResponse } from '../../../net/network'
import type { BaseResponse } from '../../../net/response/base_response'
import { DarkPageState } from '../../../widget/dark_page_state'
import { VideoPlayback } from '../../../widget/video/video_playback'

/** In milliseconds: after the phone's back button the video is seen to stop before it goes. */
const backDelay = 300

export class VideoDetailPageState extends DarkPageState<ArgsOf<'/videoDetail'>> {
  video!: Video
  playback!: VideoPlayback
  /** Why the video can't be played. */
  @state accessor playError: BaseResponse | undefined
  @state accessor isChecked = false

  override initState() {
    super.initState()
    this.video = this.args.video ?? new Video()
    this.playback = new VideoPlayback(this, this.args.vid, () => {
      this.playError ??= HttpErrorResponse.videoPlayUnexpectedError
    })
    this.listen(HttpUrlErrorEvent, ({ response, url }) => {
      if (url === this.video.videoPath) this.playError = response
    })
    void this.#check()
  }

  get isPlayable() {
    return this.isChecked && !this.playError
  }

  override onBack() {
    VideoConfig.pause()
    this.setTimer(backDelay, () => this.pop())
    return false
  }

  setVolumeOff(isOff: boolean) {
    const { controller } = this.playback
    if (controller.isViewCreated) void controller.setVolumeOff(isOff)
  }

  /** Whatever the opener fears, a video that is on the phone can be played. */
  async #check() {
    const { playErrorResponse } = this.args
    if (playErrorResponse && !(await localPath(this.video.videoPath))) this.playError = playErrorResponse
    this.isChecked = true
  }
}

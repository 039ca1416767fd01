import { eventBus } from '../../eventbus/event_bus'
import { HttpUrlErrorEvent } from '../../eventbus/events'
import { fetchInTurn, localPath } from '../../manager/files/source_url'
import { PrefsPlayerSetting } from '../../manager/settings/prefs_player_setting'
import type { Video } from '../../model/video'
import { HttpErrorResponse } from '../../net/network'
import type { BaseResponse } from '../../net/response/base_response'
import { PlayerPlatformView, PlayerViewController } from '../../platform_view/player_view'
import { deadline } from '../../utils/deadline'
import { ahead } from '../../utils/lanes'
import type { Place, StripMedia } from './play_items'
import { awaitFile, patience, type Playback, runTimer, until } from './playback'

/** How long the tip over a video that can't be played is shown, in milliseconds. */
const failureTime = 3000

const { ossFileExpired, videoPlayUnexpectedError } = HttpErrorResponse

/** The pictures and videos of one item, shown one after the other. */
export class StripState {
  index = 0
  /** Of the current picture or video, from 0 to 1. */
  progress = 0
  /** Why the current one can't be shown. */
  error: BaseResponse | undefined
  /** How much of it has come, from 0 to 1, for as long as it's awaited. */
  loaded: number | undefined
  /** The current video's player, which stays while it's paused. Each video has its own. */
  video: PlayerPlatformView | undefined
  /** Hear the video's player while it's meant to play. */
  #hearers: { created(): void; updated(): void; failed(): void } | undefined

  constructor(
    public medias: StripMedia[],
    private readonly changed: () => void,
  ) {}

  /** Stays on the same picture. */
  update(medias: StripMedia[]) {
    const key = this.medias[this.index]?.key
    const index = medias.findIndex(media => media.key === key)
    this.medias = medias
    if (index < 0) this.#show(0)
    else this.index = index
  }

  /** While it's stopped. */
  seek({ index, progress }: Place) {
    if (index !== this.index) this.#show(index)
    this.progress = progress
    this.#dropOutdated()
    const controller = this.video?.controller
    if (controller?.isViewCreated) void controller.seekTo(this.#position)
    this.changed()
  }

  rewind() {
    this.#show(0)
    this.changed()
  }

  /** From where it stands to the end of the last one. */
  async play(isVolumeOff: boolean, signal: AbortSignal) {
    const report = (progress: number) => {
      this.progress = progress
      this.changed()
    }
    for (;;) {
      const media = this.medias[this.index]
      const playback = { from: this.progress, report, signal }
      // A video that is started at its end would start over.
      if (media && this.progress < 1) {
        if (media.video && !media.image) await this.#playVideo(media, media.video, isVolumeOff, playback)
        else await this.#showPicture(media, playback)
      }
      if (signal.aborted) return
      if (this.index + 1 >= this.medias.length) return report(1)
      this.#show(this.index + 1)
      this.changed()
    }
  }

  /** In the current video, in milliseconds. */
  get #position() {
    return Math.trunc((this.progress * (this.medias[this.index]?.video?.duration ?? 0)) / 1000)
  }

  #show(index: number) {
    this.index = index
    this.progress = 0
    this.error = this.loaded = this.video = undefined
  }

  #tell(signal: AbortSignal, news: Partial<Pick<StripState, 'error' | 'loaded' | 'video'>>) {
    if (signal.aborted) return
    Object.assign(this, news)
    this.changed()
  }

  async #showPicture({ image, isExpired }: StripMedia, playback: Playback) {
    const { signal } = playback
    const path = image?.largePath ?? ''
    if (path && !(await localPath(path))) {
      this.#tell(signal, isExpired ? { error: ossFileExpired } : { loaded: 0 })
      if (!isExpired) await this.#awaitPicture(path, signal)
    }
    const next = this.medias[this.index + 1]
    if (next?.image && !next.isExpired && !signal.aborted) void fetchInTurn(next.image.largePath, ahead)
    await runTimer(PrefsPlayerSetting.imagePlaySeconds * 1000, playback)
  }

  /** Whatever comes of it, the picture then has its time: its thumbnail may be there. */
  async #awaitPicture(path: string, signal: AbortSignal) {
    await awaitFile(path, signal, loaded => this.#tell(signal, { loaded }))
    this.#tell(signal, { loaded: undefined })
  }

  async #playVideo({ isExpired }: StripMedia, video: Video, isVolumeOff: boolean, playback: Playback) {
    const { signal } = playback
    const isHere = (await localPath(video.videoPath)) !== ''
    this.#tell(signal, { error: undefined, loaded: isHere ? undefined : 0 })
    const error = isExpired && !isHere ? ossFileExpired : await this.#watchVideo(video, isVolumeOff, playback)
    if (!error) return
    this.#tell(signal, { error, loaded: undefined, video: undefined })
    // The tip has its whole time, however little of the video was left.
    const reached = this.progress
    const report = (part: number) => playback.report(reached + (1 - reached) * part)
    await runTimer(failureTime, { from: 0, report, signal })
  }

  /** Gives why it has failed, if it has. */
  #watchVideo({ videoPath }: Video, isVolumeOff: boolean, { report, signal }: Playback) {
    return until<BaseResponse | undefined>(signal, finish => {
      const failed = () => finish(videoPlayUnexpectedError)
      const stall = deadline(patience, failed)
      this.#dropOutdated()
      const { controller } = (this.video ??= this.#newVideo(videoPath))
      let isPlaced = false
      const created = async () => {
        await Promise.all([controller.seekTo(this.#position), controller.setVolumeOff(isVolumeOff)])
        isPlaced = true
        if (!signal.aborted) await controller.play()
      }
      const updated = () => {
        const { currentPosition, duration, hasEnded, isPlaying } = controller
        if (!isPlaced || !duration) return
        if (hasEnded) return finish(undefined)
        if (!isPlaying || currentPosition / duration <= this.progress) return
        stall.putOff()
        this.loaded = undefined
        report(Math.min(1, currentPosition / duration))
      }
      this.#hearers = { created: () => void created().catch(failed), updated, failed }
      if (controller.isViewCreated) this.#hearers.created()
      this.changed()
      return [
        eventBus.on(HttpUrlErrorEvent, ({ response, url }) => url === videoPath && finish(response)),
        stall.cancel,
        () => {
          this.#hearers = undefined
          if (controller.isViewCreated) void controller.pause()
        },
      ]
    })
  }

  #didFail() {
    if (this.#hearers) return this.#hearers.failed()
    // It's paused. A player that has failed says nothing more, so the next start takes a new one.
    this.video = undefined
    this.error = videoPlayUnexpectedError
    this.changed()
  }

  /** The next start takes a new one, which goes on at the same place. */
  #dropOutdated() {
    if (this.video?.isOutdated) this.video = undefined
  }

  #newVideo(url: string) {
    const isCurrent = () => this.video?.controller === controller
    const hearers = () => (isCurrent() ? this.#hearers : undefined)
    const controller: PlayerViewController = new PlayerViewController(
      () => hearers()?.created(),
      () => hearers()?.updated(),
      { onPlayError: () => isCurrent() && this.#didFail() },
    )
    const params = { url, isLocal: false, isRepeat: false, volume: 0, position: this.#position }
    return new PlayerPlatformView(params, controller)
  }
}

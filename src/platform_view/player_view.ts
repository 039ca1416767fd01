import { methodChannel } from '../channel/method_channel'
import { phone } from '../channel/phone'
import { type Cancel, eventBus } from '../eventbus/event_bus'
import { HttpUrlErrorEvent } from '../eventbus/events'
import { aboutFile, localPath, remoteUrl } from '../manager/files/source_url'
import { silence } from '../manager/sound/silence'
import { flag, integer, type JsonMap, map, readKey, text } from '../model/json'
import { stopwatch } from '../model/time'
import { Network } from '../net/network'
import { DirectoryInfo } from '../utils/directory_info'
import { EmbeddedView } from './embedded_view'

const ended = 4

/** In seconds. A player fetches its video piece by piece, also after a long pause. */
const longestShow = 1800

/**
 * A screen's hold on its video player, for as long as the screen lives: the players themselves come and go.
 * Positions that come from a player are in microseconds.
 */
export class PlayerViewController {
  /** The video, as its screen calls it. */
  vid: string
  readonly onPlayError: (() => void) | undefined
  id: number | undefined
  isViewCreated = false
  isPlaying = false
  isVolumeOff = true
  playbackState = 1
  /** Despite its name: there is a picture to be seen. */
  isBuffering = false
  currentPosition = 1
  duration = 0
  #call: ReturnType<typeof methodChannel> | undefined
  #stopHearing: Cancel = () => {}

  constructor(
    readonly created: () => void,
    readonly updated: () => void,
    { vid = '', onPlayError }: { vid?: string; onPlayError?: () => void } = {},
  ) {
    this.vid = vid
    this.onPlayError = onPlayError
  }

  get hasEnded() {
    return this.playbackState === ended
  }

  onPlatformCreated(id: number) {
    this.#stopHearing()
    this.id = id
    this.#call = methodChannel(`quorbel/native_player_${id}`)
    this.#stopHearing = phone().listen(`quorbel/player_view_event_${id}`, event =>
      this.#hear(map().read(event, 'player event')),
    )
    this.isViewCreated = true
    this.created()
  }

  /** What a player that has left still reports isn't about the next one's video. */
  onPlatformDisposed(id: number) {
    if (this.id !== id) return
    this.#stopHearing()
    this.#call = undefined
    this.isViewCreated = false
    this.isPlaying = false
  }

  play = () => this.#invoke('play')
  pause = () => this.#invoke('pause')
  /** In milliseconds. */
  seekTo = (positionMs: number) => this.#invoke('seekTo', { positionMs })
  async setVolumeOff(volumeOff: boolean) {
    await this.#invoke('volumeOff', { volumeOff })
    this.isVolumeOff = volumeOff
  }

  /** Makes it ready for another video. */
  reset() {
    this.isViewCreated = false
    this.isPlaying = false
    this.isVolumeOff = true
    this.playbackState = 1
    this.isBuffering = false
    this.currentPosition = 0
    this.duration = 0
  }

  async #invoke(method: string, args?: object): Promise<boolean> {
    if (!this.#call) throw new Error(`No player to ${method}`)
    return this.#call(method, flag(), args)
  }

  #hear(event: JsonMap) {
    switch (event.eventType) {
      case 'info': {
        const info = readKey(event, 'data', map())
        this.isPlaying = readKey(info, 'isPlaying', flag())
        this.isVolumeOff = readKey(info, 'isVolumeOff', flag())
        this.playbackState = readKey(info, 'playbackState', integer())
        this.isBuffering = readKey(info, 'isBuffering', flag())
        this.currentPosition = readKey(info, 'currentPosition', integer())
        this.duration = readKey(info, 'duration', integer())
        return this.updated()
      }
      case 'playEnd':
        if (this.hasEnded) return
        this.playbackState = ended
        return this.updated()
      case 'interrupted':
        return silence()
      case 'playUrlError':
        return void checkUrl(readKey(event, 'url', text()))
      case 'playError':
        return this.onPlayError?.()
    }
  }
}

async function checkUrl(url: string) {
  const response = await aboutFile(Network.checkWrongUrl(url))
  if (response.code !== 0) eventBus.fire(new HttpUrlErrorEvent(response, DirectoryInfo.urlObjectKey(url)))
}

export interface PlayerParams {
  /** A file of this phone when `isLocal`, else whatever names a video. */
  url: string
  isLocal: boolean
  isRepeat: boolean
  /** From 0 to 1. */
  volume: number
  /** In milliseconds. */
  position: number
}

/** One player of one video. */
export class PlayerPlatformView extends EmbeddedView {
  protected readonly viewType = 'quorbel/native_player'
  /** In milliseconds. A file's has none. */
  #ageOfAddress = () => 0

  constructor(
    readonly params: PlayerParams,
    readonly controller: PlayerViewController,
  ) {
    super(id => controller.onPlatformCreated(id), undefined, params)
  }

  /** After a long pause it can't fetch the rest of its video. Another player then has to take its place. */
  get isOutdated(): boolean {
    return this.#ageOfAddress() > longestShow * 1000
  }

  override show(place: HTMLElement): Cancel {
    let isRemoved = false
    let remove: Cancel = () => {}
    const open = async () => {
      Object.assign(this.params, await this.#source())
      if (!isRemoved) remove = super.show(place)
    }
    void open()
    return () => {
      isRemoved = true
      remove()
    }
  }

  protected override dispose() {
    if (this.id !== undefined) this.controller.onPlatformDisposed(this.id)
    super.dispose()
  }

  /** The phone plays files and addresses, and knows nothing of stored objects. */
  async #source() {
    const { url, isLocal } = this.params
    if (isLocal) return {}
    const path = await localPath(url)
    if (path) return { url: path, isLocal: true }
    this.#ageOfAddress = stopwatch()
    // Without a grant to read there is no address. The player then finds nothing to play, and says so.
    return { url: await remoteUrl(url, longestShow).catch(() => url) }
  }
}

import { eventBus } from '../../eventbus/event_bus'
import { AudioPlayEndEvent, AudioPositionChangedEvent, AudioStateChangeEvent } from '../../eventbus/events'
import { AudioPlayerManager } from '../../manager/sound/audio_player_manager'
import { type FetchedFile, fetchFile } from '../../manager/files/source_url'
import type { Audio } from '../../model/audio'
import { clamp } from '../../model/numbers'
import { HttpErrorResponse } from '../../net/network'
import { showErrorSnackBar } from '../../utils/message'
import { PageState, state } from '../../navigation/page_state'

export interface VoiceArgs {
  /** Names this playback among all that are on screen. */
  audioId: string
  audio: Audio
  /** The voice is no longer on the server. */
  onDeleted?: () => void
}

const { ossFileExpired, ossFileNotFound, ossUnexpectedError } = HttpErrorResponse
const errorTexts: Partial<Record<number, string>> = {
  [ossFileExpired.code]: '语音已过期',
  [ossFileNotFound.code]: '语音已删除',
  [ossUnexpectedError.code]: '语音访问出错',
}

/** Says why a voice could not be fetched. */
export const showVoiceFailure = ({ code, msg }: FetchedFile) => showErrorSnackBar(errorTexts[code] ?? msg)

/** A screen that stops the player tells nobody: a voice that plays looks after so many milliseconds. */
const lookPause = 250

/** Which voice was told to play last. A covered screen may show the same voice, and hears the event before the top one. */
let lastAsked: symbol | undefined

/**
 * A voice on screen. It doesn't play straight from a tap: all voices hear `AudioStateChangeEvent`, the one that it
 * names plays, and the others end. Screens start and stop voices by the same event.
 */
export class VoiceState<Args extends VoiceArgs = VoiceArgs> extends PageState<Args> {
  readonly #self = Symbol()
  #isFetching = false
  #look: ReturnType<typeof setInterval> | undefined

  override initState() {
    this.listen(AudioStateChangeEvent, ({ audioId, isPlaying }) => {
      if (isPlaying && this.isNamed(audioId)) void this.play()
      else this.stop()
    })
    this.listen(AudioPlayEndEvent, ({ audioId }) => {
      if (this.isNamed(audioId)) this.didEnd()
    })
    if (this.isPlaying) this.#followPlayer()
  }

  /** A voice isn't heard after it has left the screen. */
  override dispose() {
    this.stop()
  }

  /** True from the start on, also while the voice is still being fetched. */
  get isPlaying(): boolean {
    return AudioPlayerManager.isPlayAudio(this.args.audioId)
  }

  /** Where it starts, in microseconds. */
  get position(): number {
    return 0
  }

  /** What a tap does. */
  toggle() {
    eventBus.fire(new AudioStateChangeEvent(this.args.audioId, !this.isPlaying))
  }

  protected isNamed(audioId: string): boolean {
    return audioId === this.args.audioId
  }

  protected async play() {
    // Another voice would be heard until this one is found, and its end be taken for this one's.
    AudioPlayerManager.stop()
    AudioPlayerManager.currentAudioId = this.args.audioId
    lastAsked = this.#self
    this.#followPlayer()
    if (this.#isFetching) return
    this.#isFetching = true
    let path = ''
    try {
      path = await this.findFile()
    } finally {
      this.#isFetching = false
      if (!path) this.stop()
    }
    // Meanwhile it may have been stopped, or another one started.
    if (path && this.mounted && this.isPlaying && lastAsked === this.#self)
      AudioPlayerManager.playWithPosition(this.args.audioId, path, true, this.position)
  }

  protected stop() {
    if (this.isPlaying) AudioPlayerManager.stop()
    this.#rest()
  }

  protected didEnd() {
    if (this.isPlaying) AudioPlayerManager.currentAudioId = ''
    this.#rest()
  }

  /** The voice as a file of this phone, fetched when it's missing. What goes wrong is said, and the path is empty. */
  protected async findFile(): Promise<string> {
    const file = await fetchFile(this.args.audio.audioPath)
    if (file.code === ossFileNotFound.code) this.args.onDeleted?.()
    if (file.code !== 0) showVoiceFailure(file)
    return file.path
  }

  #followPlayer() {
    this.#look ??= setInterval(() => {
      if (!this.isPlaying) this.#rest()
    }, lookPause)
    this.redraw()
  }

  #rest() {
    if (!this.#look) return
    clearInterval(this.#look)
    this.#look = undefined
    this.redraw()
  }
}

/** A voice with a bar that shows how much has been heard, and goes on from where the bar stands. */
export class SeekableVoiceState<Args extends VoiceArgs = VoiceArgs> extends VoiceState<Args> {
  /** From 0 to 1. */
  @state accessor progress = 0
  #hasEnded = false
  #isDragged = false

  override initState() {
    super.initState()
    this.listen(AudioPositionChangedEvent, ({ audioId, position }) => {
      const { duration } = this.args.audio
      // The bar stays under the finger, and never goes back on its own.
      if (this.isNamed(audioId) && !this.#isDragged && duration > 0 && position > this.position)
        this.progress = Math.min(1, position / duration)
    })
  }

  override get position(): number {
    return Math.trunc(this.progress * this.args.audio.duration)
  }

  /** Moves the bar to a whole percentage. */
  drag(percent: number) {
    this.#isDragged = true
    this.#hasEnded = false
    this.progress = clamp(Math.floor(percent), 0, 100) / 100
  }

  /** The finger has left the bar. */
  drop() {
    if (this.isPlaying) AudioPlayerManager.seekToPosition(this.position)
    // A report of the old position may still be on its way.
    setTimeout(() => (this.#isDragged = false))
  }

  protected override play() {
    if (this.#hasEnded) this.progress = 0
    this.#hasEnded = false
    return super.play()
  }

  protected override didEnd() {
    this.#hasEnded = true
    super.didEnd()
  }
}

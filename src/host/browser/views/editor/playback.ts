import { VideoState } from '../../../../model/enum/editor'
import { clamp } from '../../../../model/numbers'
import { durationOf, type Edit, frameRate, second } from './edit'
import type { Preview } from './preview'
import { scheduleSound, type SoundStore, stretchAt } from './sound'

/** In seconds: time to connect every sound before the first begins. */
const lead = 0.05

interface Hearers {
  moved(position: number): void
  stateChanged(state: VideoState): void
  failed(): void
}

/** What of a context's clock has reached the ear, in seconds. `currentTime` alone is early, and moves in jerks. */
function heardTime(context: AudioContext): number {
  const { contextTime = 0, performanceTime = 0 } = context.getOutputTimestamp()
  return (
    contextTime && Math.min(context.currentTime, contextTime + (performance.now() - performanceTime) / 1000)
  )
}

/** Where the video stands, and its playing. The sound is the clock, and the picture follows it. */
export class Playback {
  position = 0
  /** There while it plays. Closing it ends every sound. */
  #context: AudioContext | undefined

  constructor(
    private edit: Edit,
    private readonly preview: Preview,
    private readonly sounds: SoundStore,
    private readonly hearers: Hearers,
  ) {}

  get isPlaying() {
    return this.#context !== undefined
  }

  /** Goes on with a changed edit, from the same place. */
  use(edit: Edit) {
    this.edit = edit
    this.#moveTo(this.position)
    if (this.isPlaying) return this.#start()
    // Decoded now, it is there when the user plays it; so is a failure.
    this.sounds.load(edit, stretchAt(edit, this.position)).catch(() => {})
  }

  seek(position: number) {
    this.pause()
    this.#moveTo(position)
  }

  play() {
    const duration = durationOf(this.edit.clips)
    if (this.isPlaying || !duration) return
    if (duration - this.position < second / frameRate) this.#moveTo(0)
    this.#start()
    this.hearers.stateChanged(VideoState.PLAY)
  }

  pause(state = VideoState.PAUSE) {
    if (!this.isPlaying) return
    void this.#context?.close()
    this.#context = undefined
    void this.#show()
    this.hearers.stateChanged(state)
  }

  #show = () => this.preview.show(this.edit, this.position, this.isPlaying)

  #moveTo(wanted: number) {
    const position = clamp(Math.round(wanted), 0, durationOf(this.edit.clips))
    const hasMoved = position !== this.position
    this.position = position
    void this.#show()
    if (hasMoved) this.hearers.moved(position)
  }

  #start() {
    void this.#context?.close()
    const context = (this.#context = new AudioContext())
    this.#run(context).catch(() => {
      if (this.#context !== context) return
      this.pause()
      this.hearers.failed()
    })
  }

  async #run(context: AudioContext) {
    const { edit, position: from } = this
    const stretch = stretchAt(edit, from)
    const [sounds] = await Promise.all([this.sounds.load(edit, stretch), this.#show()])
    if (this.#context !== context) return
    const when = context.currentTime + lead
    scheduleSound(context, sounds, from, when)
    while (this.position < stretch.end) {
      await new Promise(requestAnimationFrame)
      if (this.#context !== context) return
      const heard = from + (heardTime(context) - when) * second
      this.#moveTo(clamp(heard, this.position, stretch.end))
    }
    if (stretch.end < durationOf(edit.clips)) this.#start()
    else this.pause(VideoState.END)
  }
}

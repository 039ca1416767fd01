import { clamp } from '../../../../model/numbers'
import { durationOf, type Edit, frameRate, second, videoSide } from './edit'
import type { Studio } from './studio'

/** The canvas on screen, which the worker draws. While it is at work, only the newest wish is kept. */
export class Preview {
  #wanted: { edit: Edit; time: number; isPlaying: boolean } | undefined
  #shown: { edit: Edit; time: number; isPlaying: boolean } | undefined
  #drawing: Promise<void> | undefined

  constructor(
    private readonly studio: Studio,
    canvas: HTMLCanvasElement,
    private readonly fail: () => void,
  ) {
    canvas.width = canvas.height = videoSide
    studio.run('useCanvas', canvas.transferControlToOffscreen()).catch(fail)
  }

  /** Done when the canvas has caught up. While the video stands still, its texts and pictures are the app's to draw. */
  show(edit: Edit, position: number, isPlaying: boolean): Promise<void> {
    // While it plays, the very frames that an export has.
    const frame = Math.round((Math.floor((position / second) * frameRate) / frameRate) * second)
    const time = clamp(isPlaying ? frame : position, 0, durationOf(edit.clips) - 1)
    const last = this.#wanted ?? this.#shown
    if (last?.edit === edit && last.time === time && last.isPlaying === isPlaying)
      return this.#drawing ?? Promise.resolve()
    this.#wanted = { edit, time, isPlaying }
    return (this.#drawing ??= this.#catchUp())
  }

  async #catchUp() {
    while (this.#wanted) {
      const { edit, time, isPlaying } = this.#wanted
      const changed = edit === this.#shown?.edit ? undefined : edit
      this.#shown = this.#wanted
      this.#wanted = undefined
      await this.studio.run('show', time, isPlaying, changed).catch(this.fail)
    }
    this.#drawing = undefined
  }
}

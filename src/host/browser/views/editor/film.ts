import { second } from './edit'
import type { ResultOf, Studio } from './studio'

const mostPictures = 40
const shortestStep = second / 2

/** A video file, with the small pictures that show it on the time line. All clips that are cut from it share them. */
export class Film {
  readonly #pictures: string[] = []
  readonly #step: number

  /** `changed` hears of each picture that is found. */
  constructor(
    readonly video: ResultOf<'openVideo'>,
    studio: Studio,
    changed: () => void,
  ) {
    const { path, from, to } = video
    this.#step = Math.max(shortestStep, Math.ceil((to - from) / mostPictures))
    const times = Array.from(
      { length: Math.ceil((to - from) / this.#step) },
      (_, index) => from + index * this.#step,
    )
    const keep = (file: Uint8Array<ArrayBuffer>) => {
      this.#pictures.push(URL.createObjectURL(new Blob([file])))
      changed()
    }
    // The preview tells the user of a file that can't be decoded.
    studio.run('film', path, times, keep).catch(() => {})
  }

  /** The address of the nearest one that has been found. */
  pictureAt(time: number): string | undefined {
    return this.#pictures[Math.round((time - this.video.from) / this.#step)] ?? this.#pictures.at(-1)
  }

  release() {
    for (const picture of this.#pictures) URL.revokeObjectURL(picture)
  }
}

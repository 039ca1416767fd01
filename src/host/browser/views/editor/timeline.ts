import { RenderElementType, VideoTransferType } from '../../../../model/enum/editor'
import type { RenderElement } from '../../../../model/render_element'
import { type Clip, type Cut, durationOf, type Edit, placeClips, type Sound, timeInFile } from './edit'
import { fitted, inFreeRow, shortestPart } from './placing'

let keys = 0

const spanOf = ({ start, length }: RenderElement) => ({ start, end: start + length })

function soundOf(element: RenderElement): Sound {
  const { audioPath: path, cutStart: from, cutDuration, speed, volume } = element
  return { ...spanOf(element), path, from, to: from + cutDuration, speed, volume }
}

/** The clips one after another, and the elements that lie over them. It only arranges: it knows no file and no screen. */
export class Timeline {
  clips: readonly Clip[] = []
  /** In the order in which they are drawn. */
  elements: readonly RenderElement[] = []
  /** Whether the clips' own sound is off. */
  isMuted = false
  /** Of the video, when an element was last fitted to it. */
  #fittedEnd = 0

  get duration() {
    return durationOf(this.clips)
  }

  /** Before the clip at `index`; with -1, at the end. */
  insert(index: number, parts: Pick<Cut, 'path' | 'from' | 'to'>[]) {
    const unchanged = { speed: 1, volume: 1, turns: 0, transition: VideoTransferType.NONE }
    const clips = parts.map(({ path, from, to }) => ({ ...unchanged, key: ++keys, path, from, to }))
    this.clips = this.clips.toSpliced(index < 0 ? this.clips.length : index, 0, ...clips)
  }

  /** Answers why a clip can't be cut there, if it can't. */
  split(index: number, time: number): string | undefined {
    const clip = placeClips(this.clips)[index]
    if (!clip || time < clip.start || time > clip.end) return '当前位置不可分割'
    if (Math.min(time - clip.start, clip.end - time) < shortestPart) return '分割距离太近'
    const cut = timeInFile(clip, time)
    this.#double(index, { to: cut }, { from: cut })
    return undefined
  }

  copy = (index: number) => this.#double(index)
  remove = (index: number) => this.#replace(index, () => [])
  rotate = (index: number) => this.#replace(index, clip => [{ ...clip, turns: (clip.turns + 1) % 4 }])
  change = (index: number, changes: Partial<Clip>) => this.#replace(index, clip => [{ ...clip, ...changes }])

  /** Makes two of a clip. What leads to the next one stays behind both. */
  #double(index: number, first: Partial<Clip> = {}, second: Partial<Clip> = {}) {
    this.#replace(index, clip => [
      { ...clip, ...first, transition: VideoTransferType.NONE },
      { ...clip, ...second, key: ++keys },
    ])
  }

  #replace(index: number, make: (clip: Clip) => Clip[]) {
    this.clips = this.clips.flatMap((clip, at) => (at === index ? make(clip) : clip))
  }

  findElement = (id: string) => this.elements.find(element => element.id === id)

  /** Adds an element or replaces the one with its id, and answers it as it lies now. */
  place(element: RenderElement): RenderElement {
    this.#fittedEnd = this.duration
    const placed = inFreeRow(fitted(element, this.duration), this.elements)
    const index = this.elements.findIndex(({ id }) => id === placed.id)
    this.elements = index < 0 ? [...this.elements, placed] : this.elements.with(index, placed)
    return placed
  }

  removeElement(id: string) {
    this.elements = this.elements.filter(element => element.id !== id)
  }

  /** Fits the elements to the clips as they are now, and answers those that this has changed. */
  refit(): RenderElement[] {
    const { elements: before, duration } = this
    const formerEnd = this.#fittedEnd
    if (!duration) return []
    this.elements = []
    return before.flatMap(old => {
      // A sound that the video's end has cut goes on when that moves.
      const isCut = old.isSound && old.start + old.length === formerEnd
      const now = this.place(isCut ? old.copyWith({ cutDuration: old.audioTime - old.cutStart }) : old)
      return now.start === old.start && now.length === old.length && now.row === old.row ? [] : now
    })
  }

  /** `rasters` holds the texts and pictures by their ids. */
  toEdit(side: number, rasters: ReadonlyMap<string, ImageBitmap>): Edit {
    const { clips, elements, isMuted } = this
    const sounds = [
      ...(isMuted ? [] : placeClips(clips)),
      ...elements.filter(({ isSound }) => isSound).map(soundOf),
    ]
    return {
      side,
      clips,
      filters: elements
        .filter(({ type }) => type === RenderElementType.Filter)
        .map(element => ({ ...spanOf(element), filterType: element.filterType })),
      overlays: elements.flatMap(element => {
        const { id, position, size, rotation, animationType } = element
        const raster = rasters.get(id)
        return raster ? { ...spanOf(element), position, size, rotation, animationType, raster } : []
      }),
      sounds: sounds.filter(({ volume }) => volume > 0),
    }
  }
}

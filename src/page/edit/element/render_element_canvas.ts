import type { Cancel } from '../../../eventbus/event_bus'
import type { RenderElement } from '../../../model/render_element'

/** Whether it leaves no room for something from `start` to `end`. Ranges that only touch leave each other room. */
function blocks(element: RenderElement, start: number, end: number) {
  const from = element.start
  const to = from + (element.isSound ? element.cutDuration : element.duration)
  return (start <= from && from < end) || (start < to && to <= end) || (from <= start && end <= to)
}

/**
 * The edited document: what lies over the video, which of it is selected, and how its frames are shown. Its elements
 * are replaced, never changed, so whoever holds one can tell whether it is still the latest.
 */
export class RenderElementCanvas {
  /** From the lowest to the topmost. */
  elements: RenderElement[] = []
  selectedElementId = ''
  /** While the video plays, the phone draws the texts and pictures itself. */
  visible = true
  showSplitGrid = false
  ignorePointer = false
  /** The playhead, in microseconds. */
  currentTime = 0
  #draw = () => {}

  /** The canvas is a square; `side` is in units. */
  constructor(readonly side: number) {}

  /** For the view. */
  drawWith(draw: () => void): Cancel {
    this.#draw = draw
    return () => (this.#draw = () => {})
  }

  findElement(id: string) {
    return this.elements.find(element => element.id === id)
  }

  isLive({ start, duration }: RenderElement) {
    return start <= this.currentTime && this.currentTime <= start + duration
  }

  /** Replaces the element with that id, or adds it on top. One that comes back from the phone lacks its file. */
  putElement(element: RenderElement) {
    const index = this.elements.findIndex(({ id }) => id === element.id)
    element.byteArray ??= this.elements[index]?.byteArray
    this.set({ elements: index < 0 ? [...this.elements, element] : this.elements.with(index, element) })
  }

  /** One that has been removed stays so. */
  updateElement(element: RenderElement) {
    if (this.findElement(element.id)) this.putElement(element)
  }

  /** The topmost text or picture is selected in its place. */
  removeElement({ id }: RenderElement) {
    const elements = this.elements.filter(element => element.id !== id)
    this.set({ elements, selectedElementId: elements.findLast(({ hasBox }) => hasBox)?.id ?? '' })
  }

  updateAutoFitElements(duration: number) {
    const stretched = (element: RenderElement) =>
      element.isAutoFit ? element.copyWith({ duration }) : element
    this.set({ elements: this.elements.map(stretched) })
  }

  /** The first row of the time line with room for a new element. One that spans the video has its row to itself. */
  getAvailableRow(start: number, length: number, isAutoFit = false) {
    return this.#firstRow(other => isAutoFit || other.isAutoFit || blocks(other, start, start + length))
  }

  /** The same for a recording, whose end nobody knows. */
  getAvailableRecordRow(start: number) {
    return this.#firstRow(other => other.start >= start || other.start + other.length > start)
  }

  /** It moves in every frame, so it draws only when an element has come or gone. */
  movePlayhead(currentTime: number) {
    const wasLive = this.elements.map(element => this.isLive(element))
    this.currentTime = currentTime
    if (this.visible && this.elements.some((element, index) => this.isLive(element) !== wasLive[index]))
      this.#draw()
  }

  set(changes: Partial<Pick<RenderElementCanvas, Shown>>) {
    Object.assign(this, changes)
    this.#draw()
  }

  #firstRow(isInTheWay: (element: RenderElement) => boolean) {
    const taken = new Set(this.elements.filter(isInTheWay).map(({ row }) => row))
    let row = 0
    while (taken.has(row)) row++
    return row
  }
}

type Shown = 'elements' | 'selectedElementId' | 'visible' | 'showSplitGrid' | 'ignorePointer'

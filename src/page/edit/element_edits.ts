import { eventBus } from '../../eventbus/event_bus'
import { EditElementEvent } from '../../eventbus/events'
import { DownloadTaskManager } from '../../manager/files/download_task_manager'
import { RenderElementType } from '../../model/enum/editor'
import { ElementEditAction, RenderElement } from '../../model/render_element'
import type { VideoViewController } from '../../platform_view/video_view'
import { Turns } from '../../utils/turns'
import { moved } from './element/frame_geometry'
import type { RenderElementCanvas } from './element/render_element_canvas'

/** What the parts of an open editor work on. */
export interface Editing {
  readonly canvas: RenderElementCanvas
  readonly controller: VideoViewController
  readonly mounted: boolean
}

/** The one way to change an element: the open editor hears of it. */
export const editElement = (action: ElementEditAction, element: RenderElement) =>
  eventBus.fire(new EditElementEvent(action, element))

const copyOffset = { x: 10, y: 10 }

/** A picture whose frame still reads its file, and tells by an edit how that went. */
const isBeingRead = ({ type, byteArray }: RenderElement) => type === RenderElementType.Image && !byteArray

/** A picture gets its first raster when its file has been read. */
async function rasterOf(element: RenderElement) {
  const drawn = element.copyWith()
  if (drawn.type === RenderElementType.Text || drawn.byteArray) await drawn.generateData()
  return drawn.data
}

/** What is left of `whole` after `first` has been cut from its beginning. */
function restAfter(first: RenderElement, whole: RenderElement) {
  const { cutStart, cutDuration, duration } = whole
  return whole.copyWith({
    id: DownloadTaskManager.genTaskId(),
    isAutoFit: false,
    start: whole.start + first.length,
    ...(whole.isSound
      ? { cutStart: cutStart + first.cutDuration, cutDuration: cutDuration - first.cutDuration }
      : { duration: duration - first.duration }),
  })
}

/**
 * Applies an edit to the document at once, and tells the phone's canvas in turn: a raster takes a moment, and must not
 * overtake what was done after it.
 */
export class ElementEdits {
  readonly #queue = new Turns()
  #arrivals: Promise<unknown> = Promise.resolve()
  /** Called at each edit. */
  #tellOfEdit = () => {}

  constructor(readonly editing: Editing) {}

  /** Ends when the phone has heard every edit so far, and every element that was on its way. */
  async settle() {
    const { editing } = this
    await this.#arrivals
    await this.#queue.settled
    while (editing.mounted && editing.canvas.elements.some(isBeingRead)) {
      await new Promise<void>(resolve => (this.#tellOfEdit = resolve))
      await this.#queue.settled
    }
  }

  /** For an element whose file is still being read or converted, which may come to nothing. No edit waits for it. */
  async addWhenReady(coming: Promise<RenderElement | void>) {
    const added = coming.then(element => element && this.apply(ElementEditAction.Add, element))
    this.#arrivals = Promise.allSettled([this.#arrivals, added])
    await added
  }

  async apply(action: ElementEditAction, element: RenderElement): Promise<void> {
    const { canvas, controller } = this.editing
    this.#tellOfEdit()
    switch (action) {
      case ElementEditAction.Add:
        canvas.set({ selectedElementId: element.id })
        return this.#inTurn(async () => {
          const drawn = element.copyWith({ data: await rasterOf(element) })
          if (!this.editing.mounted) return
          const placed = RenderElement.fromJson(await controller.addElement(drawn.toJson()))
          if (placed.id) canvas.putElement(placed)
        })
      case ElementEditAction.Delete:
        canvas.removeElement(element)
        return this.#inTurn(() => controller.deleteElement(element.id))
      case ElementEditAction.Copy: {
        const copy = (element.hasBox ? moved(element, copyOffset) : element).copyWith({
          id: DownloadTaskManager.genTaskId(),
          row: canvas.getAvailableRow(element.start, element.length),
        })
        canvas.putElement(copy)
        canvas.set({ selectedElementId: copy.id })
        return this.#send('addElement', copy)
      }
      case ElementEditAction.Split: {
        const whole = canvas.findElement(element.id)
        if (!whole) return
        const rest = restAfter(element, whole)
        canvas.updateElement(element)
        canvas.putElement(rest)
        await Promise.all([this.#send('updateElement', element), this.#send('addElement', rest)])
        return
      }
      case ElementEditAction.Focus:
        return canvas.set({ selectedElementId: element.id })
      case ElementEditAction.Unfocus:
        return canvas.set({ selectedElementId: '' })
      case ElementEditAction.Drag:
        return
      default:
        canvas.updateElement(element)
        return this.#send('updateElement', element)
    }
  }

  /** Sends the element as the document has it by then, and keeps it as the phone has placed it. */
  #send(method: 'addElement' | 'updateElement', { id }: RenderElement) {
    const { canvas, controller } = this.editing
    return this.#inTurn(async () => {
      const drawn = canvas.findElement(id)
      const data = drawn && (await rasterOf(drawn))
      const sent = canvas.findElement(id)
      if (!sent || !this.editing.mounted) return
      const placed = await controller[method](sent.copyWith({ data }).toJson())
      if (canvas.findElement(id) === sent) canvas.updateElement(RenderElement.fromJson(placed))
    })
  }

  async #inTurn(call: () => Promise<unknown>) {
    await this.#queue.take(() => this.editing.mounted && call())
  }
}

import { methodChannel } from '../channel/method_channel'
import { phone } from '../channel/phone'
import type { Cancel } from '../eventbus/event_bus'
import { type Field, type JsonMap, map } from '../model/json'

/** Hears the id that the phone gives to a view. */
export type Created = (id: number) => void
export type Hear = (event: JsonMap) => void

/**
 * A view that the phone draws inside a screen, as the screen's state holds it; `PlatformView` gives it its place.
 * It can be called once it has been created.
 */
export abstract class EmbeddedView {
  /** What the phone calls views of this kind. */
  protected abstract readonly viewType: string
  /** The channel on which they tell their events, if they have any. A view's id is added to it. */
  protected readonly events?: string
  /** Given by the phone. */
  id: number | undefined
  #call: ReturnType<typeof methodChannel> | undefined
  #stopHearing: Cancel = () => {}

  constructor(
    readonly created: Created = () => {},
    readonly hear: Hear = () => {},
    /** The phone gets one entry, if only an empty one. */
    readonly creationParams: object = { '': '' },
  ) {}

  protected get isCreated() {
    return this.#call !== undefined
  }

  /** Fills a place on screen, until the answer is called. */
  show(place: HTMLElement): Cancel {
    const remove = phone().showView(this.viewType, this.creationParams, place, id =>
      this.onPlatformCreated(id),
    )
    return () => {
      this.dispose()
      remove()
    }
  }

  onPlatformCreated(id: number) {
    const { viewType, events } = this
    this.id = id
    this.#call = methodChannel(`${viewType}_${id}`)
    if (events)
      this.#stopHearing = phone().listen(`${events}${id}`, event => this.hear(map().read(event, events)))
    this.created(id)
  }

  /** Runs before the view leaves the screen. */
  protected dispose() {
    this.#stopHearing()
    this.#call = undefined
  }

  async call<T>(method: string, result: Field<T>, args?: object): Promise<T> {
    if (!this.#call) throw new Error(`${this.viewType} isn't on screen`)
    return this.#call(method, result, args)
  }
}

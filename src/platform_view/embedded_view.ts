import { methodChannel } from '../channel/method_channel'
import { phone } from '../channel/phone'
import type { Cancel } from '../eventbus/event_bus'
import { type Field, type JsonMap, map } from '../model/json'

/** What the phone calls a view of one kind. A view's id is added to the names of its channels. */
interface Names {
  viewType: string
  methods: string
  events?: string
}

/**
 * A view that the phone draws inside a screen, as the screen's state holds it; `PlatformView` gives it its place.
 * It can be called once it has been created.
 */
export abstract class EmbeddedView {
  protected abstract readonly names: Names
  /** Given by the phone. */
  id: number | undefined
  #call: ReturnType<typeof methodChannel> | undefined
  #stopHearing: Cancel = () => {}

  constructor(
    readonly creationParams: object,
    readonly created: (id: number) => void = () => {},
    readonly hear: (event: JsonMap) => void = () => {},
  ) {}

  protected get isCreated() {
    return this.#call !== undefined
  }

  /** Fills a place on screen, until the answer is called. */
  show(place: HTMLElement): Cancel {
    const remove = phone().showView(this.names.viewType, this.creationParams, place, id =>
      this.onPlatformCreated(id),
    )
    return () => {
      this.dispose()
      remove()
    }
  }

  onPlatformCreated(id: number) {
    const { methods, events } = this.names
    this.id = id
    this.#call = methodChannel(`${methods}${id}`)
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
    if (!this.#call) throw new Error(`${this.names.viewType} isn't on screen`)
    return this.#call(method, result, args)
  }
}

/** What views without parameters are created with. */
export const noParams = { '': '' }

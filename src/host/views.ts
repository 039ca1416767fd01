import type { Files } from '../channel/phone'
import type { Cancel } from '../eventbus/event_bus'
import type { Channels, Methods } from './channels'

/** What a view draws with: tells its events, which are heard from the first call on, and reads the phone's files. */
export interface ViewHost {
  emit: (event: object) => void
  files: Files
}

/** A view on screen: what it answers on its own channel, and how it ends. */
export interface ShownView {
  methods: Methods
  remove(): void
}

export interface ViewType {
  /** The name of a view's event channel, to which its id is added. That of its methods is made of the type's. */
  events?: string
  load(): Promise<{ show: (place: HTMLElement, params: never, host: ViewHost) => ShownView }>
}

/** The views that a phone draws inside the app's screens. */
export class Views {
  #count = 0

  constructor(
    readonly channels: Channels,
    readonly files: Files,
    /** By the name of the type. */
    readonly types: Record<string, ViewType>,
  ) {}

  show(viewType: string, params: object, place: HTMLElement, created: (id: number) => void): Cancel {
    const type = this.types[viewType]
    if (!type) throw new Error(`There is no view ${viewType}`)
    const { channels, files } = this
    const id = ++this.#count
    const emit = (event: object) => type.events && channels.emit(`${type.events}${id}`, event)
    const nameOf = (method: string) => `${viewType}_${id} ${method}`
    let view: ShownView | undefined
    let isRemoved = false
    const open = async () => {
      const module = await type.load()
      if (isRemoved) return
      view = module.show(place, params as never, { emit, files })
      for (const [method, answer] of Object.entries(view.methods))
        channels.methods.set(nameOf(method), args => answer(args as never))
      created(id)
    }
    void open()
    return () => {
      isRemoved = true
      view?.remove()
      for (const method of Object.keys(view?.methods ?? {})) channels.methods.delete(nameOf(method))
    }
  }
}

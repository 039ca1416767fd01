import type { Cancel } from '../eventbus/event_bus'

/** Those who follow one thing. Unlike the bus, which delivers a turn later, it tells them at once. */
export class Watchers {
  readonly #all = new Set<() => void>()

  add(watcher: () => void): Cancel {
    this.#all.add(watcher)
    return () => void this.#all.delete(watcher)
  }

  tell() {
    for (const watcher of this.#all) watcher()
  }
}

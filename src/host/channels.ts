import type { Cancel } from '../eventbus/event_bus'

/** The methods of one channel by name. Each gets what the app's end of the channel sends. */
export type Methods = Record<string, (args: never) => unknown>

/** What a phone answers on its named channels. Each module of a host puts its own methods here. */
export class Channels {
  /** By "channel method". */
  readonly methods = new Map<string, (args: unknown) => unknown>()
  /** By channel: gives all methods of a channel, once somebody calls one. */
  readonly modules = new Map<string, () => Promise<Methods>>()
  readonly #hearers = new Map<string, Set<(event: unknown) => void>>()

  async invoke(channel: string, method: string, args?: unknown): Promise<unknown> {
    const answer = this.methods.get(`${channel} ${method}`) ?? (await this.modules.get(channel)?.())?.[method]
    if (!answer) throw new Error(`${channel} has no method ${method}`)
    return answer(args as never)
  }

  prepare(...channels: string[]) {
    // What can't be had now is asked for again by the first call.
    for (const channel of channels)
      this.modules
        .get(channel)?.()
        .catch(() => {})
  }

  listen(channel: string, hear: (event: unknown) => void): Cancel {
    const hearers = this.#hearers.get(channel) ?? new Set()
    this.#hearers.set(channel, hearers)
    // A function of its own for each subscription, so that the same one can subscribe twice.
    const hearer = (event: unknown) => hear(event)
    hearers.add(hearer)
    return () => void hearers.delete(hearer)
  }

  emit(channel: string, event: unknown) {
    for (const hear of Array.from(this.#hearers.get(channel) ?? [])) hear(event)
  }
}

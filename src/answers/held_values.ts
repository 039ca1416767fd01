import { account } from '../model/account'

/** A value on the server while the user is changing it. */
interface HeldValue<Value> {
  /** As the server confirmed it last. */
  value: Value
  /** As the user sees it. */
  shown: Value
  /** A reply was lost since: the server may hold what was wished then. */
  isUnsure: boolean
  /** How many changes are still on their way. */
  changes: number
}

/**
 * What the server holds of things that the user is changing. He is shown what he wished last; when that is refused, the
 * wish before it may have been refused, too, so only this tells what to go back to. `OwnChanges` alone is enough where the
 * store keeps what was confirmed until the server has taken the change.
 */
export class HeldValues<Value> {
  readonly #held = new Map<string, HeldValue<Value>>()

  /** Does what changes a thing. Before the first change it is what the user is shown. */
  async during<Result>(
    id: string,
    shown: Value,
    change: (held: HeldValue<Value>) => Promise<Result>,
  ): Promise<Result> {
    const key = `${account.loginUserId} ${id}`
    const held = this.#held.get(key) ?? { value: shown, shown, isUnsure: false, changes: 0 }
    this.#held.set(key, held)
    held.changes++
    try {
      return await change(held)
    } finally {
      held.changes--
      if (!held.changes) this.#held.delete(key)
    }
  }
}

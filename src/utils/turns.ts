import { pause } from './pause'

/** In milliseconds: a reply that takes longer has probably been lost, and what was written since goes on without it. */
export const longestTurn = 10_000

/** Runs work one after another, in the order in which it was asked for. What fails holds up nothing. */
export class Turns {
  #last: Promise<unknown> = Promise.resolve()

  /** Ends when all that has been asked for so far has, however that went. */
  get settled(): Promise<unknown> {
    return this.#last
  }

  /** The next one waits for so many milliseconds at most, if that is given. */
  take<Result>(work: () => Result | Promise<Result>, longest?: number): Promise<Result> {
    const before = this.#last
    const turn = before.then(work)
    const end = turn.catch(() => {})
    this.#last = longest ? Promise.race([end, before.then(() => pause(longest))]) : end
    return turn
  }
}

/** Work on different things goes side by side; only what has the same key is run one after another. */
export class TurnsByKey {
  readonly #turns = new Map<string, Turns>()

  take<Result>(key: string, work: () => Result | Promise<Result>, longest?: number): Promise<Result> {
    const turns = this.#turns.get(key) ?? new Turns()
    this.#turns.set(key, turns)
    const turn = turns.take(work, longest)
    const { settled } = turns
    void settled.then(() => {
      if (turns.settled === settled) this.#turns.delete(key)
    })
    return turn
  }
}

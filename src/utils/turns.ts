/** Runs work one after another, in the order in which it was asked for. What fails holds up nothing. */
export class Turns {
  #last: Promise<unknown> = Promise.resolve()

  /** Ends when all that has been asked for so far has, however that went. */
  get settled(): Promise<unknown> {
    return this.#last
  }

  take<Result>(work: () => Result | Promise<Result>): Promise<Result> {
    const turn = this.#last.then(work)
    this.#last = turn.catch(() => {})
    return turn
  }
}

/** Work on different things goes side by side; only what has the same key is run one after another. */
export class TurnsByKey {
  readonly #turns = new Map<string, Turns>()

  take<Result>(key: string, work: () => Result | Promise<Result>): Promise<Result> {
    const turns = this.#turns.get(key) ?? new Turns()
    this.#turns.set(key, turns)
    const turn = turns.take(work)
    const { settled } = turns
    void settled.then(() => {
      if (turns.settled === settled) this.#turns.delete(key)
    })
    return turn
  }
}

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

/** Runs only so much work at a time. Of what waits, the piece that somebody has asked for last comes first. */
export class Lanes {
  #free: number
  /** The next one stands at the end. */
  #waiting: { key: string; begin: () => void }[] = []

  constructor(count: number) {
    this.#free = count
  }

  async take<Result>(key: string, work: () => Promise<Result>): Promise<Result> {
    if (this.#free > 0) this.#free--
    else await new Promise<void>(begin => this.#waiting.push({ key, begin }))
    try {
      return await work()
    } finally {
      const next = this.#waiting.pop()
      if (next) next.begin()
      else this.#free++
    }
  }

  /** Somebody has asked again for what may still be waiting. */
  hurry(key: string) {
    const isMeant = (work: { key: string }) => work.key === key
    this.#waiting = [...this.#waiting.filter(work => !isMeant(work)), ...this.#waiting.filter(isMeant)]
  }
}

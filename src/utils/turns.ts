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

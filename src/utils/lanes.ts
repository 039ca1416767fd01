/** How soon a piece of work is wanted. */
export enum Urgency {
  /** Somebody waits for it: it begins at once, however much is running. */
  Awaited,
  /** The user is looking at its place: it waits only for a free lane. */
  Seen,
  /** It may be wanted next: it runs alone, once nothing else does. */
  Ahead,
}

export interface Wish {
  /** Asked anew whenever the work could begin. Nothing means that it is no longer wanted. */
  urgency(): Urgency | undefined
  /** Of the work ahead, the nearest comes first. What is infinitely far waits until it has come nearer. */
  distance?(): number
}

const constant = (urgency: Urgency): Wish => ({ urgency: () => urgency })
export const awaited = constant(Urgency.Awaited)
export const ahead = constant(Urgency.Ahead)

/** Several may want the same: the most urgent wish counts. */
function urgencyOf(wishes: readonly Wish[]): Urgency | undefined {
  const urgencies = wishes.map(wish => wish.urgency()).filter(urgency => urgency !== undefined)
  return urgencies.length ? Math.min(...urgencies) : undefined
}

const distanceOf = (wishes: readonly Wish[]) =>
  Math.min(...wishes.filter(wish => wish.urgency() !== undefined).map(wish => wish.distance?.() ?? 0))

interface Work {
  wishes: readonly Wish[]
  decide: (isToBegin: boolean) => void
}

/** Runs only so much work side by side, and what is wanted sooner first. */
export class Lanes {
  readonly #waiting = new Set<Work>()
  #running = 0

  constructor(private readonly count: number) {}

  /** Gives nothing if nobody wants it any more when its turn comes. `wishes` may grow meanwhile: then `look`. */
  async take<Result>(wishes: readonly Wish[], run: () => Promise<Result>): Promise<Result | undefined> {
    const isToBegin = await new Promise<boolean>(decide => {
      this.#waiting.add({ wishes, decide })
      this.look()
    })
    if (!isToBegin) return undefined
    try {
      return await run()
    } finally {
      this.#running--
      this.look()
    }
  }

  /** Begins what has its turn. To be called whenever a wish may have changed. */
  look() {
    const workAhead: Work[] = []
    for (const work of this.#waiting) {
      const urgency = urgencyOf(work.wishes)
      if (urgency === undefined) this.#drop(work)
      else if (urgency === Urgency.Ahead) workAhead.push(work)
      else if (urgency === Urgency.Awaited || this.#running < this.count) this.#begin(work)
    }
    if (!this.#running) this.#beginNearest(workAhead)
  }

  #beginNearest(works: Work[]) {
    let [nearest, least]: [Work | undefined, number] = [undefined, Infinity]
    for (const work of works) {
      const distance = distanceOf(work.wishes)
      if (distance < least) [nearest, least] = [work, distance]
    }
    if (nearest) this.#begin(nearest)
  }

  #begin(work: Work) {
    this.#waiting.delete(work)
    this.#running++
    work.decide(true)
  }

  #drop(work: Work) {
    this.#waiting.delete(work)
    work.decide(false)
  }
}

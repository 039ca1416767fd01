/** How soon a piece of work is wanted. */
export enum Urgency {
  /** Somebody waits for it: it begins at once, however much is running, and takes no lane from what is seen. */
  Awaited,
  /** The user is looking at its place: it waits only for a free lane. */
  Seen,
  /** It may be wanted next: it runs once nothing else does, and alone unless it is light. */
  Ahead,
}

export interface Wish {
  /** Asked anew whenever the work could begin. Nothing means that it is no longer wanted. */
  urgency(): Urgency | undefined
  /** Of the work ahead, the nearest comes first. What is infinitely far waits until it has come nearer. */
  distance?(): number
  /** So little work that a few pieces side by side hold up nobody. */
  readonly isLight?: boolean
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
  Math.min(...wishes.map(wish => (wish.urgency() === undefined ? Infinity : (wish.distance?.() ?? 0))))

const isLight = ({ wishes }: Work) => wishes.some(wish => wish.isLight)

interface Work {
  wishes: readonly Wish[]
  decide: (isToBegin: boolean) => void
}

/** Runs only so much work side by side, and what is wanted sooner first. */
export class Lanes {
  readonly #waiting = new Set<Work>()
  readonly #running = new Set<Work>()

  /** Light work may take all of them, the other only so many. */
  constructor(
    private readonly count: number,
    private readonly heavyCount: number,
  ) {}

  /** Gives nothing if nobody wants it any more when its turn comes. `wishes` may grow meanwhile: then `look`. */
  async take<Result>(wishes: readonly Wish[], run: () => Promise<Result>): Promise<Result | undefined> {
    const work: Work = { wishes, decide: () => {} }
    const isToBegin = await new Promise<boolean>(decide => {
      work.decide = decide
      this.#waiting.add(work)
      this.look()
    })
    if (!isToBegin) return undefined
    try {
      return await run()
    } finally {
      this.#running.delete(work)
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
      else if (urgency === Urgency.Awaited || this.#hasRoomFor(work)) this.#begin(work)
    }
    this.#beginAhead(workAhead)
  }

  /** The nearest first; none passes one that has to wait. */
  #beginAhead(works: Work[]) {
    if (!works.some(work => this.#hasRoomAheadFor(work))) return
    const inOrder = works
      .map(work => ({ work, distance: distanceOf(work.wishes) }))
      .filter(({ distance }) => distance < Infinity)
      .toSorted((one, other) => one.distance - other.distance)
    for (const { work } of inOrder) {
      if (!this.#hasRoomAheadFor(work)) return
      this.#begin(work)
    }
  }

  #hasRoomFor(work: Work) {
    const beside = [...this.#running].filter(({ wishes }) => urgencyOf(wishes) !== Urgency.Awaited)
    const heavy = beside.filter(running => !isLight(running))
    return beside.length < this.count && (isLight(work) || heavy.length < this.heavyCount)
  }

  #hasRoomAheadFor(work: Work) {
    return (
      !this.#running.size || (isLight(work) && this.#hasRoomFor(work) && [...this.#running].every(isLight))
    )
  }

  #begin(work: Work) {
    this.#waiting.delete(work)
    this.#running.add(work)
    work.decide(true)
  }

  #drop(work: Work) {
    this.#waiting.delete(work)
    work.decide(false)
  }
}

import type { Cancel } from '../eventbus/event_bus'
import { account } from '../model/account'
import { changed } from '../model/json'
import { TurnsByKey } from '../utils/turns'
import { Watchers } from '../utils/watchers'

/** A function makes them of the record as it is when they are applied, such as a list with one entry more. */
type Fields<T> = Partial<T> | ((record: T) => Partial<T>)

interface Change<T> {
  id: string
  fields: Fields<T>
  isCurrent: () => boolean
}

/** What tells whether a change was taken: a reply by its code, a job's result by its error. Nothing is a refusal, too. */
type Answer = { code?: number; error?: string } | undefined

/**
 * What the user changes of the records of one kind. From the moment in which he saves it, it is what the app shows and
 * edits, though a store or a reply that was on its way doesn't know of it yet.
 */
export class OwnChanges<T extends { id: string }> {
  /** In the order in which they were made. */
  readonly #onTheirWay = new Set<Change<T>>()
  /** In the order in which the server took them. */
  readonly #taken: Change<T>[] = []
  readonly #turns = new TurnsByKey()
  readonly #watchers = new Watchers()

  /** Changes of one record are sent one after another, unless `turnOf` tells kinds of them apart. */
  constructor(readonly turnOf = (id: string, _fields: Partial<T>) => id) {}

  /** To be read before the server is asked: its reply may lack whatever is taken from now on. */
  get mark(): number {
    return this.#taken.length
  }

  /** The record with what is still on its way, and with what was taken after the mark. */
  applyTo(record: T, mark: number): T {
    const changes = [...this.#taken.slice(mark), ...this.#onTheirWay].filter(
      ({ id, isCurrent }) => id === record.id && isCurrent(),
    )
    return changes.reduce(
      (result, { fields }) => changed(result, typeof fields === 'function' ? fields(result) : fields),
      record,
    )
  }

  /**
   * Sends a change after those of the same record before it. A failure takes it back; `whatHolds` then asks the server,
   * which may have taken it all the same, if only its answer was lost. Gives the answer, or nothing if the user has
   * signed out meanwhile.
   */
  async save<A extends Answer>(
    id: string,
    fields: Partial<T>,
    send: () => Promise<A>,
    whatHolds?: () => Promise<Partial<T> | undefined>,
  ): Promise<A | undefined> {
    const change = { id, fields, isCurrent: account.watch() }
    this.#onTheirWay.add(change)
    this.#watchers.tell()
    try {
      return await this.#turns.take(`${account.loginUserId} ${this.turnOf(id, fields)}`, async () => {
        if (!change.isCurrent()) return undefined
        const answer = await send()
        const isTaken = answer && !answer.code && !answer.error
        const held = isTaken ? fields : change.isCurrent() && (await whatHolds?.())
        if (held) this.#taken.push({ ...change, fields: held })
        return change.isCurrent() ? answer : undefined
      })
    } finally {
      this.#onTheirWay.delete(change)
      this.#watchers.tell()
    }
  }

  /** Something that has just changed, and is known to the server. */
  note(id: string, fields: Fields<T>) {
    this.#taken.push({ id, fields, isCurrent: account.watch() })
    this.#watchers.tell()
  }

  /** Tells of each change: when it is made, when it has been taken, and when it is taken back. */
  watch(watcher: () => void): Cancel {
    return this.#watchers.add(watcher)
  }
}

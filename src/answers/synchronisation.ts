import { eventBus } from '../eventbus/event_bus'
import { account } from '../model/account'
import { showErrorSnackBar } from '../utils/message'
import { waitBriefly } from '../utils/pause'
import type { PrefEntity } from '../utils/pref_entity'
import { whenOnlineAgain } from './when_online'

/** True until somebody signs in or out. Asked after each reply that was waited for, before anything is kept. */
export type IsCurrent = () => boolean

/** With `nothing` the user has none yet: there is nothing to keep, and the next start asks again. */
type Fetched = boolean | 'nothing'

export interface Steps {
  /** Set while the phone holds everything; sign-out resets it. */
  flag: PrefEntity<boolean>
  /** The settings that it brings. One that an update has added isn't stored yet, so that all are fetched again. */
  entries?: Pick<PrefEntity<boolean>, 'isStored'>[]
  /** Asks the server and keeps what it says. Gives whether that was everything. */
  fetch: (isCurrent: IsCurrent) => Promise<Fetched>
  /** Brings the kept copy into memory, where there is one. */
  load?: () => void | Promise<void>
  /** Fired once everything has been fetched, and loaded. */
  event?: new () => object
  /** Fired when a run ends without everything, so that nobody waits for ever. */
  failedEvent?: new () => object
  /** What else to do when the connection has returned after a failed run, and it has been run again. */
  afterRepeat?: () => Promise<void>
  /**
   * What the user is told when `fetch` or `load` fails, but not of a repeat, for which nobody has asked. Without it, the
   * caller gets the failure.
   */
  errorText?: string
}

/** Something that is fetched from the server in full once after each sign-in, and read from the phone from then on. */
export class Synchronisation {
  #running: IsCurrent | undefined
  #run = Promise.resolve()
  #changes = 0
  readonly #repeatWhenOnline = whenOnlineAgain(async () => {
    await this.run({ isRepeat: true })
    await this.steps.afterRepeat?.()
  })

  constructor(private readonly steps: Steps) {}

  /** A run that began under another account doesn't count, however long its reply takes. */
  get isRunning(): boolean {
    return this.#running?.() ?? false
  }

  /** Whoever asks while a run is going on waits for that. */
  run({ isRepeat = false } = {}): Promise<void> {
    if (!this.isRunning) this.#run = this.#start(isRepeat)
    return this.#run
  }

  async #start(isRepeat: boolean) {
    const isCurrent = account.watch()
    this.#running = isCurrent
    let fetched: Fetched = false
    try {
      fetched = await this.#fetchAndLoad(isCurrent, isRepeat)
    } finally {
      if (this.#running === isCurrent) this.#running = undefined
      if (isCurrent() && account.loginUser && !fetched && !this.steps.flag.getValue()) this.#failed()
    }
    if (fetched === true && this.steps.event) eventBus.fire(new this.steps.event())
  }

  /**
   * Asks the server once more, since nobody knows whether it has taken a change; if need be, when the connection returns.
   * The user waits for the first answer only if it comes soon.
   */
  async runAnew(): Promise<void> {
    this.noteChange()
    this.steps.flag.setVal(false)
    await waitBriefly(this.run({ isRepeat: true }))
  }

  /** The user is changing something of it: a reply that is on its way may not know of that yet. */
  noteChange() {
    this.#changes++
  }

  /** Asks until nothing has been changed here meanwhile. */
  async #fetch(isCurrent: IsCurrent): Promise<Fetched> {
    const changes = this.#changes
    const isLatest = () => isCurrent() && changes === this.#changes
    const fetched = await this.steps.fetch(isLatest)
    return fetched || isLatest() || !isCurrent() ? fetched : this.#fetch(isCurrent)
  }

  #failed() {
    this.#repeatWhenOnline()
    if (this.steps.failedEvent) eventBus.fire(new this.steps.failedEvent())
  }

  /** Gives whether something new has come. */
  async #fetchAndLoad(isCurrent: IsCurrent, isRepeat: boolean): Promise<Fetched> {
    const { flag, entries = [], load, errorText } = this.steps
    const isKnown = flag.getValue() && entries.every(({ isStored }) => isStored)
    try {
      if (!isKnown) {
        const fetched = await this.#fetch(isCurrent)
        if (!isCurrent()) return false
        if (fetched !== true) return fetched
        flag.setVal(true)
      }
      await load?.()
      return !isKnown && isCurrent()
    } catch (error) {
      if (!isCurrent()) return false
      if (!errorText) throw error
      if (!isRepeat) showErrorSnackBar(errorText)
      return false
    }
  }
}

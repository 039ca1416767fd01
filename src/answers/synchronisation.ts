import { eventBus } from '../eventbus/event_bus'
import { account } from '../model/account'
import { showErrorSnackBar } from '../utils/message'
import { waitBriefly } from '../utils/pause'
import type { PrefEntity } from '../utils/pref_entity'
import { whenOnlineAgain } from './when_online'

/** True until somebody signs in or out. Asked after each reply that was waited for, before anything is kept. */
export type IsCurrent = () => boolean

export interface Steps {
  /** Set while the phone holds everything; sign-out resets it. */
  flag: PrefEntity<boolean>
  /** The settings that it brings. One that an update has added isn't stored yet, so that all are fetched again. */
  entries?: Pick<PrefEntity<boolean>, 'isStored'>[]
  /**
   * Asks the server and keeps what it says. Gives whether that was everything, or `undefined` if the user has nothing of it
   * yet: then only the next start asks again.
   */
  fetch: (isCurrent: IsCurrent) => Promise<boolean | undefined>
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
    let isFetched: boolean | undefined = false
    try {
      isFetched = await this.#fetchAndLoad(isCurrent, isRepeat)
    } finally {
      if (this.#running === isCurrent) this.#running = undefined
      const isMissing = isFetched === false && !this.steps.flag.getValue()
      if (isCurrent() && account.loginUser && isMissing) this.#failed()
    }
    if (isFetched && this.steps.event) eventBus.fire(new this.steps.event())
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
  async #fetch(isCurrent: IsCurrent): Promise<boolean | undefined> {
    const changes = this.#changes
    const isLatest = () => isCurrent() && changes === this.#changes
    const isFetched = await this.steps.fetch(isLatest)
    return isFetched || isLatest() || !isCurrent() ? isFetched : this.#fetch(isCurrent)
  }

  #failed() {
    this.#repeatWhenOnline()
    if (this.steps.failedEvent) eventBus.fire(new this.steps.failedEvent())
  }

  /** Gives whether something new has come. */
  async #fetchAndLoad(isCurrent: IsCurrent, isRepeat: boolean): Promise<boolean | undefined> {
    const { flag, entries = [], load, errorText } = this.steps
    const isKnown = flag.getValue() && entries.every(({ isStored }) => isStored)
    try {
      if (!isKnown) {
        const isFetched = await this.#fetch(isCurrent)
        if (!isFetched || !isCurrent()) return isCurrent() && isFetched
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

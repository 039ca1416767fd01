import { lookUpsAnswered } from '../../answers/look_up'
import type { Cancel } from '../../eventbus/event_bus'
import { account } from '../../model/account'
import { clockError, nowInSeconds } from '../../model/time'
import { appNavigator } from '../../navigation/navigator'
import { Watchers } from '../../utils/watchers'

/** A text that has left its composer; at which time, in seconds. */
export interface Confirmed {
  text: string
  time: number
}

/** A text that is being written, with its emoji as tokens, and the place where writing goes on. */
export class Draft {
  text = ''
  /** In code units. It outlasts the field's selection, which goes with the focus. */
  caret = 0
  readonly #underWay = new Set<Confirmed>()
  #takenBack: Confirmed | undefined
  readonly #watchers = new Watchers()

  /** Takes a change by the user. True when it has put an "@" before the caret. */
  edit(text: string, caret: number): boolean {
    const hasGrown = text.length > this.text.length
    this.text = text
    this.caret = caret
    return hasGrown && text[caret - 1] === '@'
  }

  set(text: string) {
    this.text = text
    this.caret = text.length
  }

  /** Puts a piece in, and the caret behind it. */
  insert(piece: string, at = this.caret) {
    this.text = this.text.slice(0, at) + piece + this.text.slice(at)
    this.caret = Math.min(at + piece.length, this.text.length)
  }

  clear() {
    this.set('')
  }

  /** A text that was confirmed is there again, unless another has been begun since. */
  takeBack(text: string, confirmed: Confirmed = { text, time: 0 }) {
    if (this.text) return
    this.set(text)
    this.#takenBack = confirmed
  }

  /**
   * Sends what the user has confirmed, which says `text`. What nobody takes, for whatever reason, goes back to where it
   * was written, unless `arrived` tells better.
   */
  async sendOrKeep(
    text: string,
    send: () => Promise<boolean>,
    takeBack = (confirmed: Confirmed) => this.takeBack(text, confirmed),
  ) {
    const isSameAccount = account.watch()
    const earlier = this.#takenBack
    // Recordings in which no words were recognised can't be told apart.
    const isRepeat = text !== '' && earlier?.text === text
    // A recording may say once more what stands here. It goes past anything else.
    if (isRepeat && this.text === text) this.#remove()
    if (isRepeat || !this.text) this.#takenBack = undefined
    // Of several tries at the same, the first may have arrived.
    const confirmed = { text, time: isRepeat ? earlier.time : nowInSeconds() }
    this.#underWay.add(confirmed)
    let isTaken = false
    try {
      if (isRepeat) await appNavigator.showBusy(lookUpsAnswered())
      isTaken = !this.#underWay.has(confirmed) || (isSameAccount() && (await send()))
    } finally {
      const isUnsettled = this.#underWay.delete(confirmed)
      if (!isTaken && isUnsettled) takeBack(confirmed)
    }
  }

  /**
   * The server has it after all, whatever became of the reply: here is its copy, written at `time`. What was taken back,
   * and stands here as it was, would only be sent twice.
   */
  arrived(text: string, time: number) {
    // A picture, or a recording without recognisable words.
    if (!text) return
    const isIt = (confirmed: Confirmed | undefined) =>
      confirmed?.text.trim() === text.trim() && time > confirmed.time - clockError
    const returned = this.#takenBack
    if (isIt(returned)) {
      // From now on the same words are said anew.
      this.#takenBack = undefined
      if (this.text === returned?.text) this.#remove()
    } else {
      const settled = [...this.#underWay].find(isIt)
      if (settled) this.#underWay.delete(settled)
    }
  }

  #remove() {
    this.clear()
    this.#watchers.tell()
  }

  /** Calls back when the text has gone while the user may be looking at it. */
  watch(changed: () => void): Cancel {
    return this.#watchers.add(changed)
  }
}

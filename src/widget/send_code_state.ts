import { stopwatch } from '../model/time'
import type { BaseResponse } from '../net/response/base_response'
import { showErrorSnackBar } from '../utils/message'

export enum SendCodeState {
  Clickable,
  Loading,
  CountDown,
}

/** In seconds, until another code may be requested. */
const pause = 60

/** What a verification-code button shows. Its owner says what a tap requests. */
export class SendCodeButtonState {
  state = SendCodeState.Clickable
  seconds = 0
  /** Set by the button while it is on screen. */
  changed = () => {}
  #timer: ReturnType<typeof setInterval> | undefined

  /** Requests a code and counts down once it is on its way. Does nothing while either goes on. */
  async request(send: () => Promise<BaseResponse>) {
    if (this.state !== SendCodeState.Clickable) return
    this.#redraw(SendCodeState.Loading)
    this.#finish(await send())
  }

  /** The code has served, or its screen has gone. */
  reset() {
    clearInterval(this.#timer)
    this.#redraw(SendCodeState.Clickable)
  }

  #finish({ code, msg }: BaseResponse) {
    // The user is in already, or has left: nobody needs the code any more.
    if (this.state !== SendCodeState.Loading) return
    if (code === 0) return this.#startTimer()
    this.#redraw(SendCodeState.Clickable)
    showErrorSnackBar(msg)
  }

  #startTimer() {
    const passed = stopwatch()
    // By the clock: the ticks of a sleeping phone don't come.
    this.#timer = setInterval(() => {
      const elapsed = Math.trunc(passed() / 1000)
      if (elapsed > pause) this.reset()
      else this.#redraw(SendCodeState.CountDown, pause - elapsed)
    }, 1000)
  }

  #redraw(state: SendCodeState, seconds = 0) {
    this.state = state
    this.seconds = seconds
    this.changed()
  }
}

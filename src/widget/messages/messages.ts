import type { Session } from '../../model/session'
import { isInFront, listenToLifecycle } from '../../utils/lifecycle'
import { installMessenger, type Messenger, type SnackBarOptions } from '../../utils/message'

/** A snack bar that says the same as the last one within this time isn't shown. */
const repeatMilliseconds = 3000
const snackBarSeconds = 3
const bannerSeconds = 3
const doneColor = 0xffc4f516

type Content =
  | { kind: 'snackBar'; text: string; icon: Required<SnackBarOptions> }
  | { kind: 'toast'; text: string }
  | { kind: 'banner'; session: Session }

export type Message = Content & { id: number; seconds: number }

/** Keeps the one message that is on screen. The time of what is said while nobody looks begins when the user is back. */
export class Messages implements Messenger {
  current: Message | undefined
  changed = () => {}
  #shown = 0
  #lastText: string | undefined
  #lastTime = 0
  #end: ReturnType<typeof setTimeout> | undefined

  constructor() {
    listenToLifecycle(lifecycle => lifecycle === 'resumed' && this.#begin())
  }

  showSnackBar(text: string, { iconColor = doneColor, iconData = 'done' }: SnackBarOptions = {}) {
    // Not the device's clock: set back, it would silence the same text until it has caught up.
    const now = performance.now()
    if (text === this.#lastText && now - this.#lastTime < repeatMilliseconds) return
    this.#lastText = text
    this.#lastTime = now
    this.#show({ kind: 'snackBar', text, icon: { iconColor, iconData } }, snackBarSeconds)
  }

  showToast(text: string, seconds: number) {
    this.#show({ kind: 'toast', text }, seconds)
  }

  showInnerChatNotification(session: Session) {
    this.#show({ kind: 'banner', session }, bannerSeconds)
  }

  hideBanner() {
    if (this.current?.kind === 'banner') this.#hide()
  }

  #show(content: Content, seconds: number) {
    this.current = { ...content, id: 0, seconds }
    this.#begin()
  }

  /** With another id it is drawn anew, and so comes in. */
  #begin() {
    if (!this.current) return
    clearTimeout(this.#end)
    this.current = { ...this.current, id: ++this.#shown }
    if (isInFront()) this.#end = setTimeout(() => this.#hide(), this.current.seconds * 1000)
    this.changed()
  }

  #hide() {
    clearTimeout(this.#end)
    this.current = undefined
    this.changed()
  }
}

export const messages = new Messages()
installMessenger(messages)

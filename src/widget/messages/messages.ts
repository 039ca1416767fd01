import type { Session } from '../../model/session'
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

/** Keeps the one message that is on screen. */
export class Messages implements Messenger {
  current: Message | undefined
  changed = () => {}
  #shown = 0
  #lastText: string | undefined
  #lastTime = 0
  #end: ReturnType<typeof setTimeout> | undefined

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
    clearTimeout(this.#end)
    this.current = { ...content, id: ++this.#shown, seconds }
    this.#end = setTimeout(() => this.#hide(), seconds * 1000)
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

import type { Session } from '../model/session'

/** Colours are written 0xAARRGGBB. */
const errorColor = 0xfff82045

export type SnackBarIcon = 'done' | 'error' | 'errorPlain' | 'close'
export interface SnackBarOptions {
  iconColor?: number
  iconData?: SnackBarIcon
}

/** Shows what any code wants to say, above every screen. */
export interface Messenger {
  showSnackBar(text: string, options?: SnackBarOptions): void
  showToast(text: string, seconds: number): void
  showInnerChatNotification?(session: Session): void
}

let messenger: Messenger | undefined

export function installMessenger(installed: Messenger) {
  messenger = installed
}

export function showSnackBar(text: string, options?: SnackBarOptions) {
  messenger?.showSnackBar(text, options)
}

export function showErrorSnackBar(text: string) {
  showSnackBar(text, { iconColor: errorColor, iconData: 'error' })
}

export function showToast(text: string, { seconds = 3 } = {}) {
  messenger?.showToast(text, seconds)
}

/** Tells of a new message while the app is in front, on another screen than the conversation's. */
export function showInnerChatNotification(session: Session) {
  messenger?.showInnerChatNotification?.(session)
}

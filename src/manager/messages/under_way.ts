import type { IsCurrent } from '../../answers/synchronisation'
import type { Chat } from '../../model/chat'

interface Sending {
  chat: Chat
  end: Promise<unknown>
  /** False after a sign-out: what then becomes of it, only the server can tell. */
  isCurrent: IsCurrent
}

/** The messages that this start of the app is sending. */
export const underWay = new Set<Sending>()

/** False for a message that an earlier start of the app, or a sign-out, has left as being sent. */
export const isBeingSent = (chatId: string) =>
  [...underWay].some(({ chat, isCurrent }) => chat.id === chatId && isCurrent())

/** Anything of the signed-in user's, which a reload of the page would cut off. */
export const isSending = () => [...underWay].some(({ isCurrent }) => isCurrent())

import type { Chat } from '../../model/chat'

let show: (chat: Chat) => unknown = () => {}

/** Sets what tells the user of a new message. */
export function installChatNotification(showChat: typeof show) {
  show = showChat
}

export const tellOfChat = (chat: Chat) => void show(chat)

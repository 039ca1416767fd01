import { ChatCache } from '../cache/chat_cache'
import type { ChatRow } from '../cache/chat_rows'
import { SessionCache } from '../cache/session_cache'
import { eventBus } from '../eventbus/event_bus'
import { ChatEvent } from '../eventbus/events'
import { account } from '../model/account'
import { Chat } from '../model/chat'
import { ChatData, ChatDataState } from '../model/chat_data'
import { ChatType } from '../model/enum/chat_type'
import type { Session } from '../model/session'
import { SimpleUser } from '../model/user'
import type { Reply } from '../net/http_api/endpoint'
import { Network } from '../net/network'
import type { ChatResponse } from '../net/response/chat_responses'
import { showErrorSnackBar } from '../utils/message'

let lastId = 0

/**
 * A message that the signed-in user is about to send, as it is shown meanwhile. It goes by a temporary id, the time
 * in milliseconds, until the server's copy takes its place.
 */
export function newMessage(session: Session, chatType: ChatType, parts: Partial<Chat>): ChatRow {
  lastId = Math.max(Date.now(), lastId + 1)
  const { sessionId, sessionType, chatUser, chatGroup } = session
  const [sender] = SimpleUser.usersToSimpleUsers([account.loginUser!])
  const chat = Chat.of({
    id: String(lastId),
    sessionId,
    sessionType,
    chatUser,
    chatGroup,
    sender,
    chatType,
    createdAt: Math.floor(lastId / 1000),
    ...parts,
  })
  return ChatData.message(chat, ChatDataState.Sending)
}

/** Brings a message to the server. Without a reply nothing was asked of it, and nobody is told why. */
export type Delivery = (chat: Chat) => Promise<Reply<ChatResponse> | undefined>

interface Sending {
  chat: Chat
  end: Promise<unknown>
  /** False after a sign-out: what then becomes of it, only the server can tell. */
  isCurrent: () => boolean
}
const underWay = new Set<Sending>()

/**
 * Stores a message and sends it. It ends as the server's copy or as failed, which a `ChatEvent` tells all lists;
 * after a sign-out it just stays as it is. `onStored` is the moment to show it.
 */
export async function sendMessage(row: ChatRow, deliver: Delivery, onStored = () => {}): Promise<void> {
  const isSameAccount = account.watch()
  const { chat } = row
  await ChatCache.insertChat(chat.sessionId, chat)
  if (!isSameAccount()) return
  await SessionCache.insertOrUpdateSession(chat.sessionId, chat.sessionType)
  if (!isSameAccount()) return
  onStored()
  const sending = { chat, end: deliverStored(row, deliver), isCurrent: isSameAccount }
  underWay.add(sending)
  await sending.end.finally(() => underWay.delete(sending))
}

async function deliverStored(row: ChatRow, deliver: Delivery) {
  const isSameAccount = account.watch()
  const { chat } = row
  let isSent = false
  try {
    const reply = Network.isNetworkAvailable() ? await deliver(chat) : undefined
    if (!reply || !isSameAccount()) return
    if (reply.code !== 0) return showErrorSnackBar(reply.msg)
    await replaceByCopy(chat, reply.chat)
    isSent = true
  } finally {
    if (!isSent && isSameAccount()) {
      row.state = ChatDataState.Failed
      await ChatCache.updateChat(chat.sessionId, ChatDataState.Failed, chat, chat.id)
      eventBus.fire(new ChatEvent(chat.id, row))
    }
  }
}

async function replaceByCopy({ id, sessionId }: Chat, copy: Chat) {
  const isSameAccount = account.watch()
  await ChatCache.updateChat(sessionId, ChatDataState.Sent, copy, id)
  const sent = isSameAccount() && (await ChatCache.queryChatDataByChatId(sessionId, copy.id))
  if (sent && isSameAccount()) eventBus.fire(new ChatEvent(id, sent))
}

/** How long after its writing a message can reach the server; in seconds. A long video takes its time. */
const longestDelivery = 3600

/** Whether the server could have made this copy of a message that was written here. */
function isCopyOf(copy: Chat, chat: Chat): boolean {
  const content = ({ content, audio, image, video }: Chat) =>
    [content, audio?.duration, image?.width, image?.height, video?.duration].join()
  return (
    copy.sessionId === chat.sessionId &&
    copy.chatType === chat.chatType &&
    content(copy) === content(chat) &&
    Math.abs(copy.createdAt - chat.createdAt) < longestDelivery
  )
}

let lastConfirmation: Promise<unknown> = Promise.resolve()

/**
 * The server tells of a message that the user has sent. Usually the reply has told the same. If it was lost, with
 * the connection or with this page, the message would look as if it had failed, and be sent once more.
 */
export async function confirmMessage(copy: Chat): Promise<void> {
  const isSameAccount = account.watch()
  const isOpen = ({ chat, isCurrent }: Sending) => isCurrent() && isCopyOf(copy, chat)
  await Promise.allSettled([...underWay].filter(isOpen).map(({ end }) => end))
  const confirmation = lastConfirmation.then(async () => {
    if (!isSameAccount() || (await ChatCache.isChatExist(copy.id)) || !isSameAccount()) return
    const unsent = await ChatCache.getUnsentChats(copy.sessionId)
    const open = new Set([...underWay].filter(isOpen).map(({ chat }) => chat.id))
    const lost = unsent.find(({ chat }) => !open.has(chat.id) && isCopyOf(copy, chat))
    if (lost && isSameAccount()) await replaceByCopy(lost.chat, copy)
  })
  lastConfirmation = confirmation.catch(() => {})
  await confirmation
}

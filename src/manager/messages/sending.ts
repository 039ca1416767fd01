import { ChatCache } from '../../cache/conversations/chat_cache'
import type { ChatRow } from '../../cache/conversations/chat_rows'
import { SessionCache } from '../../cache/conversations/session_cache'
import { eventBus } from '../../eventbus/event_bus'
import { ChatEvent, MessageFoundEvent } from '../../eventbus/events'
import { account } from '../../model/account'
import { Chat } from '../../model/chat'
import { ChatData, ChatDataState } from '../../model/chat_data'
import { ChatType } from '../../model/enum/chat_type'
import type { Session } from '../../model/session'
import { nowInSeconds } from '../../model/time'
import { SimpleUser } from '../../model/user'
import type { Reply } from '../../net/http_api/endpoint'
import { Network } from '../../net/network'
import type { ChatResponse } from '../../net/response/chat_responses'
import { DirectoryInfo } from '../../utils/directory_info'
import { longestLag } from '../../utils/deadline'
import { afterFreeze } from '../../utils/freeze'
import { showErrorSnackBar } from '../../utils/message'
import { pause } from '../../utils/pause'
import { Turns } from '../../utils/turns'
import { deleteIfExists } from '../../utils/files'
import { type Step, whileSignedIn } from '../../utils/while_signed_in'
import { underWay } from './under_way'

let lastId = 0

/**
 * A message that the signed-in user is about to send, as it is shown meanwhile. It goes by a temporary id, the time
 * in milliseconds or the next free one, until the server's copy takes its place.
 */
export function newMessage(session: Session, chatType: ChatType, parts: Partial<Chat>): ChatRow {
  lastId = Math.max(Date.now(), lastId + 1)
  const { sessionId, sessionType, chatUser, chatGroup } = session
  const sender = SimpleUser.fromUser(account.loginUser!)
  const chat = Chat.of({
    id: String(lastId),
    sessionId,
    sessionType,
    chatUser,
    chatGroup,
    sender,
    chatType,
    createdAt: nowInSeconds(),
    ...parts,
  })
  return ChatData.message(chat, ChatDataState.Sending)
}

/** Brings a message to the server. Without a reply nothing was asked of it, and nobody is told why. */
export type Delivery = (chat: Chat) => Promise<Reply<ChatResponse> | undefined>

/**
 * Stores a message and sends it. It ends as the server's copy or as failed; after a sign-out it just stays as it is.
 * `onStored` is the moment to show it. A `ChatEvent` tells all other lists of its beginning and its end.
 */
export async function sendMessage(row: ChatRow, deliver: Delivery, onStored = () => {}): Promise<void> {
  const isCurrent = account.watch()
  const end = whileSignedIn(step => storeAndDeliver(row, deliver, onStored, step), isCurrent)
  const sending = { chat: row.chat, end, isCurrent }
  underWay.add(sending)
  await end.finally(() => underWay.delete(sending))
}

async function storeAndDeliver(row: ChatRow, deliver: Delivery, onStored: () => void, step: Step) {
  const { chat } = row
  await afterFreeze(async () => {
    row.rowId = await step(() => ChatCache.insertChat(chat.sessionId, chat))
    await step(() => SessionCache.insertOrUpdateSession(chat.sessionId, chat.sessionType))
  })
  onStored()
  eventBus.fire(new ChatEvent(chat.id, row))
  let reply: Awaited<ReturnType<Delivery>>
  try {
    reply = Network.isNetworkAvailable() ? await deliver(chat) : undefined
  } finally {
    await afterFreeze(() => settle(row, reply, step))
  }
}

/** Stores how the sending has ended. */
async function settle(row: ChatRow, reply: Awaited<ReturnType<Delivery>>, step: Step) {
  const { chat } = row
  if (reply?.code === 0) return replaceByCopy(chat, reply.chat, step)
  // The server may have told of it by push, long before the wait for its reply was given up.
  if (!(await step(() => ChatCache.isChatExist(chat.id)))) return
  row.state = ChatDataState.Failed
  await step(() => ChatCache.updateChat(chat.sessionId, ChatDataState.Failed, chat, chat.id))
  if (reply) showErrorSnackBar(reply.msg)
  eventBus.fire(new ChatEvent(chat.id, row))
}

async function replaceByCopy({ id, sessionId, sessionType }: Chat, copy: Chat, step: Step) {
  await step(() => ChatCache.updateChat(sessionId, ChatDataState.Sent, copy, id))
  // It went to the server all the same, but not back to where the user took it away.
  if (!(await step(() => ChatCache.isChatExist(copy.id)))) return
  // The server's time is the one that counts, also for the conversation's place in the list.
  await step(() => SessionCache.insertOrUpdateSession(sessionId, sessionType))
  const sent = await step(() => ChatCache.queryChatDataByChatId(sessionId, copy.id))
  if (sent) eventBus.fire(new ChatEvent(id, sent))
}

/** That of a photo or a video which was written here: the server's copy has one of its own. */
export async function dropSmallPicture({ image, video }: Chat) {
  const key = image?.thumbnailPath ?? video?.coverThumbnailPath
  if (key) await deleteIfExists(DirectoryInfo.objectCacheFilePath(key))
}

/** How long after its writing a message can reach the server; in seconds. It may wait while the phone sleeps. */
const longestDelivery = 24 * 3600
/** In seconds: a phone that was started offline doesn't know yet how wrong its clock is. */
const largestClockError = 3600

/** What the server's copy of a message may say in its own way. All else is what the user has written. */
const saidByServer: readonly string[] = [
  ...(['id', 'sender', 'chatUser', 'chatGroup', 'media', 'atUsers', 'likeCount'] satisfies (keyof Chat)[]),
  ...(['expiration', 'createdAt', 'updatedAt', 'deletedAt'] satisfies (keyof Chat)[]),
]

/** By what a file is known, wherever it lies: a phone's photos are all as wide and high as each other. */
const writtenOf = (chat: Chat) =>
  JSON.stringify({
    ...Object.fromEntries(Object.entries(chat).filter(([part]) => !saidByServer.includes(part))),
    audio: chat.audio && [chat.audio.duration, chat.audio.asrContent],
    image: chat.image && [chat.image.width, chat.image.height, chat.image.size],
    video: chat.video && [chat.video.duration, chat.video.size],
  })

/** Whether the server could have made this copy of a message that was written here. */
function isCopyOf(copy: Chat, chat: Chat): boolean {
  const delay = copy.createdAt - chat.createdAt
  return writtenOf(copy) === writtenOf(chat) && delay > -largestClockError && delay < longestDelivery
}

const confirmations = new Turns()

/**
 * The server tells of a message that the user has sent. Usually the reply has told the same. If it was lost, with
 * the connection or with this page, the message would look as if it had failed, and be sent once more.
 */
export async function confirmMessage(copy: Chat): Promise<void> {
  const isCurrent = account.watch()
  const open = () => [...underWay].filter(sending => sending.isCurrent() && isCopyOf(copy, sending.chat))
  const candidates = open()
  if (candidates.length) {
    const replies = Promise.allSettled(candidates.map(({ end }) => end))
    await Promise.race([replies, pause(longestLag)])
  }
  const confirm = async (step: Step) => {
    const isKnown =
      (await step(() => ChatCache.isChatExist(copy.id))) || (await step(() => ChatCache.wasDeleted(copy.id)))
    if (isKnown) return
    const unsent = await step(() => ChatCache.getUnsentChats(copy.sessionId))
    // What has been written since is another message, even if it says the same.
    const later = open().filter(sending => !candidates.includes(sending))
    const isLater = ({ id }: Chat) => later.some(({ chat }) => chat.id === id)
    const equal = unsent.filter(({ chat }) => !isLater(chat) && isCopyOf(copy, chat))
    // Those under way leave in the order of their writing. The newest comes first here.
    const isUnderWay = ({ id }: Chat) => candidates.some(({ chat }) => chat.id === id)
    const lost = equal.findLast(({ chat }) => isUnderWay(chat)) ?? equal[0]
    if (!lost) return
    await replaceByCopy(lost.chat, copy, step)
    eventBus.fire(new MessageFoundEvent(copy))
    await dropSmallPicture(lost.chat)
  }
  await confirmations.take(() => whileSignedIn(confirm, isCurrent))
}

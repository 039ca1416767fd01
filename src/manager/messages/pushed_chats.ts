import { ChatCache } from '../../cache/conversations/chat_cache'
import { MediaCache } from '../../cache/posts/media_cache'
import { SessionCache } from '../../cache/conversations/session_cache'
import { SessionTopicCache } from '../../cache/conversations/session_topic_cache'
import { eventBus } from '../../eventbus/event_bus'
import { NewPushChatEvent, NewWithdrawChatEvent, SessionTopicEvent } from '../../eventbus/events'
import { account } from '../../model/account'
import type { Chat } from '../../model/chat'
import { chatTraitsOf, ChatType, toChatType } from '../../model/enum/chat_type'
import { SessionChat } from '../../model/push_message'
import { Topic } from '../../model/topic'
import { DirectoryInfo } from '../../utils/directory_info'
import { tellOfChat } from './chat_notification'
import { storeGathered } from './gathered_messages'
import { confirmMessage } from './sending'
import { readableIn } from './unreadable_pushes'

/** Waits for a step of a push, and fails when somebody has signed in or out meanwhile. */
export type PushStep = <T>(work: Promise<T>) => Promise<T>

/** Stores a pushed batch of messages, its recalls included. The same batch may come again. */
export async function onPushChat(data: unknown, step: PushStep) {
  // Without a user no message counts as valid; skipped and acknowledged, it would be lost.
  if (!account.loginUser) throw new Error('Nobody is signed in to receive messages')
  const chats = readableIn(data, SessionChat, 'chats')
  const messages: Chat[] = []
  for (const chat of chats) {
    if (toChatType(chat.chatType) !== ChatType.Withdraw) {
      messages.push(chat)
      continue
    }
    await store(messages.splice(0), step)
    await withdraw(chat, step)
  }
  await store(messages, step)
  eventBus.fireOnce(new NewPushChatEvent())
  for (const chat of chats) if (isStoredWhenSent(chat)) await step(confirmMessage(chat))
}

async function withdraw(notice: Chat, step: PushStep) {
  const chatId = notice.content
  if (!(await step(ChatCache.isChatExist(chatId)))) {
    notice.id = chatId
    notice.content = ''
    if (notice.isValidChatMessage) await step(SessionCache.inertPushChat(notice))
  }
  // After the notice, too: another push may have stored the message meanwhile.
  await step(ChatCache.withdrawChats([chatId]))
  await step(MediaCache.withdrawChats([chatId]))
  await step(DirectoryInfo.deleteChatObjects(notice.sender?.id ?? '', chatId))
  eventBus.fire(new NewWithdrawChatEvent([chatId]))
}

/** Whether whoever sent the message on this phone has stored it. */
function isStoredWhenSent(chat: Chat): boolean {
  const { isMessage, holds } = chatTraitsOf(chat)
  return chat.isSender && chat.isValidChatMessage && isMessage === true && holds !== undefined
}

const topicTurns = [ChatType.StartSessionTopic, ChatType.StopSessionTopic]
const topicChanges = [...topicTurns, ChatType.SetSessionTopicPublic, ChatType.SetSessionTopicNotPublic]

async function store(chats: Chat[], step: PushStep) {
  const news = chats.filter(chat => chat.isValidChatMessage && !isStoredWhenSent(chat))
  if (!news.length) return
  const earlierTypes = await step(storeGathered(news))
  for (const chat of news) {
    const earlierType = earlierTypes.get(chat.id)
    if (earlierType === ChatType.Withdraw) continue
    // The same message may also be in a push that was stored together with this one.
    const chatType = toChatType(chat.chatType)
    earlierTypes.set(chat.id, chatType)
    const topic = topicChanges.includes(chatType) ? readTopic(chat) : undefined
    // An old topic that is opened to everybody doesn't take the place of the one that runs.
    if (topic && topicTurns.includes(chatType)) await step(SessionTopicCache.insertSessionTopic(topic))
    if (topic) eventBus.fire(new SessionTopicEvent(topic))
    const mayDisturb = !chat.isSender && !account.doNotDisturbIds.includes(chat.getSessionId())
    if (earlierType === undefined && mayDisturb) tellOfChat(chat)
  }
}

/** A notice that can't be read is still a message; failing here would hold up its whole batch for ever. */
function readTopic({ content }: Chat): Topic | undefined {
  try {
    return Topic.fromJson(JSON.parse(content))
  } catch {
    return undefined
  }
}

import { ChatCache } from '../cache/conversations/chat_cache'
import { SessionCache } from '../cache/conversations/session_cache'
import { Chat } from '../model/chat'
import type { ChatData } from '../model/chat_data'
import { ChatTipsType } from '../model/chat_data'
import { ChatType } from '../model/enum/chat_type'
import { SessionType } from '../model/enum/enums'
import type { JsonMap } from '../model/json'
import { Session } from '../model/session'
import { SimpleUser } from '../model/user'

/** For tests: the conversation of "me" with "li". */
export const withLi = () => Session.fromFriend(SimpleUser.of({ id: 'li', name: '李四', userType: 1 }))

export const fromLi = (id: string, fields: JsonMap = {}) =>
  Chat.fromJson({
    id,
    sessionId: 'me',
    sessionType: SessionType.User,
    sender: { id: 'li' },
    chatUser: { id: 'me' },
    chatType: ChatType.Text,
    content: id,
    createdAt: 1000,
    ...fields,
  })

export const toLi = (id: string, fields: JsonMap = {}) =>
  fromLi(id, { sessionId: 'li', sender: { id: 'me' }, chatUser: { id: 'li' }, ...fields })

/** Stores messages from li that are called by their numbers, `from` first. All but the last `unread` are read. */
export async function storeNumbered(
  count: number,
  { from = 0, unread = 0, fields = (_number: number): JsonMap => ({}) } = {},
) {
  const chats = Array.from({ length: count }, (_, index) =>
    fromLi(String(from + index), fields(from + index)),
  )
  await SessionCache.inertPushChats(chats)
  await ChatCache.readChatsInChatIds(
    'li',
    chats.slice(0, count - unread).map(({ id }) => id),
  )
}

/** All that is stored of a conversation, the oldest first. */
export const storedChats = async (sessionId: string) =>
  (await ChatCache.getChatsBefore(sessionId, undefined, Number.MAX_SAFE_INTEGER)).reverse()

/** Messages by their ids, a time as "·", and other lines by their texts. */
export const outline = (rows: readonly ChatData[]): string[] =>
  rows.map(
    ({ chat, tipsData }) => chat?.id ?? (tipsData.type === ChatTipsType.Time ? '·' : tipsData.content!),
  )

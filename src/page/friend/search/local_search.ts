import { ChatCache } from '../../../cache/chat_cache'
import { ChatGroupCache } from '../../../cache/chat_group_cache'
import { UserCache } from '../../../cache/user_cache'
import type { ChatGroup } from '../../../model/chat_group'
import { SearchType } from '../../../model/enum/app_state'
import type { Session } from '../../../model/session'
import type { User } from '../../../model/user'

interface ChatGroupData {
  chatGroup: ChatGroup
  /** Names the member who was found; empty when it was the group's name or remark. */
  message: string
}

interface ChatHistoryData {
  session: Session
  caption: string
  /** What its messages contain. */
  key: string
}

export type Found = User | ChatGroupData | ChatHistoryData

/** Without a limit, all of them. */
type Query = (key: string, limit?: { maxCount: number }) => Promise<Found[]>

const queryChatGroups: Query = async (key, limit) => {
  const byMember = await ChatGroupCache.queryChatGroupMembersByKey(key, limit)
  const taken = new Set(byMember.map(({ chatGroup }) => chatGroup.id))
  const byName = (await ChatGroupCache.queryChatGroupByKey(key, limit)).filter(({ id }) => !taken.has(id))
  return [...byMember, ...byName.map(chatGroup => ({ chatGroup, message: '' }))]
}

const queryChatHistories: Query = async (key, limit) => {
  const counts = await ChatCache.countChatDataByKeyInAllSessions(key, limit)
  return [...counts].map(([session, count]) => ({ session, caption: `${count}条相关聊天记录`, key }))
}

/** What can be searched on this phone. */
export const sources: Record<SearchType, { heading: string; query: Query }> = {
  [SearchType.Friend]: { heading: '好友', query: UserCache.queryFriendByKey },
  [SearchType.NotFriend]: { heading: '非好友', query: UserCache.queryStrangerByKey },
  [SearchType.ChatGroup]: { heading: '群聊', query: queryChatGroups },
  [SearchType.ChatHistory]: { heading: '聊天记录', query: queryChatHistories },
}

/** A text in capitals, cut into the key, whatever its case, and what lies between. */
export function keyTextSpans(key: string, text: string): { text: string; isKey: boolean }[] {
  if (!key) return []
  const wanted = key.toUpperCase()
  return text
    .toUpperCase()
    .split(wanted)
    .flatMap(between => [
      { text: wanted, isKey: true },
      { text: between, isKey: false },
    ])
    .slice(1)
    .filter(span => span.text)
}

import { ChatCache } from '../../../cache/conversations/chat_cache'
import { ChatGroupCache } from '../../../cache/groups/chat_group_cache'
import { UserCache } from '../../../cache/people/user_cache'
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

/** Without one, all. */
type Limit = { maxCount: number } | undefined

/** Gives all that it has found by now, each time that there is more. */
type Query = (key: string, limit?: Limit) => AsyncIterable<Found[]>

const atOnce = (query: (key: string, limit?: Limit) => Promise<Found[]>): Query =>
  async function* (key, limit) {
    yield await query(key, limit)
  }

async function queryChatGroups(key: string, limit: Limit): Promise<Found[]> {
  const byMember = await ChatGroupCache.queryChatGroupMembersByKey(key, limit)
  const taken = new Set(byMember.map(({ chatGroup }) => chatGroup.id))
  const byName = (await ChatGroupCache.queryChatGroupByKey(key, limit)).filter(({ id }) => !taken.has(id))
  return [...byMember, ...byName.map(chatGroup => ({ chatGroup, message: '' }))]
}

async function* queryChatHistories(key: string, limit: Limit): AsyncGenerator<Found[]> {
  const found: Found[] = []
  for await (const counts of ChatCache.findKeyInAllSessions(key, limit)) {
    for (const [session, count] of counts) found.push({ session, caption: `${count}条相关聊天记录`, key })
    yield found
  }
}

/** What can be searched on this phone. */
export const sources: Record<SearchType, { heading: string; query: Query }> = {
  [SearchType.Friend]: { heading: '好友', query: atOnce(UserCache.queryFriendByKey) },
  [SearchType.NotFriend]: { heading: '非好友', query: atOnce(UserCache.queryStrangerByKey) },
  [SearchType.ChatGroup]: { heading: '群聊', query: atOnce(queryChatGroups) },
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

import type { Statement } from '../../channel/phone'
import { eventBus } from '../../eventbus/event_bus'
import { ChatGroupUpdateEvent } from '../../eventbus/events'
import { account } from '../../model/account'
import type { Chat } from '../../model/chat'
import type { ChatGroup } from '../../model/chat_group'
import { ChatDataState } from '../../model/chat_data'
import { ChatType } from '../../model/enum/chat_type'
import { SessionType } from '../../model/enum/enums'
import { ChatGroupCache, ChatGroupState } from '../groups/chat_group_cache'
import { pushStatements } from './chat_store'
import { openConversations, tableOf } from './conversation_tables'
import { toRows } from '../database/database'
import {
  checkGroup,
  hasVersions,
  keepChange,
  lastTold,
  leaveGroup,
  lookUpGroup,
  missedChanges,
} from '../groups/chat_group_check'
import { peopleTold } from '../people/people'
import { putSession } from './session_table'

/** All that a message tells about its group and what keeping up with it needs. */
const groupColumns =
  'chat_group_id, chat_group_name, leader_id, announcement, need_confirm_invitation, state, members_version, managers_version, nicknames_version'
const toldByMessages = ['name', 'leaderId', 'announcement', 'needConfirmInvitation', 'state'] as const

const isRemoval = ({ chatType }: Chat) => chatType === ChatType.RemoveChatGroupMember

/** Whom the messages name, as they were called when those were written. */
const peopleIn = (chats: Chat[]) =>
  peopleTold(
    chats.flatMap(({ sender, chatUser, createdAt: time }) =>
      [sender, chatUser].flatMap(user => (user ? [{ user, time }] : [])),
    ),
  )

function byConversation(chats: Chat[]): Map<string, Chat[]> {
  const conversations = new Map<string, Chat[]>()
  for (const chat of chats) {
    const itsChats = conversations.get(chat.getSessionId())
    if (itsChats) itsChats.push(chat)
    else conversations.set(chat.getSessionId(), [chat])
  }
  return conversations
}

const idsIn = (chats: Chat[]) => JSON.stringify(chats.map(({ id }) => id))

/** The kinds of those that have come before. */
const selectKnown = (table: string, chats: Chat[]): Statement => ({
  sql: `SELECT chat_id, chat_type FROM ${table} WHERE chat_id IN (SELECT value FROM json_each(?1))
    UNION ALL SELECT message_id, ${ChatType.UnKnown} FROM deleted_message
    WHERE message_id IN (SELECT value FROM json_each(?1))`,
  args: [idsIn(chats)],
})

/** When the newest message was written that had come or been sent before these. */
const newestOf = (table: string) =>
  `(SELECT created_at FROM ${table} WHERE send_state = ${ChatDataState.Sent} ORDER BY created_at DESC LIMIT 1)`

/**
 * Whether any of them is new here. One that comes again brings no conversation back that the user has taken off the list
 * since.
 */
const isNews = (table: string) => `EXISTS (SELECT 1 FROM json_each(?) WHERE
  NOT EXISTS (SELECT 1 FROM ${table} WHERE chat_id = value) AND
  NOT EXISTS (SELECT 1 FROM deleted_message WHERE message_id = value))`

/** Stores the messages of one conversation, and gives that its place in the list. */
function conversationStatements(sessionId: string, chats: Chat[]): Statement[] {
  const table = tableOf(sessionId)
  const messages = pushStatements(table, chats)
  if (chats.every(isRemoval)) return messages
  const type = chats[0]!.sessionType
  // Of a group that isn't stored it's not yet known whether it still exists.
  const mayBeListed = `(${type === SessionType.User} OR EXISTS (SELECT 1 FROM chat_group WHERE chat_group_id = ?))`
  const versions = versionsIn(chats)
  return [
    putSession(sessionId, type, `${mayBeListed} AND ${isNews(table)}`, [sessionId, idsIn(chats)]),
    ...messages,
    // Now that its newest message is known.
    putSession(sessionId, type, 'EXISTS (SELECT 1 FROM session WHERE session_id = ?)', [sessionId]),
    ...(type === SessionType.Group && versions ? [keepChange(sessionId, versions)] : []),
  ]
}

/**
 * Stores pushed messages with the people they name and their places in the conversation list, all in one transaction.
 * Gives the kinds of those that were stored before, by message id; of one that was deleted since, it isn't known.
 */
export async function storePushedChats(chats: Chat[]): Promise<Map<string, ChatType>> {
  const isCurrent = account.watch()
  const stored = chats.filter(isStorable)
  const conversations = byConversation(stored)
  for (const [sessionId, itsChats] of conversations) noteWhatIsTold(sessionId, itsChats)
  const questions = [...conversations].flatMap(([sessionId, itsChats]): Statement[] => [
    selectKnown(tableOf(sessionId), itsChats),
    {
      sql: `SELECT ${groupColumns}, ${newestOf(tableOf(sessionId))} AS newest FROM chat_group WHERE chat_group_id = ?`,
      args: [sessionId],
    },
  ])
  // Written before anything is waited for: whose message it is depends on who is signed in.
  const named = peopleIn(stored)
  const changes = [
    ...named.statements,
    ...[...conversations].flatMap(([sessionId, itsChats]) => conversationStatements(sessionId, itsChats)),
  ]
  const [database] = await Promise.all([openConversations([...conversations.keys()]), missedChanges.open()])
  const answers = await database.run([...questions, ...changes])
  named.tellOfChanges(answers[questions.length]!)
  const earlier = new Map<string, ChatType>()
  const following: Promise<void>[] = []
  for (const [index, [sessionId, itsChats]] of [...conversations].entries()) {
    for (const [id, type] of answers[2 * index]!.rows) earlier.set(String(id), type as ChatType)
    if (itsChats[0]!.sessionType !== Number(SessionType.Group) || !isCurrent()) continue
    const [row] = toRows(answers[2 * index + 1]!)
    // The newest one may come again since the app was closed before it was done with it.
    const isNews = itsChats.some(
      ({ id, createdAt }) => !earlier.has(id) || createdAt >= Number(row?.newest ?? 0),
    )
    following.push(followGroup(sessionId, row && ChatGroupCache.toObject(row), itsChats, isNews))
  }
  await Promise.all(following)
  return earlier
}

const isStorable = (chat: Chat) =>
  [SessionType.User, SessionType.Group].includes(chat.sessionType) && chat.getSessionId() !== ''

/** The versions that the group has by now; only its members are told. */
const versionsIn = (chats: Chat[]) => chats.findLast(chat => !isRemoval(chat))?.chatGroup

/** Before anything is waited for, so that the check of an earlier message doesn't miss it. */
function noteWhatIsTold(groupId: string, chats: Chat[]) {
  const { chatGroup, chatType } = chats.findLast(chat => chat.chatGroup) ?? {}
  if (!chatGroup) return
  if (chatType === ChatType.DissolutionChatGroup) chatGroup.state = ChatGroupState.Dissolved
  if (chatType === ChatType.RemoveChatGroupMember) chatGroup.state = ChatGroupState.Removed
  lastTold.set(groupId, chatGroup)
}

/**
 * Brings the group to where its messages say it is. What the server has to tell of it, nobody waits for. Old messages
 * that come again know nothing new of it.
 */
async function followGroup(groupId: string, stored: ChatGroup | undefined, chats: Chat[], isNews: boolean) {
  const isCurrent = account.watch()
  const latest = lastTold.get(groupId)
  if (stored && latest && isNews && toldByMessages.some(key => stored[key] !== latest[key]))
    await ChatGroupCache.updateBasicInfo(latest)
  if (!isCurrent()) return
  const versions = versionsIn(chats)
  if (versions && !(stored && hasVersions(stored, versions))) void checkGroup(groupId, versions)
  const { chatGroup: removedFrom } = chats.findLast(isRemoval) ?? {}
  if (removedFrom) void (isNews ? leaveGroup(removedFrom) : lookUpGroup(groupId))
  if (stored) eventBus.fire(new ChatGroupUpdateEvent(groupId))
}

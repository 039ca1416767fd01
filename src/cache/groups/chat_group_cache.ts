import { account } from '../../model/account'
import { ChatGroup } from '../../model/chat_group'
import { SessionType } from '../../model/enum/enums'
import { SimpleUser } from '../../model/user'
import { ChatGroupRemarkCache } from './chat_group_remark_cache'
import { writeSession } from '../conversations/session_table'
import { type Row, updateStatement } from '../database/database'
import { contains, RecordTable } from '../database/record_table'
import { UserCache } from '../people/user_cache'
import { UserRemarkCache } from '../people/user_remark_cache'

const groups = new RecordTable('chat_group', ChatGroup, {
  chat_group_id: ['id', 'TEXT UNIQUE'],
  chat_group_name: ['name', 'TEXT'],
  leader_id: 'TEXT',
  announcement: 'TEXT',
  state: 'INTEGER',
  members_version: 'TEXT',
  managers_version: 'TEXT',
  nicknames_version: 'TEXT',
  member_ids: 'JSON',
  manager_ids: 'JSON',
  nicknames: 'JSON',
  need_confirm_invitation: 'INTEGER',
  created_at: 'INTEGER',
  updated_at: 'INTEGER',
  deleted_at: 'INTEGER',
})

export enum ChatGroupState {
  Normal = 1,
  Dissolved = 2,
  /** The signed-in user isn't a member any more. */
  Removed = 3,
}

/** Reads the people whose pictures and names stand for each group. */
async function withHeaderMembers(found: ChatGroup[]): Promise<ChatGroup[]> {
  const users = await UserCache.queryUserByIds(found.flatMap(group => group.headerMemberIds))
  const members = new Map(SimpleUser.usersToSimpleUsers(users).map(user => [user.id, user]))
  for (const group of found) group.headerMembers = group.headerMemberIds.flatMap(id => members.get(id) ?? [])
  return found
}

/** Somebody may have taken the user back. */
function noteReturn(group: ChatGroup) {
  if (group.isChatGroupMember && group.state === ChatGroupState.Removed) group.state = ChatGroupState.Normal
}

interface Search {
  /** 0 is all of them. */
  maxCount?: number
}

/** The group chats that this phone has heard of, also those that the user has left. */
export const ChatGroupCache = {
  createTableIfNotExists: () => groups.open(),

  toObject: (row: Row): ChatGroup => groups.toObject(row),

  async insertOrUpdate(group: ChatGroup): Promise<void> {
    const database = await groups.open()
    noteReturn(group)
    await database.batch([groups.put('chat_group_id', groups.toMap(group))])
  },

  /**
   * Stores a new group and puts it into the conversation list, both or nothing: a start lists no group that is known
   * already, and the app may be closed at any moment.
   */
  async insertListed(group: ChatGroup): Promise<void> {
    await groups.open()
    noteReturn(group)
    await writeSession(group.id, SessionType.Group, [groups.put('chat_group_id', groups.toMap(group))])
  },

  /** Stores only what `apply` changes in a stored group: a message may have told the rest anew since it was read. */
  async change(group: ChatGroup, apply: (group: ChatGroup) => void): Promise<void> {
    const before = groups.toMap(group)
    apply(group)
    noteReturn(group)
    const changes = Object.entries(groups.toMap(group)).filter(([column, value]) => value !== before[column])
    if (!changes.length) return
    const database = await groups.open()
    await database.update('chat_group', Object.fromEntries(changes), 'chat_group_id = ?', [group.id])
  },

  /** What a message tells about its group. A group that isn't stored stays so. */
  async updateBasicInfo(group: ChatGroup): Promise<void> {
    const { chat_group_name, leader_id, announcement, need_confirm_invitation, state } = groups.toMap(group)
    const changes = { chat_group_name, leader_id, announcement, need_confirm_invitation } as Row
    // Only the list of members tells of a return: the message may have been on its way while the user left.
    const isNews = `NOT (state IS ${ChatGroupState.Removed} AND ? = ${ChatGroupState.Normal})`
    const database = await groups.open()
    await database.batch([
      updateStatement('chat_group', changes, 'chat_group_id = ?', [group.id]),
      updateStatement('chat_group', { state } as Row, `chat_group_id = ? AND ${isNews}`, [group.id, state!]),
    ])
  },

  async updateChatGroupState({ id }: ChatGroup, state: ChatGroupState): Promise<void> {
    const database = await groups.open()
    await database.update('chat_group', { state }, 'chat_group_id = ?', [id])
  },

  async queryById(groupId: string): Promise<ChatGroup | undefined> {
    const [group] = await withHeaderMembers(
      await groups.find({ where: 'chat_group_id = ?', args: [groupId] }),
    )
    return group
  },

  /** Groups that the signed-in user leads, made since then, in Unix seconds. */
  queryOwnSince: (time: number): Promise<ChatGroup[]> =>
    groups.find({ where: 'leader_id = ? AND created_at >= ?', args: [account.loginUserId, time] }),

  /** Groups whose name or remark contains the key. */
  async queryChatGroupByKey(key: string, { maxCount }: Search = {}): Promise<ChatGroup[]> {
    await ChatGroupRemarkCache.createTableIfNotExists()
    const [inName, inRemark] = [contains('chat_group_name', key), contains('remark', key)]
    const found = await groups.find({
      where: `${inName.where} OR
        chat_group_id IN (SELECT chat_group_id FROM chat_group_remark WHERE ${inRemark.where})`,
      args: [...inName.args, ...inRemark.args],
      orderBy: 'id',
      limit: maxCount || undefined,
    })
    return withHeaderMembers(found)
  },

  /** Groups with a member whose name contains the key, each with the line that names the first such member. */
  async queryChatGroupMembersByKey(
    key: string,
    { maxCount }: Search = {},
  ): Promise<{ chatGroup: ChatGroup; message: string }[]> {
    const found = await groups.find({ orderBy: 'id' })
    const users = await UserCache.queryUserByKeyInUserIds(key, [
      ...new Set(found.flatMap(({ memberIds }) => memberIds)),
    ])
    const messages = new Map(users.map(({ id, name }) => [id, memberMessage(key, id, name)]))
    const hits = found.flatMap(chatGroup => {
      const members = new Set(chatGroup.memberIds)
      const message = [...messages].find(([id, line]) => line && members.has(id))?.[1]
      return message ? [{ chatGroup, message }] : []
    })
    const wanted = hits.slice(0, maxCount || undefined)
    await withHeaderMembers(wanted.map(({ chatGroup }) => chatGroup))
    return wanted
  },
}

function memberMessage(key: string, id: string, name: string): string {
  const remark = UserRemarkCache.getRemark(id)
  if (remark.includes(key)) return `包含:${remark}(${name})`
  return name.includes(key) ? `包含:(${name})` : ''
}

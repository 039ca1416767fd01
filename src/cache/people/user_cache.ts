import type { SqlValue } from '../../channel/phone'
import { account } from '../../model/account'
import { RelationType } from '../../model/enum/enums'
import { SimpleUser, type User } from '../../model/user'
import { PreferenceData } from '../../utils/preferences'
import type { Row } from '../database/database'
import { checkModifyFriends, friendSync, syncFriends } from './friend_synchronisation'
import { people, peopleTold, putUser, sameUser, seenNow } from './people'
import { contains, oneOf } from '../database/record_table'
import { UserRemarkCache } from './user_remark_cache'

interface Search {
  isIgnoreLoginUser?: boolean
  /** 0 is all of them. */
  maxCount?: number
}

/** People whose name or remark contains the key, among those that `where` leaves. */
async function search(key: string, where: string, args: SqlValue[], { isIgnoreLoginUser, maxCount }: Search) {
  await UserRemarkCache.createTableIfNotExists()
  const [inName, inRemark] = [contains('user_name', key), contains('remark', key)]
  return people.find({
    where: `(${inName.where} OR user_id IN (SELECT user_id FROM user_remark WHERE ${inRemark.where}))
      AND user_id <> ? AND ${where}`,
    args: [...inName.args, ...inRemark.args, isIgnoreLoginUser ? account.loginUserId : '', ...args],
    orderBy: 'id',
    limit: maxCount || undefined,
  })
}

const friendsAndSelf = `relation_type IN (${RelationType.Friend}, ${RelationType.LoginUser})`
const friends = `relation_type = ${RelationType.Friend}`

export const UserCache = {
  syncFriends,
  checkModifyFriends,

  /** Whether the whole friend list is being fetched. */
  get isSyncingFriends(): boolean {
    return friendSync.isRunning && !PreferenceData.isFriendsSync.getValue()
  },

  createTableIfNotExists: () => people.open(),

  toObject: (row: Row): User => people.toObject(row),

  toSimpleObject: (row: Row): SimpleUser => SimpleUser.fromUser(people.toObject(row)),

  async insertOrUpdateUser(user: User, relation: RelationType): Promise<void> {
    if (!user.id) return
    const database = await people.open()
    // Each start asks for it, and would wait for the disk.
    const [same] = await database.query('user', sameUser(user, relation))
    if (!same) await database.batch(putUser(user, relation))
  },

  insertOrUpdateSimpleUser: (user: SimpleUser): Promise<void> => UserCache.insertOrUpdateSimpleUsers([user]),

  async insertOrUpdateSimpleUsers(
    users: SimpleUser[],
    { relationship }: { relationship?: RelationType } = {},
  ): Promise<void> {
    const { statements, tellOfChanges } = peopleTold(seenNow(users), relationship)
    const database = await people.open()
    if (!users.length) return
    const [known] = await database.run(statements)
    tellOfChanges(known!)
  },

  async isFriend(userId: string): Promise<boolean> {
    if (userId && userId === account.loginUserId) return true
    const [friend] = await people.find({ where: `user_id = ? AND ${friends}`, args: [userId] })
    return friend !== undefined
  },

  async queryUser(userId: string): Promise<User | undefined> {
    const [user] = await people.find({ where: 'user_id = ?', args: [userId] })
    return user
  },

  getAllUsers: (): Promise<User[]> => people.find({ orderBy: 'id' }),

  /** In the order of the ids; who isn't stored is left out. */
  async queryUserByIds(ids: string[]): Promise<User[]> {
    const users = await people.find(oneOf('user_id', ids))
    const byId = new Map(users.map(user => [user.id, user]))
    return [...new Set(ids)].flatMap(id => byId.get(id) ?? [])
  },

  queryFriendByIds(ids: string[]): Promise<User[]> {
    const { where, args } = oneOf('user_id', ids)
    return people.find({ where: `${where} AND ${friends}`, args, orderBy: 'id' })
  },

  getFriendByIds: (ids: string[]): Promise<User[]> => UserCache.queryFriendByIds(ids),

  /** The user's own row comes with the friends, unless told otherwise. */
  getFriends({ isIgnoreAdmin = false, isIgnoreLoginUser = false } = {}): Promise<User[]> {
    const conditions = [
      isIgnoreLoginUser ? `${friends} AND user_id <> ?` : friendsAndSelf,
      ...(isIgnoreAdmin ? ['user_type = 1'] : []),
    ]
    const args = isIgnoreLoginUser ? [account.loginUserId] : []
    return people.find({ where: conditions.join(' AND '), args, orderBy: 'id' })
  },

  queryFriendByKey: (key: string, options: Search = {}): Promise<User[]> =>
    search(key, friendsAndSelf, [], options),

  queryStrangerByKey: (key: string, { maxCount }: Pick<Search, 'maxCount'> = {}): Promise<User[]> =>
    search(key, `relation_type = ${RelationType.Stranger}`, [], { maxCount }),

  /** For mentions: at most 10 members of a group, never the user himself. */
  queryChatGroupMembersByKey(key: string, memberIds: string[]): Promise<User[]> {
    const { where, args } = oneOf('user_id', memberIds)
    return search(key, where, args, { isIgnoreLoginUser: true, maxCount: 10 })
  },

  /** By name alone. */
  queryUserByKeyInUserIds(key: string, ids: string[]): Promise<User[]> {
    const [inName, amongIds] = [contains('user_name', key), oneOf('user_id', ids)]
    return people.find({
      where: `${inName.where} AND ${amongIds.where}`,
      args: [...inName.args, ...amongIds.args],
      orderBy: 'id',
    })
  },
}

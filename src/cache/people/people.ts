import type { Statement, StatementResult } from '../../channel/phone'
import { eventBus } from '../../eventbus/event_bus'
import { UpdateUserInfoEvent } from '../../eventbus/events'
import { account } from '../../model/account'
import { RelationType } from '../../model/enum/enums'
import { nowInSeconds } from '../../model/time'
import { type SimpleUser, User } from '../../model/user'
import { insertStatement, type Query, selectStatement } from '../database/database'
import { oneOf, RecordTable } from '../database/record_table'

const text = "TEXT DEFAULT ''" as const
const integer = 'INTEGER DEFAULT 0' as const

/** Everybody whom the user has met. */
export const people = new RecordTable('user', User, {
  user_id: ['id', 'TEXT UNIQUE'],
  uid: 'TEXT UNIQUE',
  user_type: 'INTEGER DEFAULT 1',
  relation_type: ['', `INTEGER DEFAULT ${RelationType.Stranger}`],
  user_name: ['name', text],
  avatar_large: text,
  avatar_medium: text,
  avatar_thumbnail: text,
  cover_large: text,
  cover_medium: text,
  cover_thumbnail: text,
  description: text,
  gender: integer,
  birthday: integer,
  area: text,
  district: text,
  state: integer,
  verification_info: text,
  created_at: ['', integer],
  /** Since when the name and the picture are known. */
  updated_at: ['', integer],
  deleted_at: ['', integer],
})

const toRow = (user: User, relation: RelationType) => ({
  ...people.toMap(user),
  uid: user.uid || null,
  relation_type: relation,
})

/** Finds the person when all is stored as it is told here. */
export function sameUser(user: User, relation: RelationType): Query {
  const row = toRow(user, relation)
  const where = Object.keys(row).map(column => `${column} IS ?`)
  return { columns: ['id'], where: where.join(' AND '), args: Object.values(row) }
}

/** Writes a full profile. A user number belongs to one person only: whoever had it before has none now. */
export function putUser(user: User, relation: RelationType): Statement[] {
  const row = toRow(user, relation)
  return [
    { sql: 'UPDATE user SET uid = NULL WHERE uid = ? AND user_id <> ?', args: [row.uid, user.id] },
    people.put('user_id', { ...row, updated_at: nowInSeconds() }),
  ]
}

/** Somebody as he was called and looked at that time, in seconds. */
export interface Sight {
  user: SimpleUser
  time: number
}

/** Replies tell how people are called and look now. */
export function seenNow(users: SimpleUser[]): Sight[] {
  const time = nowInSeconds()
  return users.map(user => ({ user, time }))
}

/**
 * Writes what a summary tells, unless something newer is known. A stored profile keeps the rest. A new thumbnail stands
 * in for the larger pictures, too, until the profile is fetched again.
 */
function putSight({ user: { id, userType, name, avatarThumbnail }, time }: Sight): Statement {
  const told = { user_type: userType, user_name: name, avatar_thumbnail: avatarThumbnail }
  const avatars = { avatar_medium: avatarThumbnail, avatar_large: avatarThumbnail }
  const row = { user_id: id, ...told, ...avatars, updated_at: time }
  const { sql, args } = insertStatement('user', row)
  const columns = Object.keys(told)
  const isNew = columns.map(column => `${column} IS NOT excluded.${column}`)
  const changes = [
    ...[...columns, 'updated_at'].map(column => `${column} = excluded.${column}`),
    ...Object.keys(avatars).map(
      column =>
        `${column} = IIF(avatar_thumbnail = excluded.avatar_thumbnail, ${column}, excluded.${column})`,
    ),
  ]
  const update = `DO UPDATE SET ${changes.join(', ')}
    WHERE excluded.updated_at >= updated_at AND (${isNew.join(' OR ')})`
  return { sql: `${sql} ON CONFLICT (user_id) ${update}`, args }
}

/** Each as he was seen last. The user himself is known best by his own profile. */
function lastSights(sights: Sight[]): Map<string, Sight> {
  const last = new Map<string, Sight>()
  for (const sight of sights) {
    const { id, isLoginUser } = sight.user
    if (id && !isLoginUser && sight.time >= (last.get(id)?.time ?? 0)) last.set(id, sight)
  }
  return last
}

/**
 * People as messages, posts and groups have just told of them: what stores them, and what then tells the screens who has
 * another name or picture. Only what is newer than what the phone knows counts: a message may come late, or again.
 */
export function peopleTold(sights: Sight[], relation?: RelationType) {
  const isCurrent = account.watch()
  const told = lastSights(sights)
  const { where, args } = oneOf('user_id', [...told.keys()])
  const columns = ['user_id', 'user_name', 'avatar_thumbnail', 'updated_at']
  const relate = { sql: `UPDATE user SET relation_type = ${relation} WHERE ${where}`, args }
  return {
    /** The first one asks how they are known so far. */
    statements: [
      selectStatement('user', { columns, where, args }),
      ...[...told.values()].map(putSight),
      ...(relation === undefined ? [] : [relate]),
    ],
    /** Takes what that one gave, once all of them have run. */
    tellOfChanges: ({ rows }: StatementResult) => {
      if (!isCurrent()) return
      for (const [id, name, picture, knownSince] of rows) {
        const { user, time } = told.get(String(id))!
        if (time >= Number(knownSince) && (user.name !== name || user.avatarThumbnail !== picture))
          eventBus.fire(new UpdateUserInfoEvent(User.fromSimpleUser(user)))
      }
    },
  }
}

import type { Statement, StatementResult } from '../channel/phone'
import { eventBus } from '../eventbus/event_bus'
import { UpdateUserInfoEvent } from '../eventbus/events'
import { account } from '../model/account'
import { RelationType } from '../model/enum/enums'
import { type SimpleUser, User } from '../model/user'
import { insertStatement, type Query, selectStatement } from './database'
import { oneOf, RecordTable } from './record_table'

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
    people.put('user_id', row),
  ]
}

/**
 * Writes what a summary tells. A stored profile keeps the rest, and without `relation` also its relation. A new
 * thumbnail stands in for the larger pictures, too, until the profile is fetched again.
 */
export function putSimpleUser(
  { id, userType, name, avatarThumbnail }: SimpleUser,
  relation?: RelationType,
): Statement {
  const told = {
    user_type: userType,
    user_name: name,
    avatar_thumbnail: avatarThumbnail,
    ...(relation !== undefined && { relation_type: relation }),
  }
  const avatars = { avatar_medium: avatarThumbnail, avatar_large: avatarThumbnail }
  const { sql, args } = insertStatement('user', { user_id: id, ...told, ...avatars })
  const columns = Object.keys(told)
  const isNew = columns.map(column => `${column} IS NOT excluded.${column}`)
  const changes = [
    ...columns.map(column => `${column} = excluded.${column}`),
    ...Object.keys(avatars).map(
      column =>
        `${column} = IIF(avatar_thumbnail = excluded.avatar_thumbnail, ${column}, excluded.${column})`,
    ),
  ]
  const update = `DO UPDATE SET ${changes.join(', ')} WHERE ${isNew.join(' OR ')}`
  return { sql: `${sql} ON CONFLICT (user_id) ${update}`, args }
}

/**
 * People as messages, posts and groups have just told of them, each as he was told of last: what stores them, and what
 * then tells the screens who has another name or picture. The user himself is known best by his own profile.
 */
export function peopleTold(users: SimpleUser[], relation?: RelationType) {
  const isCurrent = account.watch()
  const told = new Map(users.filter(({ id, isLoginUser }) => id && !isLoginUser).map(user => [user.id, user]))
  const looks = {
    columns: ['user_id', 'user_name', 'avatar_thumbnail'],
    ...oneOf('user_id', [...told.keys()]),
  }
  return {
    /** The first one asks how they are known so far. */
    statements: [
      selectStatement('user', looks),
      ...[...told.values()].map(user => putSimpleUser(user, relation)),
    ],
    /** Takes what that one gave, once all of them have run. */
    tellOfChanges: ({ rows }: StatementResult) => {
      if (!isCurrent()) return
      for (const [id, name, picture] of rows) {
        const user = told.get(String(id))!
        if (user.name !== name || user.avatarThumbnail !== picture)
          eventBus.fire(new UpdateUserInfoEvent(User.fromSimpleUser(user)))
      }
    },
  }
}

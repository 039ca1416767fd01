import { beforeEach, expect, test } from 'vitest'
import { phone } from '../channel/phone'
import { Media } from '../model/chat'
import { SessionType } from '../model/enum/enums'
import { Notification } from '../model/notification'
import { Status } from '../model/status'
import { Topic } from '../model/topic'
import { newPhone, signIn } from '../testing/account'
import { fromLi } from '../testing/conversation'
import database from '../testing/database_version_2.sql?raw'
import { ChatCache } from './conversations/chat_cache'
import { ChatGroupRemarkCache } from './groups/chat_group_remark_cache'
import { tableOf } from './conversations/conversation_tables'
import { MediaCache } from './posts/media_cache'
import { NotificationCache } from './conversations/notification_cache'
import { getDb } from './database/open_database'
import { SessionCache } from './conversations/session_cache'
import { SessionTopicCache } from './conversations/session_topic_cache'
import { StatusCache } from './people/status_cache'

/** Every store writes something, or at least looks. */
async function useAllTables() {
  const inGroup = { sessionId: 'hikers', sessionType: SessionType.Group }
  const fromStranger = { sender: { id: 'zhao' }, createdAt: 3000 }
  await SessionCache.inertPushChats([
    fromLi('new', { createdAt: 2000 }),
    fromLi('new', inGroup),
    fromLi('new', fromStranger),
  ])
  await MediaCache.insertMedias([Media.of({ id: 'new' })])
  await NotificationCache.insertOrUpdateNotifications([Notification.of({ id: 'new' })])
  await StatusCache.insertOrUpdateStatus([Status.of({ id: 'new', userId: 'wang' })])
  await SessionTopicCache.insertSessionTopic(Topic.of({ sessionId: 'new' }))
  await ChatGroupRemarkCache.updateRemark('new', '新')
  await SessionCache.followGroups()
}

const schema = () =>
  getDb().rawQuery(`SELECT m.name, c.name AS column, c.type, c.dflt_value
    FROM sqlite_master AS m LEFT JOIN pragma_table_info(m.name) AS c ORDER BY 1, 2`)

beforeEach(newPhone)

test.each([
  // Fails when the conversations' tables have changed and the schema's version hasn't.
  ['the present', []],
  [
    'an older',
    [
      'ALTER TABLE user DROP COLUMN verification_info',
      'ALTER TABLE media DROP COLUMN total_like_count',
      'ALTER TABLE notification DROP COLUMN is_open',
      `ALTER TABLE ${tableOf('li')} DROP COLUMN at_users`,
      `DROP INDEX ${tableOf('hikers')}_unsent`,
      'PRAGMA user_version = 1',
    ],
  ],
])('what %s version of the app has stored is there, with the tables of a new phone', async (_, changes) => {
  const file = await phone().openDatabase('dbme.db')
  for (const sql of [...database.trim().split('\n'), ...changes]) await file.run([{ sql }])
  await file.close()
  await signIn('me')
  const sessions = await SessionCache.getSessions()
  expect(sessions.map(({ sessionId, latestMsg }) => [sessionId, latestMsg])).toEqual([
    ['li', 'unsent'],
    ['hikers', 'me:in group'],
  ])
  await useAllTables()
  // The stranger's table is new, the others have been updated.
  const latest = (await SessionCache.getSessions()).map(({ sessionId, latestMsg }) => [sessionId, latestMsg])
  expect(latest.slice(0, 2)).toEqual([
    ['zhao', 'new'],
    ['li', 'new'],
  ])
  const chats = await ChatCache.getChatsBefore('li', undefined, 10)
  expect(chats.map(({ chat }) => chat.id)).toEqual(['new', 'unsent', 'unread', 'heard'])
  expect(chats[3]).toMatchObject({ isPlayed: true, chat: { audio: { asrContent: '早上好' }, likeCount: 0 } })
  const updated = await schema()
  await signIn('somebody new')
  await useAllTables()
  expect(updated).toEqual(await schema())
})

import { beforeEach, expect, test } from 'vitest'
import { installPhone, type SqlValue } from '../channel/phone'
import { MemoryPhone } from '../host/memory/memory_phone'
import { account } from '../model/account'
import { ObjectType } from '../model/enum/enums'
import { User } from '../model/user'
import type { Reply } from '../net/http_api/endpoint'
import { BaseResponse } from '../net/response/base_response'
import { hearMessages } from '../testing/messages'
import { PreferenceData } from '../utils/preferences'
import { damagedVersion } from './database/database'
import { DatabaseManager } from './database_manager'
import { LikeCache } from './posts/like_cache'
import { getDb, queryDataToObjectMaps } from './database/open_database'
import { UserCache } from './people/user_cache'
import { UserRemarkCache } from './people/user_remark_cache'

const zhang = User.of({ id: 'zhang', name: '张三' })
const li = User.of({ id: 'li', name: '李四' })

beforeEach(async () => {
  await DatabaseManager.clean()
  installPhone(new MemoryPhone())
})

test('each user has a file that keeps its rows while others are signed in', async () => {
  await DatabaseManager.init(zhang)
  await getDb().execute('CREATE TABLE note (text)')
  await DatabaseManager.init(zhang)
  await getDb().insert('note', { text: '张' })
  const ofZhang = getDb()
  // Without a `clean` in between: the former file must not stay open.
  await DatabaseManager.init(li)
  await expect(ofZhang.query('note')).rejects.toThrow()
  await expect(getDb().query('note')).rejects.toThrow('no such table')
  await Promise.all([DatabaseManager.clean(), DatabaseManager.clean(), DatabaseManager.init(zhang)])
  expect(await getDb().query('note')).toEqual([{ text: '张' }])
  expect(await UserCache.queryUser('zhang')).toMatchObject({ name: '张三' })
  expect(await UserCache.getFriends({ isIgnoreLoginUser: true })).toEqual([])
  await LikeCache.addLike('post', ObjectType.Media)
  account.userRemarks.set('li', '小李')
  await DatabaseManager.clean()
  expect(getDb).toThrow('No database is open')
  expect(LikeCache.isLike('post', ObjectType.Media)).toBe(false)
  expect(li.displayName).toBe('李四')
})

test('a refused remark gives no way to the one that another account has given', async () => {
  const answer = (code: number) => async () => new BaseResponse(code, '') as Reply
  await DatabaseManager.init(zhang)
  await UserRemarkCache.saveRemark('li', '小李', answer(0))
  await DatabaseManager.clean()
  await DatabaseManager.init(User.of({ id: 'wang' }))
  await UserRemarkCache.saveRemark('li', '老李', answer(6001))
  expect(li.displayName).toBe('李四')
})

test('a deleted account leaves nothing, and the others keep theirs', async () => {
  for (const user of [zhang, li]) {
    await DatabaseManager.init(user)
    await getDb().execute('CREATE TABLE note (text)')
  }
  await DatabaseManager.clean()
  await DatabaseManager.delete(zhang)
  await DatabaseManager.init(zhang)
  await expect(getDb().query('note')).rejects.toThrow('no such table')
  await DatabaseManager.init(li)
  expect(await getDb().query('note')).toEqual([])
})

test('a set-up that fails leaves no database open', async () => {
  const phone = new MemoryPhone()
  installPhone(phone)
  const file = await phone.openDatabase('dbzhang.db')
  await file.run([{ sql: 'CREATE VIEW user AS SELECT 1' }])
  await file.close()
  await expect(DatabaseManager.init(zhang)).rejects.toThrow()
  expect(getDb).toThrow('No database is open')
  await DatabaseManager.init(li)
  expect(await UserCache.queryUser('li')).toMatchObject({ name: '李四' })
})

test('a damaged file is put aside, and what the server has is fetched into a new one', async () => {
  const said = hearMessages()
  await DatabaseManager.init(zhang)
  PreferenceData.isFriendsSync.setVal(true)
  await getDb().execute('PRAGMA writable_schema = 1')
  await getDb().execute("UPDATE sqlite_master SET sql = 'damaged' WHERE name = 'user'")
  await DatabaseManager.clean()
  await DatabaseManager.init(zhang)
  expect(await UserCache.queryUser('zhang')).toMatchObject({ name: '张三' })
  expect([PreferenceData.isFriendsSync.getValue(), said]).toEqual([false, [expect.stringContaining('损坏')]])
})

test('a file that turns out to be damaged in use is put aside at the next start, after a look at it', async () => {
  const said = hearMessages()
  const restart = async () => {
    await DatabaseManager.clean()
    await DatabaseManager.init(zhang)
  }
  await DatabaseManager.init(zhang)
  await getDb().execute('CREATE TABLE note (text)')
  await getDb().execute(`PRAGMA user_version = ${damagedVersion}`)
  await restart()
  expect(await getDb().query('note')).toEqual([])

  const root = "(SELECT rootpage FROM sqlite_schema WHERE type = 'index' AND tbl_name = 'user' LIMIT 1)"
  await getDb().run([
    { sql: 'PRAGMA writable_schema = ON' },
    { sql: `UPDATE sqlite_schema SET rootpage = ${root} WHERE name = 'note'` },
    { sql: 'PRAGMA writable_schema = RESET' },
  ])
  for (let time = 0; time < 2; time++) await expect(getDb().query('note')).rejects.toThrow('SQLITE_CORRUPT')
  expect(said).toEqual([expect.stringContaining('重新打开')])
  await restart()
  await expect(getDb().query('note')).rejects.toThrow('no such table')
})

test('a damaged index costs the user no messages', async () => {
  const changeSchema = (sql: string, args?: SqlValue[]) =>
    getDb().batch([
      { sql: 'PRAGMA writable_schema = ON' },
      { sql, args },
      { sql: 'PRAGMA writable_schema = RESET' },
    ])
  await DatabaseManager.init(zhang)
  await getDb().execute('CREATE TABLE note (text)')
  await getDb().execute('CREATE INDEX by_text ON note (text)')
  const [index] = await getDb().query('sqlite_schema', { where: "name = 'by_text'" })
  await changeSchema("DELETE FROM sqlite_schema WHERE name = 'by_text'")
  await getDb().insert('note', { text: '甲' })
  await changeSchema('INSERT INTO sqlite_schema VALUES (?, ?, ?, ?, ?)', Object.values(index!))
  const find = () => getDb().query('note', { where: 'text = ?', args: ['甲'] })
  expect(await find()).toEqual([])
  await expect(getDb().execute("DELETE FROM note WHERE text <> '乙'")).rejects.toThrow('SQLITE_CORRUPT')
  await DatabaseManager.clean()
  await DatabaseManager.init(zhang)
  expect(await find()).toEqual([{ text: '甲' }])
})

test('a lost file is fetched again, and the user hears of it; an existing one is not', async () => {
  const said = hearMessages()
  PreferenceData.isFriendsSync.setVal(true)
  PreferenceData.isChatSettingSync.setVal(true)
  await DatabaseManager.init(zhang)
  expect(PreferenceData.isFriendsSync.getValue()).toBe(false)
  expect(PreferenceData.isChatSettingSync.getValue()).toBe(true)
  PreferenceData.isFriendsSync.setVal(true)
  await DatabaseManager.clean()
  await DatabaseManager.init(zhang)
  expect(PreferenceData.isFriendsSync.getValue()).toBe(true)
  expect(said).toEqual([expect.stringContaining('清除')])
})

test('joined rows are split at their markers, also where tables share column names', async () => {
  await DatabaseManager.init(zhang)
  const join = (where: string) =>
    getDb().rawRows(
      `SELECT '' AS chat, c.*, '' AS sender, s.* FROM (SELECT 1 AS id, 7 AS state, 2 AS sender_id) c
       LEFT JOIN (SELECT 2 AS id, 9 AS state) s ON s.id = c.sender_id AND ${where}`,
    )
  const chat = { id: 1, state: 7, sender_id: 2 }
  const sections = ['chat', 'sender'] as const
  expect(queryDataToObjectMaps(sections, await join('1'))).toEqual([{ chat, sender: { id: 2, state: 9 } }])
  expect(queryDataToObjectMaps(sections, await join('0'))).toEqual([
    { chat, sender: { id: null, state: null } },
  ])
  expect(() => queryDataToObjectMaps(sections, { columns: ['id'], rows: [[1]] })).toThrow()
})

import { expect, test } from 'vitest'
import { MemoryPhone } from '../../host/memory/memory_phone'
import { Database, insertStatement } from './database'

test('a batch with a failing statement leaves nothing behind', async () => {
  const database = new Database(await new MemoryPhone().openDatabase('test.db'))
  await database.execute('CREATE TABLE person (id INTEGER PRIMARY KEY, name TEXT UNIQUE, isFriend INTEGER)')
  const [zhang, li] = ['张三', '李四'].map(name => insertStatement('person', { name, isFriend: true }))
  await expect(database.batch([zhang!, li!, zhang!])).rejects.toThrow(/UNIQUE/)
  expect(await database.query('person')).toEqual([])
  await database.batch([zhang!, li!])
  expect(await database.query('person', { where: 'name = ?', args: ['李四'] })).toEqual([
    { id: 2, name: '李四', isFriend: 1 },
  ])
  expect(await database.update('person', { isFriend: false }, 'isFriend = 1')).toBe(2)
})

test('numbers come back as they were stored, however large', async () => {
  const database = new Database(await new MemoryPhone().openDatabase('test.db'))
  const numbers = [-1, 2 ** 31, 2 ** 53, -(2 ** 63), 2 ** 63]
  await database.execute('CREATE TABLE message (expiration INTEGER)')
  for (const expiration of numbers) await database.insert('message', { expiration })
  expect((await database.query('message')).map(({ expiration }) => expiration)).toEqual(numbers)
})

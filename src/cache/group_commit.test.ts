import { expect, test } from 'vitest'
import { MemoryPhone } from '../host/memory/memory_phone'
import { Database, insertStatement } from './database'
import { GroupCommit } from './group_commit'

test('requests made at once are written together, and one that fails takes no other with it', async () => {
  const file = await new MemoryPhone().openDatabase('test.db')
  let transactions = 0
  const counted = {
    ...file,
    run: (...args: Parameters<typeof file.run>) => (transactions++, file.run(...args)),
  }
  const database = new Database(counted)
  await database.execute('CREATE TABLE note (text TEXT UNIQUE)')
  const commits = new GroupCommit(database)
  const write = (...texts: string[]) =>
    commits.run([
      { sql: 'SELECT COUNT(*) FROM note' },
      ...texts.map(text => insertStatement('note', { text })),
    ])

  transactions = 0
  const results = await Promise.all([write('a'), write('b', 'c'), write('d')])
  expect(results.map(([count]) => count!.rows)).toEqual([[[0]], [[1]], [[3]]])
  expect(transactions).toBe(2)

  const [, failed, last] = await Promise.allSettled([write('e'), write('f', 'a'), write('g')])
  expect([failed!.status, last!.status]).toEqual(['rejected', 'fulfilled'])
  const notes = await database.query('note')
  expect(notes.map(({ text }) => text)).toEqual(['a', 'b', 'c', 'd', 'e', 'g'])
})

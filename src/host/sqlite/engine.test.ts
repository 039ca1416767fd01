import { expect, test } from 'vitest'
import { MemoryPhone } from '../memory/memory_phone'

test('a statement that runs again sees the changed schema, and no value of the last time', async () => {
  const database = await new MemoryPhone().openDatabase('test.db')
  const run = async (sql: string, ...args: (string | number)[]) => (await database.run([{ sql, args }]))[0]!
  const readAll = () => run('SELECT * FROM person')
  const add = 'INSERT INTO person (id, name) VALUES (?, ?)'
  await run('CREATE TABLE person (id INTEGER PRIMARY KEY, name)')
  await run(add, 1, '张三')
  await run(add, 2)
  await expect(run(add, 2, '李四')).rejects.toThrow(/UNIQUE/)
  expect((await readAll()).rows).toEqual([
    [1, '张三'],
    [2, null],
  ])
  await run('ALTER TABLE person ADD COLUMN age')
  expect(await readAll()).toMatchObject({ columns: ['id', 'name', 'age'], rows: [[1, '张三', null], {}] })
  // More than are kept.
  for (let id = 3; id < 200; id++) await run(`INSERT INTO person (id) VALUES (${id})`)
  expect((await readAll()).rows).toHaveLength(199)
  await run('DROP TABLE person')
  await expect(readAll()).rejects.toThrow('no such table')
  await database.close()
})

test('every kind of value is read as it was given', async () => {
  const database = await new MemoryPhone().openDatabase('test.db')
  const args = [null, '', '007', '\uFEFF你好😀', '长'.repeat(100_000), 0, -1.5, Number.MAX_SAFE_INTEGER]
  const [result] = await database.run([{ sql: `SELECT ${args.map(() => '?').join()}`, args }])
  expect(result!.rows).toEqual([args])
  await database.close()
})

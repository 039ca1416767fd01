/*
 * Runs the phone of the browser against the page's own storage: databases in their worker,
 * settings, private files and connectivity. The tests build on each other and need their order:
 * rows 1 and 2 of the first are read again further down, then the takeover fills `written`, with
 * which the two tests after it compare the database. Opening a phone takes the databases from the
 * one opened before. Freezing and resuming are played by events sent to the document.
 */
import { afterEach, expect, onTestFinished, test } from 'vitest'
import type { Phone } from '../../channel/phone'
import { openBrowserPhone, sdkOfRelease } from './browser_phone'

// Each opened phone is a window of its own: it has its own worker, and locks and file handles don't know pages.
const file = `test-${crypto.randomUUID()}.db`
const add = (number: number) => ({ sql: 'INSERT INTO row VALUES (?)', args: [number] })

/**
 * Opens the shared file anew, so it sees what is stored and not what another handle believes. The
 * order makes the result comparable with a list of ascending numbers: rows [[1], [2]] become [1,
 * 2].
 */
async function rowsOf(phone: Phone) {
  const database = await phone.openDatabase(file)
  const [result] = await database.run([{ sql: 'SELECT number FROM row ORDER BY number' }])
  await database.close()
  return result!.rows.flat()
}

// The pool with the databases lies outside this folder and stays, since later tests count on its
// rows. A test that wrote no files may leave no folder to remove.
afterEach(async () => {
  const root = await navigator.storage.getDirectory()
  await root.removeEntry('files', { recursive: true }).catch(() => {})
})

test('a database keeps its rows, whole batches or nothing, when it is opened again', async () => {
  const phone = await openBrowserPhone()
  const database = await phone.openDatabase(file)
  await database.run([{ sql: 'CREATE TABLE row (number INTEGER UNIQUE)' }, add(1), add(2)])
  // The 3 goes in before the second 2 breaks the rule, so it has to be rolled back, and the 4 is
  // not reached. That is why the end of the test finds [1, 2].
  await expect(database.run([add(3), add(2), add(4)])).rejects.toThrow(/UNIQUE/)
  const [mode] = await database.run([{ sql: 'PRAGMA journal_mode' }])
  expect(mode!.rows).toEqual([['wal']])
  await database.close()
  await expect(database.run([add(5)])).rejects.toThrow('closed')
  expect(await rowsOf(phone)).toEqual([1, 2])
})

/** Overwrites the beginning of a database in its place in the pool, which holds each file behind its name. */
async function damage(name: string) {
  const root = await navigator.storage.getDirectory()
  const pool = await (await root.getDirectoryHandle('.opfs-sahpool')).getDirectoryHandle('.opaque')
  for await (const file of pool.values() as AsyncIterable<FileSystemFileHandle>) {
    const header = await (await file.getFile()).slice(0, 512).text()
    // What follows the name up to the end of the slice begins with a zero byte. The worker opens
    // databases with a leading slash, so the name is compared with one.
    if (header.replace(/\0.*/s, '') !== `/${name}`) continue
    // Without the existing data the file would begin empty, and the name in front, by which the
    // pool finds it, would be lost.
    const stream = await file.createWritable({ keepExistingData: true })
    await stream.write({ type: 'write', position: 4096, data: 'no database any more' })
    await stream.close()
  }
}

test('a damaged database can be put aside, where it stays until the next one, and a new one takes its name', async () => {
  const phone = await openBrowserPhone()
  const root = await navigator.storage.getDirectory()
  const aside = await root.getDirectoryHandle('damaged', { create: true })
  // Stands for what an earlier damage left behind, which must be gone once the next database is
  // put aside.
  await aside.getFileHandle('earlier.db', { create: true })
  const damaged = `damaged-${file}`
  const database = await phone.openDatabase(damaged)
  await database.run([{ sql: 'CREATE TABLE row (number)' }, add(1)])
  await database.close()
  // Ends the worker, which holds the pool's files open; they can't be overwritten before that.
  // They come free a little later, so the damage is tried until it succeeds.
  document.dispatchEvent(new Event('freeze'))
  await expect.poll(() => damage(damaged).then(() => 'done', String)).toBe('done')
  document.dispatchEvent(new Event('resume'))
  await expect(phone.openDatabase(damaged)).rejects.toThrow('SQLITE_NOTADB')
  await phone.putDatabaseAside(damaged)
  const fresh = await phone.openDatabase(damaged)
  // Would fail if the old table were still there.
  await fresh.run([{ sql: 'CREATE TABLE row (number)' }])
  await fresh.close()
  const folder = await root.getDirectoryHandle('damaged')
  const kept = await folder.getFileHandle(damaged)
  expect(await (await kept.getFile()).text()).toMatch(/^no database any more/)
  await expect(folder.getFileHandle('earlier.db')).rejects.toThrow('not be found')
})

test('of a deleted database nothing is left', async () => {
  const phone = await openBrowserPhone()
  const name = `deleted-${file}`
  const database = await phone.openDatabase(name)
  await database.run([{ sql: 'CREATE TABLE row (number)' }, add(1)])
  await database.close()
  // Puts a healthy database aside to get a copy, so that the deletion below has both a copy and a
  // current database to remove.
  await phone.putDatabaseAside(name)
  const next = await phone.openDatabase(name)
  await next.run([{ sql: 'CREATE TABLE row (number)' }])
  await next.close()
  await phone.deleteDatabase(name)
  const last = await phone.openDatabase(name)
  // Opening creates what is missing, so the lost table is the proof, not a failure to open.
  await expect(last.run([add(1)])).rejects.toThrow('no such table')
  await last.close()
  const root = await navigator.storage.getDirectory()
  await expect(root.getDirectoryHandle('damaged')).rejects.toThrow('not be found')
})

test('any number of people can have signed in on one phone', async () => {
  const phone = await openBrowserPhone()
  // More than the 20 places that the worker reserves at first: the pool has to grow while
  // databases are opened.
  for (let person = 0; person < 25; person++) {
    const database = await phone.openDatabase(`${file}-${person}`)
    await database.run([{ sql: 'CREATE TABLE row (number)' }, add(1)])
    await database.close()
  }
  expect(await rowsOf(phone)).toEqual([1, 2])
})

const written: number[] = []

test('a newer window takes over in the midst of work: what was answered is kept, the rest refused', async () => {
  const older = await openBrowserPhone()
  const database = await older.openDatabase(file)
  // Rows 1 and 2 are still there, and the numbers counted up from 0 would collide with them.
  await database.run([{ sql: 'DELETE FROM row' }])
  const work = (async () => {
    for (let number = 0; ; number++) {
      await database.run([add(number)])
      // Reached after the answer, so the list holds just what the worker has confirmed.
      written.push(number)
    }
  })()
  // Caught from the start, as the loop can end by nothing but a failure, which may come before
  // anyone awaits it.
  const refusal = work.catch(String)
  await expect.poll(() => written.length).toBeGreaterThan(10)
  older.storage.set('note', 'older')
  const newer = await openBrowserPhone()
  await older.replaced
  expect(await refusal).toContain('another window')
  // Equal in both directions: no confirmed row is missing, and none was stored whose answer got
  // lost, because the older window lets open requests finish before its worker ends.
  expect(await rowsOf(newer)).toEqual(written)
  await database.close()
  // Changes the older window's own copy, but not what is stored.
  older.storage.set('note', 'too late')
  newer.storage.set('other', '1')
  // Settings are read once, at opening, so it takes another phone to see what was really stored.
  const newest = await openBrowserPhone()
  expect([newest.storage.get('note'), newest.storage.get('other')]).toEqual(['older', '1'])
})

test('of several windows that start at once, one gets the databases', async () => {
  const replaced: number[] = []
  const windows = await Promise.all(
    [0, 1, 2, 3, 4].map(async index => {
      const phone = await openBrowserPhone()
      void phone.replaced.then(() => replaced.push(index))
      return phone
    }),
  )
  // Which of the five wins is left open. Those overtaken while starting still resolve, or the list
  // of windows would fail as a whole.
  await expect.poll(() => replaced).toHaveLength(4)
  const active = windows.find((_, index) => !replaced.includes(index))!
  expect(await rowsOf(active)).toEqual(written)
})

test('a window that the phone freezes keeps its databases from nobody, and goes on with them later', async () => {
  const phone = await openBrowserPhone()
  const database = await phone.openDatabase(file)
  const refusal = database.run([{ sql: 'SELECT 1' }]).catch(String)
  document.dispatchEvent(new Event('freeze'))
  expect(await refusal).toContain('stopped')
  const locks = async () => (await navigator.locks.query()).held!.map(({ name }) => name)
  await expect.poll(locks).not.toContain('zelmar databases')
  document.dispatchEvent(new Event('resume'))
  // The handle from before the freeze still works: the new worker opens the file again at the
  // first request.
  expect((await database.run([{ sql: 'SELECT count(*) FROM row' }]))[0]!.rows).toEqual([[written.length]])
})

test('a database that the browser has dropped while the page was frozen isn’t taken for an empty one', async () => {
  const phone = await openBrowserPhone()
  const database = await phone.openDatabase(`dropped-${file}`)
  await database.run([{ sql: 'CREATE TABLE row (number)' }])
  document.dispatchEvent(new Event('freeze'))
  const root = await navigator.storage.getDirectory()
  // Removes every database in the pool, so tests that need the earlier rows must come before this
  // one.
  const drop = () => root.removeEntry('.opfs-sahpool', { recursive: true })
  await expect.poll(() => drop().then(() => 'done', String)).toBe('done')
  document.dispatchEvent(new Event('resume'))
  // Asked twice, because a first refusal that left an empty file behind would let the second try
  // find it.
  for (let time = 0; time < 2; time++) await expect(database.run([add(1)])).rejects.toThrow('SQLITE_CORRUPT')
})

test('files are written whole, replaced by moves, and never leave their place', async () => {
  const { files } = await openBrowserPhone()
  const path = (name: string) => `${files.supportDirectory}/${name}`
  const text = async (name: string) => (await files.read(path(name))).text()
  await files.write(path('a/一 1.txt'), new TextEncoder().encode('old'))
  await files.write(path('b/new.txt'), new Blob(['new!']).stream())
  await files.move(path('b/new.txt'), path('a/一 1.txt'))
  expect(await text('a/一 1.txt')).toBe('new!')
  // The four bytes of "new!", under the target's path alone: the move replaced the old file and
  // left no second one.
  expect(await files.list(files.supportDirectory)).toEqual([{ path: path('a/一 1.txt'), size: 4 }])
  expect(await files.exists(path('b/new.txt'))).toBe(false)
  expect(await files.exists(path('a'))).toBe(false)

  const broken = new ReadableStream({ pull: controller => controller.error(new Error('cut off')) })
  await expect(files.write(path('c/half'), broken)).rejects.toThrow('cut off')
  // The stream has already failed above, so the message is left open. What counts is that the
  // former content survives.
  await expect(files.write(path('a/一 1.txt'), broken)).rejects.toThrow()
  expect(await files.exists(path('c/half'))).toBe(false)
  expect(await text('a/一 1.txt')).toBe('new!')

  expect(await files.exists(path('b/../a/一 1.txt'))).toBe(false)
  await expect(files.write(path('../../outside'), new Blob(['x']))).rejects.toThrow('No place for files')
  await files.delete(path('a/一 1.txt'))
  await expect(files.read(path('a/一 1.txt'))).rejects.toThrow()
  expect(await files.list(path('nothing'))).toEqual([])
})

test('connectivity tells of a new network, not of another speed', async () => {
  const connection = Object.assign(new EventTarget(), { type: 'wifi' })
  // Must be in place before listening starts, which is when the connection is looked up. Set on
  // the object itself, it can be deleted afterwards to uncover the browser's own.
  Object.defineProperty(navigator, 'connection', { value: connection, configurable: true })
  onTestFinished(() => void Reflect.deleteProperty(navigator, 'connection'))
  const phone = await openBrowserPhone()
  let reports = 0
  onTestFinished(phone.connectivity.listen(() => reports++))
  const counts = ['wifi', 'cellular', 'cellular', 'none', 'wifi'].map(type => {
    connection.type = type
    connection.dispatchEvent(new Event('change'))
    return reports
  })
  // Listening reports once by itself, and the first change keeps the type: 1. Cellular makes it 2,
  // its repetition adds nothing, and the way to none and back is left to the online and offline
  // events.
  expect(counts).toEqual([1, 2, 2, 2, 2])
})

test('connectivity reports at once, and the Android release gives the API level', async () => {
  const phone = await openBrowserPhone()
  const reports: boolean[] = []
  const cancel = phone.connectivity.listen(isOnline => reports.push(isOnline))
  dispatchEvent(new Event('offline'))
  cancel()
  dispatchEvent(new Event('online'))
  // One report from listening and one from the made-up event, which doesn't alter
  // `navigator.onLine`. The event after cancelling adds none.
  expect(reports).toEqual([navigator.onLine, navigator.onLine])
  // From 13 on it is the release plus 20, so 14 gives 34; 9 gives 28 by adding 19. Releases 12 and
  // 8 have two levels each, told apart by the minor number.
  expect(['14.0.0', '12.1', '12', '8.1.0', '8.0', '9'].map(sdkOfRelease)).toEqual([34, 32, 31, 27, 26, 28])
})

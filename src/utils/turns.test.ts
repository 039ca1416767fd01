import { expect, test } from 'vitest'
import { pause } from './pause'
import { Lanes, Turns } from './turns'

test('quick work waits for slow work before it, also when that fails', async () => {
  const turns = new Turns()
  const done: string[] = []
  const slow = turns.take(async () => {
    await pause(10)
    done.push('slow')
    throw new Error('broken')
  })
  const quick = turns.take(() => done.push('quick'))

  await turns.settled
  expect(done).toEqual(['slow', 'quick'])
  await expect(slow).rejects.toThrow('broken')
  expect(await quick).toBe(2)
})

test('a few run at a time; what was asked for last comes next, and a failure makes room, too', async () => {
  const lanes = new Lanes(2)
  const begun: string[] = []
  const ends: (() => void)[] = []
  const ask = (key: string) =>
    lanes.take(key, () => {
      begun.push(key)
      return new Promise<void>((_, fail) => ends.push(() => fail(new Error(key))))
    })
  const asked = Promise.allSettled(['a', 'b', 'c', 'd', 'e'].map(ask))
  lanes.hurry('c')
  for (let count = 2; count <= 5; count++) {
    await expect.poll(() => begun.length).toBe(count)
    ends[count - 2]!()
  }
  ends[4]!()
  await asked
  expect(begun).toEqual(['a', 'b', 'c', 'e', 'd'])
})

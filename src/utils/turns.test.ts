import { expect, test } from 'vitest'
import { pause } from './pause'
import { Turns } from './turns'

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

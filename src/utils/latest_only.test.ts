import { expect, test } from 'vitest'
import { latestOnly } from './latest_only'

test('who asks during a reading shares the next one, which sees all that was written before', async () => {
  let written = 0
  let readings = 0
  const read = latestOnly(async () => {
    readings++
    const seen = written
    await new Promise(resolve => setTimeout(resolve))
    if (seen === 2) throw new Error('unreadable')
    return seen
  })
  const results = []
  for (written = 1; written <= 5; written++) results.push(read())
  expect(await Promise.all(results)).toEqual([1, 6, 6, 6, 6])
  expect(readings).toBe(2)

  written = 2
  const failed = read()
  written = 3
  const next = read()
  await expect(failed).rejects.toThrow('unreadable')
  expect(await next).toBe(3)
})

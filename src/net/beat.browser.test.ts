import { expect, test, vi } from 'vitest'
import { startBeat } from './beat'

test('a beat runs in a worker until it is stopped', async () => {
  const run = vi.fn<() => void>()
  const stop = startBeat(run, 5)
  await vi.waitFor(() => expect(run.mock.calls.length).toBeGreaterThan(2))
  stop()
  const count = run.mock.calls.length
  await new Promise(resolve => setTimeout(resolve, 50))
  expect(run.mock.calls.length).toBeLessThanOrEqual(count + 1)
})

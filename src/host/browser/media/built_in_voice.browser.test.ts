import { afterEach, expect, test, vi } from 'vitest'
import { synthesize } from './built_in_voice'

afterEach(() => void vi.unstubAllGlobals())

test('a voice that the network kept away speaks the next text', async () => {
  const settings = { rate: 0.5, pitch: 1 }
  const { Worker } = globalThis
  vi.stubGlobal('Worker', function lost() {
    return new Worker('/lost.js', { type: 'module' })
  })
  await expect(synthesize('你好', settings)).rejects.toThrow('could not be loaded')
  vi.unstubAllGlobals()
  expect((await synthesize('你好', settings)).file.size).toBeGreaterThan(1000)
})

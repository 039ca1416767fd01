import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { MemoryPhone } from '../../memory/memory_phone'
import { open } from './object_storage'

/** What becomes of each request in turn: the status of its reply, or 0 when the network cuts it off. */
let replies: number[]

class Request {
  upload = {}
  status = 0
  onerror = () => {}
  onloadend = () => {}
  open() {}
  send() {
    this.status = replies.shift()!
    if (!this.status) this.onerror()
    this.onloadend()
  }
}

beforeEach(() => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  vi.stubGlobal('XMLHttpRequest', Request)
})
afterEach(() => {
  vi.useRealTimers()
  vi.unstubAllGlobals()
})

test.each([
  ['outlasts a change of network', [0, 0, 200], true],
  ['fails without a network', [0, 0, 0], false],
  ['that is refused isn’t repeated', [403], false],
])('an upload %s', async (_, given, isSent) => {
  replies = [...given, 200]
  const { files } = new MemoryPhone()
  await files.write('/voice', new Uint8Array(1))
  const tokenJson = { url: 'https://storage', id: 'grant', secret: 'secret' }
  const sent = open({ files, emit() {} }).putObject({ objectName: 'd/voice', path: '/voice', tokenJson })
  await vi.advanceTimersByTimeAsync(10_000)
  expect([await sent, replies]).toEqual([isSent, [200]])
})

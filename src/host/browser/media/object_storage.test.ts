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

async function sendVoice(bytes: number) {
  const { files } = new MemoryPhone()
  await files.write('/voice', new Uint8Array(bytes))
  const tokenJson = { url: 'https://storage', id: 'grant', secret: 'secret' }
  return open({ files, emit() {} }).putObject({ objectName: 'd/voice', path: '/voice', tokenJson })
}

test.each([
  ['outlasts a change of network', [0, 0, 200], true],
  ['fails without a network', [0, 0, 0], false],
  ['that is refused isn’t repeated', [403], false],
])('an upload %s', async (_, given, isSent) => {
  replies = [...given, 200]
  const sent = sendVoice(1)
  await vi.advanceTimersByTimeAsync(10_000)
  expect([await sent, replies]).toEqual([isSent, [200]])
})

/** The phone takes all of a voice at once. It leaves at 10 kB a second, of which the browser hears only the end. */
class SlowRequest extends Request {
  override upload: { onprogress?: (event: object) => void } = {}
  #end?: ReturnType<typeof setTimeout>
  override send({ size } = new Blob()) {
    setTimeout(() => this.upload.onprogress?.({ loaded: size }), 100)
    this.#end = setTimeout(() => super.send(), size / 10)
  }
  abort() {
    clearTimeout(this.#end)
    this.onloadend()
  }
}

test('a voice of 15 seconds arrives, however slow the network', async () => {
  vi.stubGlobal('XMLHttpRequest', SlowRequest)
  replies = [200]
  const sent = sendVoice(15 * 32_000)
  await vi.advanceTimersByTimeAsync(100_000)
  expect(await sent).toBe(true)
})

import { afterEach, expect, test, vi } from 'vitest'
import { soon } from '../testing/waiting'
import { PushConnection } from './push_connection'
import type { FromHolder, ToHolder } from './push_holder'

afterEach(() => void vi.unstubAllGlobals())

test('what is still on its way when a connection is ended is nobody’s any more', async () => {
  const told: ToHolder[] = []
  let tellPage!: (data: FromHolder) => void
  class FakeWorker {
    onmessage!: (event: { data: FromHolder }) => void
    constructor() {
      tellPage = data => this.onmessage({ data })
    }
    postMessage = (message: ToHolder) => told.push(message)
    terminate() {}
  }
  vi.stubGlobal('Worker', FakeWorker)

  const handled: string[] = []
  const identity = { clientId: 'c', userName: 'u', password: 'p' }
  const handle = async (message: string) => {
    handled.push(message)
    return true
  }
  const connection = new PushConnection('ws://127.0.0.1:1', identity, handle, () => handled.push('connected'))
  tellPage('connected')
  tellPage([[1, 'in time']])
  await soon(() => expect(told).toContainEqual({ done: [1] }))
  connection.end()
  tellPage('connected')
  tellPage([[2, 'late']])
  tellPage('ended')
  await connection.ended
  expect(handled).toEqual(['connected', 'in time'])
})

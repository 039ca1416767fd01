import { createServer, type IncomingMessage, type ServerResponse } from 'node:http'
import type { AddressInfo } from 'node:net'
import { afterAll, beforeAll, beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { SSEClient, type SSEModel } from './sse_client'

let answer: (response: ServerResponse, request: IncomingMessage) => void
const server = createServer((request, response) => answer(response, request))
let address: string

beforeAll(async () => {
  await new Promise<void>(resolve => server.listen(0, '127.0.0.1', () => resolve()))
  address = `http://127.0.0.1:${(server.address() as AddressInfo).port}/`
})
beforeEach(() => void vi.spyOn(console, 'log').mockImplementation(() => {}))
afterAll(() => server.close().closeAllConnections())

/** All that a subscription reports until it is done. */
function collect(url = address, hear?: (event: SSEModel) => void) {
  const seen: unknown[] = []
  return new Promise<unknown[]>(resolve => {
    SSEClient.subscribeToSSE(
      { text: '你好' },
      { Authorization: 't' },
      {
        onEvent(model) {
          seen.push([model.id, model.event, model.data])
          hear?.(model)
        },
        onError: error => seen.push(error),
        onDone: () => resolve(seen),
      },
      url,
    )
  })
}

test.each([
  ['event: replyChat\ndata: {"a":1}\n\n', [['', 'replyChat', ' {"a":1}\n']]],
  ['id:7\r\ndata:a\r\n: comment\r\nretry: 5\r\ndata:b\r\n\r\n', [['7', '', 'a\nb\n']]],
  ['data\revent: 你好\r\rdata: never ended', [['', '你好', '\n']]],
  ['{"code":26010,"msg":"busy"}', ['{"code":26010,"msg":"busy"}']],
  ['data:a\u2028b\n\n', [['', '', 'a\u2028b\n']]],
  ['odd: x\nevent:close\n\n', ['odd: x', ['', 'close', '']]],
  ['', []],
])('%j is read alike whole, byte by byte and from a failure reply', async (body, expected) => {
  answer = response => response.end(body)
  expect(await collect()).toEqual(expected)
  answer = async response => {
    response.writeHead(500)
    for (const byte of Buffer.from(body)) {
      response.write(Buffer.of(byte))
      await new Promise(setImmediate)
    }
    response.end()
  }
  expect(await collect()).toEqual(expected)
})

test('a connection that fails is an error, then the end', async () => {
  expect(await collect('http://127.0.0.1:1/')).toEqual([expect.any(Error)])
  answer = response => {
    response.write('event:chat\n\n')
    setTimeout(() => response.destroy(), 5)
  }
  expect(await collect()).toEqual([['', 'chat', ''], expect.any(Error)])
})

test('an answer may be long, but not silent for half a minute', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  onTestFinished(() => void vi.useRealTimers())
  let write!: (text: string) => void
  answer = response => (write = text => response.write(text))
  const heard = vi.fn<(event: SSEModel) => void>()
  const seen = collect(address, heard)
  for (const count of [1, 2, 3]) {
    await vi.waitFor(() => write(`event:${count}\n\n`))
    await vi.waitFor(() => expect(heard).toHaveBeenCalledTimes(count))
    vi.advanceTimersByTime(25_000)
  }
  vi.advanceTimersByTime(5000)
  expect(await seen).toEqual([...[1, 2, 3].map(count => ['', `${count}`, '']), expect.any(Error)])
})

test('cancelling ends the request and reports nothing more', async () => {
  const reports: string[] = []
  const closed = new Promise(resolve => {
    answer = (response, request) => {
      expect(request.headers).toMatchObject({
        authorization: 't',
        'content-type': expect.stringMatching(/^text\/plain/),
      })
      response.on('close', resolve).write('event:chat\n\nevent:late\n\n')
    }
  })
  const cancel = SSEClient.subscribeToSSE(
    {},
    { Authorization: 't' },
    {
      onEvent: ({ event }) => {
        reports.push(event)
        cancel()
      },
      onError: () => reports.push('error'),
      onDone: () => reports.push('done'),
    },
    address,
  )
  await closed
  await new Promise(resolve => setTimeout(resolve, 10))
  expect(reports).toEqual(['chat'])
})

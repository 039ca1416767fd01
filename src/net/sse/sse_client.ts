import type { Cancel } from '../../eventbus/event_bus'
import type { JsonMap } from '../../model/json'
import { deadline, longestStandstill } from '../../utils/deadline'

/** One server-sent event. */
export class SSEModel {
  id = ''
  event = ''
  /** Each of its lines ends with a line feed. */
  data = ''
}

export interface SSEListener {
  onEvent(event: SSEModel): void
  /** A line that belongs to no event, such as a refusal in JSON; or an `Error` of the connection. */
  onError(error: unknown): void
  /** Nothing more will come: the reply has ended, or its connection failed. */
  onDone(): void
}

export const SSEClient = {
  /** Posts `body` and reads the reply as events, whatever its status. Cancelling ends the request, silently. */
  subscribeToSSE(
    body: JsonMap,
    headers: Record<string, string>,
    listener: SSEListener,
    address: string,
  ): Cancel {
    console.log('--SUBSCRIBING TO SSE---')
    const abort = new AbortController()
    void read(address, { method: 'POST', headers, body: JSON.stringify(body) }, listener, abort)
    return () => abort.abort()
  },
}

async function read(address: string, request: RequestInit, listener: SSEListener, abort: AbortController) {
  const { signal } = abort
  const fail = (error: unknown) => {
    console.log('---ERROR---', error)
    listener.onError(error)
  }
  const standstill = deadline(longestStandstill, () => {
    abort.abort()
    fail(new Error('Nothing comes any more'))
    listener.onDone()
  })
  let current = new SSEModel()
  try {
    const { body } = await fetch(address, { ...request, signal })
    for await (const line of linesOf(body, standstill.putOff)) {
      if (signal.aborted) return
      if (line === '') {
        listener.onEvent(current)
        current = new SSEModel()
      } else if (!addLine(current, line)) fail(line)
    }
  } catch (error) {
    if (!signal.aborted) fail(error)
  } finally {
    standstill.cancel()
  }
  if (!signal.aborted) listener.onDone()
}

/** False when the line is none of an event's. */
function addLine(event: SSEModel, line: string): boolean {
  // With "s", since a text may hold U+2028, which ends lines elsewhere.
  const [, field, value = ''] = /^([^:]*):? ?(.*)$/s.exec(line)!
  if (field === 'event') event.event = value
  else if (field === 'id') event.id = value
  // A space after the colon is part of the data.
  else if (field === 'data') event.data += `${line.slice('data:'.length)}\n`
  else return field === '' || field === 'retry'
  return true
}

async function* linesOf(body: ReadableStream<Uint8Array<ArrayBuffer>> | null, didReceive: () => void) {
  if (!body) return
  let rest = ''
  let isAfterReturn = false
  for await (const text of body.pipeThrough(new TextDecoderStream())) {
    didReceive()
    // "\r\n" ends one line, also when it arrives in two pieces.
    const lines = (rest + (isAfterReturn ? text.replace(/^\n/, '') : text)).split(/\r\n|\r|\n/)
    isAfterReturn = text.endsWith('\r')
    rest = lines.pop()!
    yield* lines
  }
  if (rest) yield rest
}

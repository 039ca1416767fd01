import type { IncomingMessage, ServerResponse } from 'node:http'

export class TooLong extends Error {}

export async function readBody(request: IncomingMessage, longest: number): Promise<Buffer> {
  const pieces: Buffer[] = []
  let length = 0
  for await (const piece of request as AsyncIterable<Buffer>) {
    length += piece.length
    if (length > longest) throw new TooLong()
    pieces.push(piece)
  }
  return Buffer.concat(pieces)
}

export function sendJson(response: ServerResponse, json: string) {
  response.setHeader('Content-Type', 'application/json; charset=utf-8')
  response.end(json)
}

/** Each event goes out as it is made; the first one decides whether there is a stream at all. */
export async function sendEvents(
  response: ServerResponse,
  events: AsyncGenerator<[string, unknown]>,
  toText: (data: unknown) => string,
) {
  for await (const [event, data] of events) {
    // The answer is finished all the same: the phone finds it when it comes back.
    if (response.destroyed) continue
    if (!response.headersSent) response.writeHead(200, { 'Content-Type': 'text/event-stream; charset=utf-8' })
    response.write(`event: ${event}\ndata: ${toText(data)}\n\n`)
  }
  response.end()
}

/**
 * Whether a request comes from the app that is served here, or from a page on that other port of this machine. Any other
 * page that is open in the browser could sign in as anybody. What no page has sent has no origin. A window that a page
 * opens names that page in its address, since it tells it the user's choice.
 */
export function isWelcome({ headers, url = '/' }: IncomingMessage, otherPort?: () => number | undefined) {
  const { host = '' } = headers
  const opener = new URL(url, 'http://localhost').searchParams.get('origin')
  return [headers.origin, opener].every(origin => !origin || isOurs(origin, host, otherPort))
}

function isOurs(origin: string, host: string, otherPort?: () => number | undefined) {
  const [page, port = ''] = /^http:\/\/(?:localhost|127\.0\.0\.1)(?::(\d+))?$/.exec(origin) ?? []
  const [, ownPort = ''] = host.split(':')
  return page !== undefined && [ownPort, String(otherPort?.())].includes(port)
}

/** The app may be served from elsewhere than it asks. */
export function allowOrigin(response: ServerResponse, origin: string) {
  response.setHeader('Access-Control-Allow-Origin', origin)
  response.setHeader('Vary', 'Origin')
  response.setHeader('Access-Control-Allow-Methods', 'GET, HEAD, POST, PUT')
  response.setHeader(
    'Access-Control-Allow-Headers',
    'authorization, platform, version, appname, localename, content-type, range',
  )
  response.setHeader('Access-Control-Expose-Headers', 'date, server, content-length, content-range')
  response.setHeader('Access-Control-Max-Age', '3600')
}

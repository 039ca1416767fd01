import type { IncomingMessage, ServerResponse } from 'node:http'
import { pipeline } from 'node:stream/promises'
import { setTimeout as wait } from 'node:timers/promises'
import { objectSignature } from '../src/utils/object_signature'
import { type Controls, isFailure } from './controls'
import { grantLifetime, grants, readGrants } from './grants'
import type { Sandbox } from './sandbox'

/** Objects lie at the root, beside the app: an address that ends in a key is also where phones cache it. */
export const isObjectRequest = ({ method }: IncomingMessage, { pathname, searchParams }: URL) =>
  method === 'PUT' ||
  ((method === 'GET' || method === 'HEAD') && (searchParams.has('sig') || pathname.startsWith('/d/')))

interface ObjectRequest {
  request: IncomingMessage
  response: ServerResponse
  url: URL
  sandbox: Sandbox
  controls: Controls
}

export async function serveObject({ request, response, url, sandbox, controls }: ObjectRequest) {
  const key = url.pathname.split('/').slice(1).map(decodeSegment).join('/')
  const isPut = request.method === 'PUT'
  const { headers } = request
  controls.record({ kind: isPut ? 'put' : 'get', path: `/${key}`, headers })

  // The phone tells a refusal of the storage from any other failure by this.
  response.setHeader('Server', 'AliyunOSS')
  const script = controls.take(`/${key}`)
  if (script?.delayMs) await wait(script.delayMs)
  if (script?.never) return
  if (script && (isFailure(script) || 'body' in script)) {
    return response.writeHead(script.httpStatus ?? 200).end(script.body)
  }

  if (!isAllowed(sandbox, key, url.searchParams, isPut)) return response.writeHead(403).end('Expired')
  if (isPut) {
    await sandbox.storage.receive(key, request, headers['content-type'] ?? 'application/octet-stream')
    return response.end()
  }
  const stored = sandbox.storage.get(key)
  if (!stored) return response.writeHead(404).end('No such key')

  response.setHeader('Content-Type', stored.type)
  response.setHeader('Accept-Ranges', 'bytes')
  // Whatever somebody uploaded, it must not run as a page of the app.
  response.setHeader('Content-Security-Policy', 'sandbox')
  response.setHeader('X-Content-Type-Options', 'nosniff')
  if (stored.tag) response.setHeader('ETag', stored.tag)
  if (stored.tag && headers['if-none-match'] === stored.tag) return response.writeHead(304).end()
  const isOther = headers['if-range'] !== undefined && headers['if-range'] !== stored.tag
  const range = isOther ? undefined : readRange(headers.range, stored.size)
  if (range === 'outside') {
    return response.writeHead(416, { 'Content-Range': `bytes */${stored.size}` }).end()
  }
  response.setHeader('Content-Length', range ? range.end - range.start + 1 : stored.size)
  if (range) {
    response.writeHead(206, { 'Content-Range': `bytes ${range.start}-${range.end}/${stored.size}` })
  }
  if (request.method === 'HEAD') return response.end()
  // The reader may have had enough, as players do when they seek.
  await pipeline(stored.read(range), response).catch(() => response.destroy())
}

/** A signed address is good until it says, with the credentials of a grant that covers the key. */
function isAllowed(sandbox: Sandbox, key: string, query: URLSearchParams, isPut: boolean): boolean {
  const { world, now } = sandbox.tools()
  const [id, expires] = [query.get('grant') ?? '', Number(query.get('expires'))]
  const upload = isPut ? grants(world).get(id) : undefined
  const grant = isPut ? upload : readGrants(world).get(id)
  if (!grant || expires < now || grant.createdAt + grantLifetime < now) return false
  if (upload && (upload.isUsed || !key.startsWith(`${upload.basePath}/`))) return false
  return query.get('sig') === objectSignature(grant.secret, key, expires)
}

function decodeSegment(segment: string): string {
  try {
    return decodeURIComponent(segment)
  } catch {
    return segment
  }
}

/** Of the forms a range may take, the three that browsers send: "0-99", "100-" and "-100". */
function readRange(
  header: string | undefined,
  size: number,
): { start: number; end: number } | 'outside' | undefined {
  const [, first = '', last = ''] = /^bytes=(\d*)-(\d*)$/.exec(header ?? '') ?? []
  if (!first && !last) return undefined
  const start = first ? Number(first) : Math.max(0, size - Number(last))
  const end = first && last ? Math.min(Number(last), size - 1) : size - 1
  return start > end ? 'outside' : { start, end }
}

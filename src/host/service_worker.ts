/// <reference lib="webworker" />
import { isAppFile, keepApp, serveApp } from './app_files'
import { PrivateFiles } from './browser/private_files'

declare const self: ServiceWorkerGlobalScope

const files = new PrivateFiles()
/** Never pages or scripts: a file may come from anybody. */
const shown = ['image', 'audio', 'video', '']

self.addEventListener('install', () => void self.skipWaiting())

// Not waited for: a worker that isn't active yet holds up all requests.
self.addEventListener('activate', () => void keepApp().catch(() => {}))

// Each page asks when it opens: it may have been opened before the worker, or around it.
self.addEventListener('message', event => {
  // Its own id, which no other interface tells a page.
  event.ports[0]?.postMessage((event.source as Client).id)
  event.waitUntil(Promise.all([self.clients.claim(), keepApp()]))
})

self.addEventListener('fetch', event => {
  const { request } = event
  const { origin, pathname } = new URL(request.url)
  const isFile = origin === location.origin && pathname.startsWith(`${files.supportDirectory}/`)
  if (isFile && shown.includes(request.destination) && request.mode !== 'navigate')
    event.respondWith(serve(pathname, request.headers.get('range')))
  else if (isAppFile(request)) event.respondWith(serveApp(request))
})

/** A private file, or the part that a player asks for. */
async function serve(pathname: string, range: string | null): Promise<Response> {
  let file: Blob
  try {
    file = await files.read(decodeURIComponent(pathname))
  } catch {
    return new Response(null, { status: 404 })
  }
  const headers = { 'accept-ranges': 'bytes', 'cache-control': 'no-store', 'content-type': file.type }
  const [, first = '', last = ''] = /^bytes=(\d*)-(\d*)$/.exec(range ?? '') ?? []
  if (!first && !last)
    return new Response(file, { headers: { ...headers, 'content-length': `${file.size}` } })
  const start = first ? Number(first) : Math.max(0, file.size - Number(last))
  const end = first && last ? Math.min(Number(last) + 1, file.size) : file.size
  if (start >= end)
    return new Response(null, { status: 416, headers: { 'content-range': `bytes */${file.size}` } })
  return new Response(file.slice(start, end, file.type), {
    status: 206,
    headers: {
      ...headers,
      'content-length': `${end - start}`,
      'content-range': `bytes ${start}-${end - 1}/${file.size}`,
    },
  })
}

/** A tap on a notification brings the app to the front. */
self.addEventListener('notificationclick', event => {
  event.notification.close()
  event.waitUntil(showApp())
})

async function showApp() {
  const pages = await self.clients.matchAll({ type: 'window', includeUncontrolled: true })
  // One that another window has replaced holds a lock called by its id.
  const { held = [] } = await navigator.locks.query()
  const isReplaced = ({ id }: Client) => held.some(({ name }) => name === id)
  // The user agreement is a page of its own.
  const app = pages.find(page => new URL(page.url).pathname === '/' && !isReplaced(page))
  await (app ? app.focus() : self.clients.openWindow('/'))
}

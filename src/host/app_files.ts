/** Both lists are written in by the build. In development nothing is kept. */
const [version = '', ...paths] = import.meta.env.PROD ? '%APP_FILES%'.split(' ') : []
/** The one file that holds all pictures, then the path of each with its first byte and the one behind its last. */
const [pictureFile = '', ...pictures] = import.meta.env.PROD ? '%PICTURES%'.split(' ') : []
const places = new Map(
  pictures.map(picture => {
    const [path = '', start, end] = picture.split(':')
    return [path, { start: Number(start), end: Number(end) }]
  }),
)
const page = '/'
/** A browser opens six connections to a server: the others are left to what the user is waiting for. */
const fetchesAtOnce = 3

/** The versions that are here: this one first, then the newest of the others. */
async function versions(): Promise<string[]> {
  const others = (await caches.keys()).filter(name => name !== version)
  return [version, ...others.reverse()]
}

/** Whether a page of that version is open. Each holds a lock that is called like its script. */
async function isInUse(name: string): Promise<boolean> {
  const cache = await caches.open(name)
  const { held = [] } = await navigator.locks.query()
  const scripts = await Promise.all(held.map(lock => cache.match(lock.name!)))
  return scripts.some(Boolean)
}

/** Whether a request is for the app itself, not for its data. */
export function isAppFile({ method, url }: Request): boolean {
  const { origin, pathname } = new URL(url)
  if (!version || method !== 'GET' || origin !== location.origin) return false
  return [page, ...paths].includes(pathname) || places.has(pathname) || pathname.startsWith('/assets/')
}

/** From the phone, without asking the server; what isn't here comes from there. */
export async function serveApp(request: Request): Promise<Response> {
  const { pathname } = new URL(request.url)
  for (const name of await versions()) {
    const file = await caches.match(pathname, { cacheName: name })
    if (file) return file
  }
  return fetch(request)
}

let keeping: Promise<void> | undefined

/** Fetches all that is missing of this version. What a lost network interrupts goes on at the next call. */
export const keepApp = (): Promise<void> => (keeping ??= keep().finally(() => (keeping = undefined)))

async function keep() {
  if (!version) return
  const cache = await caches.open(version)
  // The page comes last: it opens this version, which must be whole by then.
  if (await cache.match(page)) return
  const [database = '', ...others] = paths
  // A sign-in waits for it: until it's here, nothing else takes a part of the line.
  await keepFile(cache, database)
  const left = others.values()
  const keepTheRest = async () => {
    for (const path of left) await keepFile(cache, path)
  }
  await Promise.all(Array.from({ length: fetchesAtOnce }, keepTheRest))
  await unpackPictures(cache)
  await keepPage(cache)
  // The last one stays in any case: a page may just be opening.
  for (const name of (await versions()).slice(2)) if (!(await isInUse(name))) await caches.delete(name)
}

async function keepPage(cache: Cache) {
  const published = await fetch(page, { cache: 'no-cache' })
  const text = await published.text()
  const [, script = ''] = /<script[^>]* src="([^"]+)"/.exec(text) ?? []
  // The next build's would ask for files that aren't here, and not open without a network.
  if (!paths.includes(script)) throw new Error('Another build has been published')
  // What a first visit is to fetch early is here, and few starts need it.
  const withoutHints = text.replaceAll(/<link [^>]*data-first-visit[^>]*>/g, '')
  await cache.put(page, new Response(withoutHints, published))
}

/** Each under its own path, by which it is also found for as long as the next version isn't whole. */
async function unpackPictures(cache: Cache) {
  const all = await (await cache.match(pictureFile))!.blob()
  const unpack = ([path, { start, end }]: [string, { start: number; end: number }]) =>
    cache.put(path, new Response(all.slice(start, end, 'image/png')))
  await Promise.all(Array.from(places, unpack))
}

async function keepFile(cache: Cache, path: string) {
  if (await cache.match(path)) return
  // The name of an asset changes with its content: one of another version will do, or one that the page has loaded.
  const isAsset = path.startsWith('/assets/')
  const known = isAsset && (await caches.match(path))
  await (known
    ? cache.put(path, known)
    : cache.add(new Request(path, { cache: isAsset ? 'default' : 'no-cache' })))
}

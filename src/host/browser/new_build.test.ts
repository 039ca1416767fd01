import { expect, test, vi } from 'vitest'
import { until } from '../../testing/waiting'
import { followNewBuilds } from './new_build'

test('a page whose code is gone loads the new build once the user is back on the first screen', async () => {
  const reload = vi.fn<() => void>()
  const fetch = vi.fn<() => Promise<Response>>(async () => new Response('<script src="/assets/new.js">'))
  const page = new EventTarget()
  vi.stubGlobal('document', { querySelector: () => ({ getAttribute: () => '/assets/old.js' }) })
  vi.stubGlobal('location', { reload })
  vi.stubGlobal('fetch', fetch)
  vi.stubGlobal('addEventListener', page.addEventListener.bind(page))
  const screens = { open: ['home', 'composer'], watch: (changed: () => void) => (close = changed) }
  let close = () => {}
  let isSending = false
  followNewBuilds(screens as never, () => isSending)

  close()
  page.dispatchEvent(new Event('vite:preloadError'))
  await until(() => fetch.mock.settledResults[0]?.type === 'fulfilled')
  expect(reload).not.toHaveBeenCalled()
  screens.open.pop()
  isSending = true
  close()
  expect(reload).not.toHaveBeenCalled()
  isSending = false
  close()
  expect(reload).toHaveBeenCalledTimes(1)
  vi.unstubAllGlobals()
})

test('code that Chromium doesn’t ask for again after a failure comes by one reload, once the server answers', async () => {
  const reload = vi.fn<() => void>()
  let page: EventTarget
  const session = new Map<string, string>()
  let isOnline = false
  vi.stubGlobal('document', { querySelector: () => ({ getAttribute: () => '/assets/own.js' }) })
  vi.stubGlobal('location', { reload })
  vi.stubGlobal('fetch', async () =>
    isOnline
      ? new Response('<script src="/assets/own.js">')
      : Promise.reject(new TypeError('Failed to fetch')),
  )
  vi.stubGlobal('sessionStorage', {
    getItem: (key: string) => session.get(key),
    setItem: (key: string, value: string) => session.set(key, value),
  })
  const start = () => {
    page = new EventTarget()
    vi.stubGlobal('addEventListener', page.addEventListener.bind(page))
    followNewBuilds({ open: ['home'], watch: () => () => {} })
  }
  const fail = async (file = 'chat') => {
    const payload = new TypeError(`Failed to fetch dynamically imported module: /assets/${file}.js`)
    page.dispatchEvent(Object.assign(new Event('vite:preloadError'), { payload }))
    await new Promise(resolve => setTimeout(resolve, 20))
    return reload.mock.calls.length
  }
  start()
  expect(await fail()).toBe(0)
  isOnline = true
  expect(await fail()).toBe(1)
  // What both need is really missing.
  for (const file of ['home', 'chat', 'home']) {
    start()
    await fail(file)
    expect(await fail(file)).toBe(2)
  }
  vi.unstubAllGlobals()
})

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
  followNewBuilds(screens as never)

  close()
  page.dispatchEvent(new Event('vite:preloadError'))
  await until(() => fetch.mock.settledResults[0]?.type === 'fulfilled')
  expect(reload).not.toHaveBeenCalled()
  screens.open.pop()
  close()
  expect(reload).toHaveBeenCalledTimes(1)
  vi.unstubAllGlobals()
})

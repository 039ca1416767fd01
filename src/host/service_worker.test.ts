import { expect, onTestFinished, test, vi } from 'vitest'

test.each([
  [['replaced', '/user_agreement.html', '/'], '/'],
  [['replaced', '/user_agreement.html'], 'a new window at /'],
])('with %j open, a tap on a notification leads to %s', async (windows, expected) => {
  const hearers = new Map<string, (event: unknown) => void>()
  const shown: string[] = []
  const pages = windows.map(id => ({
    id,
    url: new URL(id === 'replaced' ? '/' : id, 'https://app.example.com').href,
    focus: async () => void shown.push(id),
  }))
  vi.resetModules()
  onTestFinished(() => void vi.unstubAllGlobals())
  vi.stubGlobal('location', new URL('https://app.example.com/service_worker.js'))
  const held = ['/assets/app.js', 'replaced'].map(name => ({ name }))
  vi.stubGlobal('navigator', { locks: { query: async () => ({ held }) } })
  vi.stubGlobal('self', {
    addEventListener: (type: string, hear: (event: unknown) => void) => hearers.set(type, hear),
    clients: {
      matchAll: async () => pages,
      openWindow: async (path: string) => void shown.push(`a new window at ${path}`),
    },
  })
  await import('./service_worker')
  const done = new Promise(waitUntil =>
    hearers.get('notificationclick')!({ notification: { close() {} }, waitUntil }),
  )
  await done
  expect(shown).toEqual([expected])
})

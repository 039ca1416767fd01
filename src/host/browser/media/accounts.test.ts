import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { configuration } from '../../../utils/configuration'
import { open } from './accounts'

const chooser = { closed: false }
const messages = new EventTarget()

beforeEach(() => {
  vi.useFakeTimers()
  chooser.closed = false
  vi.stubGlobal('window', { open: () => chooser })
  vi.stubGlobal('location', { origin: 'https://app.example' })
  vi.stubGlobal('addEventListener', messages.addEventListener.bind(messages))
  vi.stubGlobal('removeEventListener', messages.removeEventListener.bind(messages))
})
afterEach(() => {
  vi.useRealTimers()
  vi.unstubAllGlobals()
})

const arrive = (email: string) => {
  const { origin } = new URL(configuration.apiOrigin)
  messages.dispatchEvent(Object.assign(new Event('message'), { source: chooser, origin, data: { email } }))
}

test.each([
  { choice: 'ming@example.com', chosen: 'an account is chosen, and the window is seen to close first' },
  { choice: '', chosen: 'the window is closed without a choice' },
])('$chosen', async ({ choice }) => {
  const answer = open().choose({ provider: 'google' })
  vi.advanceTimersByTime(1000)
  chooser.closed = true
  vi.advanceTimersByTime(300)
  if (choice) arrive(choice)
  vi.advanceTimersByTime(300)
  expect((await answer).email).toBe(choice)
})

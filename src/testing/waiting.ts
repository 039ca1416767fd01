import { vi } from 'vitest'

/** Left alone, vitest gives up after a second, which a busy machine may need for nothing at all. */
const patiently = { timeout: 20_000, interval: 20 }

/** Tries `check` until it doesn't throw. */
export const soon = <T>(check: () => T | Promise<T>) => vi.waitFor(check, patiently)

/** Asks `isSo` until it says yes. */
export const until = <T>(isSo: () => T | Promise<T>) => vi.waitUntil(isSo, patiently)

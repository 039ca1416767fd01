import { afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { MemoryPhone } from '../../host/memory/memory_phone'
import { AccountsRun } from '../../testing/accounts_run'
import { play, useOwnClock } from '../../testing/clock'

const onceFailed = [
  // The news of a group's change came, but no reply did: the group stayed as it was.
  443726142, 554721980,
  // The connection returned between two accounts, and groups were looked for without a database.
  100222030, 191374806,
  // A sign-out closed the database under a group that was being brought up to date.
  710424642, 395155894,
  // A request that was still open from before a sign-out hid that its message had arrived.
  11477960,
]
const runs = Number(process.env.RUNS ?? 20)
/** The first run begins with nothing loaded, so it is always the same one. */
const firstSeed = 1
const seeds = process.env.SEED
  ? [firstSeed, Number(process.env.SEED)]
  : [firstSeed, ...onceFailed, ...Array.from({ length: runs }, () => Math.floor(Math.random() * 1e9))]

// SQLite takes real time to load, during which the test's clock would run on.
beforeAll(() => new MemoryPhone().openDatabase('first'))
beforeEach(useOwnClock)
afterEach(() => {
  vi.useRealTimers()
  vi.restoreAllMocks()
})

const longestRun = 30_000

test.each(seeds)(
  'each account ends with what is its own, all of it, and nothing else (SEED=%i)',
  seed =>
    play(
      AccountsRun.perform(seed, (user, found, expected) => {
        expect({ user, ...found }).toEqual({ user, ...expected })
      }),
    ),
  longestRun,
)

/** Known before anything else is ready. The server may see it differently. */
export const mayBeSignedIn = () => (localStorage.getItem('token') ?? '""') !== '""'

const begin = () => new Worker(new URL('./database_worker.ts', import.meta.url), { type: 'module' })

/**
 * SQLite takes longest to be ready. So a start begins with it, before the app's own code has run; but a first visit with
 * the sign-in page, since both have yet to be fetched.
 */
let early = mayBeSignedIn() ? begin() : undefined
// Whoever takes it later begins anew, and hears what is wrong.
if (early) early.onerror = () => (early = undefined)

/** The worker in which SQLite runs, which nobody else has. */
export function databaseWorker(): Worker {
  const worker = early ?? begin()
  early = undefined
  return worker
}

/** Known before anything else is ready. The server may see it differently. */
export const mayBeSignedIn = () => (localStorage.getItem('token') ?? '""') !== '""'

const begin = () => new Worker(new URL('./database_worker.ts', import.meta.url), { type: 'module' })

/**
 * SQLite takes longest to be ready. So a start begins with it, before the app's own code has run; but a first visit with
 * the sign-in page, since both have yet to be fetched.
 */
let early: Worker | undefined
try {
  if (mayBeSignedIn()) early = begin()
  // Whoever takes it later begins anew, and hears what is wrong.
  if (early) early.onerror = () => (early = undefined)
} catch {
  // A page that may store nothing fails when the app starts, which can tell the user.
}

/** The worker in which SQLite runs, which nobody else has. */
export function databaseWorker(): Worker {
  const worker = early ?? begin()
  early = undefined
  return worker
}

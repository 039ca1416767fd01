import type { Cancel } from '../eventbus/event_bus'

/** Like `setInterval`, but in time also while the page is hidden. */
export function startBeat(run: () => void, milliseconds: number): Cancel {
  if (typeof Worker === 'undefined') {
    const timer = setInterval(run, milliseconds)
    return () => clearInterval(timer)
  }
  const worker = new Worker(new URL('./beat_worker.ts', import.meta.url), { type: 'module' })
  worker.onmessage = run
  worker.postMessage(milliseconds)
  return () => worker.terminate()
}

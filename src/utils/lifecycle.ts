import type { Cancel } from '../eventbus/event_bus'
import type { AppLifecycleState } from '../model/enum/app_state'

const leaving: AppLifecycleState[] = ['inactive', 'hidden', 'paused']

export const isInFront = (): boolean => !globalThis.document?.hidden

/**
 * Tells when the user leaves the app and returns. Losing only the focus doesn't count: a file picker takes it, too.
 */
export function listenToLifecycle(hear: (state: AppLifecycleState) => void): Cancel {
  const { document } = globalThis
  // Screens are also run without anything to see.
  if (!document) return () => {}
  const report = () => (isInFront() ? hear('resumed') : leaving.forEach(hear))
  document.addEventListener('visibilitychange', report)
  return () => document.removeEventListener('visibilitychange', report)
}

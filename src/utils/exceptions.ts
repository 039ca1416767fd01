import { eventBus } from '../eventbus/event_bus'
import { ExceptionEvent } from '../eventbus/events'
import { FormatError } from '../model/json'

/** For errors that were caught only so that other work could go on. */
export function fireException(error: unknown) {
  const text = String(error)
  // Chromium's stack begins with the error's text.
  const stack = error instanceof Error ? error.stack?.replace(`${text}\n`, '') : null
  eventBus.fire(new ExceptionEvent(`${text}\n${stack}`))
}

/** Reads the entries of a list. Those that can't be read are left out; the first of them is reported. */
export function readableOf<T>(entries: unknown[], read: (entry: unknown) => T): T[] {
  let isReported = false
  return entries.flatMap(entry => {
    try {
      return [read(entry)]
    } catch (error) {
      if (!(error instanceof FormatError)) throw error
      if (!isReported) fireException(error)
      isReported = true
      return []
    }
  })
}

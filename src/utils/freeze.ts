import { pause } from './pause'

/** In milliseconds. Time stands still for a frozen app, so it hardly tries more than twice. */
const retryPause = 1000

/** Whether something failed because the phone has stopped the app for a while, as it does in the background. */
const isFrozen = (error: unknown) => error instanceof DOMException && error.name === 'AbortError'

/**
 * Does work in the database that can be repeated: once more when the phone had taken the database away, which may have
 * been before or after the work was done.
 */
export async function afterFreeze<Result>(work: () => Promise<Result>): Promise<Result> {
  for (;;) {
    try {
      return await work()
    } catch (error) {
      if (!isFrozen(error)) throw error
      await pause(retryPause)
    }
  }
}

import { showErrorSnackBar } from './message'

/**
 * Runs work that its starter must not start twice: `owner[flag]` is up meanwhile, and goes down however the work
 * ends. While it is up, a second call does nothing. Work that throws is said to the user as `failureText`; the error
 * goes on to whoever waits, or to the app's error reports.
 */
export async function runBusy<Flag extends string, Result>(
  owner: { [K in Flag]: boolean },
  flag: Flag,
  work: () => Promise<Result>,
  failureText = '操作失败，请重试',
): Promise<Result | undefined> {
  if (owner[flag]) return undefined
  owner[flag] = true
  try {
    return await work()
  } catch (error) {
    showErrorSnackBar(failureText)
    throw error
  } finally {
    owner[flag] = false
  }
}

import type { Outcome } from '../../answers/result_wait'
import { showToast } from '../../utils/message'

/** The result of a job on the user's stand-in, if that went well. What went wrong is said. */
export function resultOf<Result extends { error: string }>(
  outcome: Outcome<Result> | undefined,
  timeoutText = '',
): Result | undefined {
  if (outcome?.kind === 'refused') showToast(outcome.msg)
  if (outcome?.kind === 'timeout') showToast(timeoutText)
  if (outcome?.kind !== 'result') return undefined
  const { result } = outcome
  if (result.error) showToast(result.error)
  return result.error ? undefined : result
}

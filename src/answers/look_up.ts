import { account } from '../model/account'
import type { Reply } from '../net/http_api/endpoint'
import { BaseResponse } from '../net/response/base_response'
import { FailureCode, isUnanswered, isUnsure } from '../net/response/failure_code'
import { showToast } from '../utils/message'
import { waitBriefly } from '../utils/pause'
import type { OwnChanges } from './own_changes'
import { whenOnlineAgain } from './when_online'

/** Only a refusal that is known by its code tells something of what was asked. */
const tellsNothing = (reply: { code: number }) =>
  isUnanswered(reply) || (reply.code !== 0 && !(reply.code in FailureCode))

/** For `learn`: the user isn't told that something can't be had. */
export const silently = () => {}

/**
 * Asks whenever the server can be reached, until it has answered, as long as that is wanted. The user is told once why it
 * can't be had. Ends with the first try. Screens have it as `PageState.learn`.
 */
export async function learn<View>(
  isWanted: () => boolean,
  ask: () => Promise<Reply<View>>,
  take: (reply: View) => unknown,
  tell = ({ msg }: BaseResponse): unknown => showToast(msg),
) {
  let told: string | undefined
  const attempt = async () => {
    const reply = await ask()
    if (!isWanted()) return
    if (reply.code === 0) {
      await take(reply as View)
      return
    }
    if (tellsNothing(reply)) repeat()
    const isRepeat = told !== undefined
    if (reply.msg === told || (isRepeat && isUnanswered(reply))) return
    told = reply.msg
    tell(reply as BaseResponse)
  }
  const repeat = whenOnlineAgain(() => isWanted() && attempt())
  await attempt()
}

/** Of each look-up that is still without an answer, how to ask once more. */
const unanswered = new Set<() => Promise<unknown>>()

/**
 * Whoever sends again what has perhaps arrived waits for this first. Everything that is still without an answer is asked
 * for once more, and again if that gets lost, for some seconds at most. One whose answer can't be read holds up nobody.
 */
export function lookUpsAnswered() {
  const askTwice = async (look: () => Promise<unknown>) => {
    // One that hangs is asked for anew by itself.
    if ((await look()) && unanswered.has(look)) await look()
  }
  return waitBriefly(Promise.allSettled([...unanswered].map(askTwice)))
}

/**
 * For a request whose reply was lost: `ask` tells what became of it. If the server doesn't answer, it is asked whenever it
 * can be reached again, until it has answered, also when the screen has gone, but not after somebody has signed in or out.
 * `take` gets the answer; what that gives is the result, if it comes soon.
 */
export async function lookUp<Answer extends { code: number }, Result>(
  ask: () => Promise<Answer>,
  take: (answer: Answer, isLate: boolean) => Result,
): Promise<Result | undefined> {
  const isSameAccount = account.watch()
  let isLate = false
  let isKnown = false
  const attempt = async () => {
    const answer = await ask()
    if (!isSameAccount() || isKnown) return undefined
    if (tellsNothing(answer)) {
      lookAgain()
      return undefined
    }
    isKnown = true
    unanswered.delete(look)
    return take(answer, isLate)
  }
  const look = async () => {
    if (!isSameAccount()) return void unanswered.delete(look)
    const soon = await waitBriefly(attempt().then(result => ({ result })))
    isLate = true
    if (!isKnown) unanswered.add(look)
    // The user may be about to try again, and one request that hangs says nothing about the next.
    if (!soon && isSameAccount()) void attempt()
    return soon
  }
  const lookAgain = whenOnlineAgain(look)
  return (await look())?.result
}

/** For a request of which nothing tells later whether it was done: after a lost reply the user reads that it may be. */
export async function perhapsDone<View>(request: Promise<Reply<View>>, text: string): Promise<Reply<View>> {
  const reply = await request
  return isUnsure(reply) ? (new BaseResponse(reply.code, text) as Reply<View>) : reply
}

/**
 * For `OwnChanges.save`: after a failure, `ask` tells what holds on the server, by what `read` takes from its reply. What
 * is learnt only later is noted, and `onLate` hears of it.
 */
export function whatHolds<T extends { id: string }, View>(
  changes: OwnChanges<T>,
  id: string,
  ask: () => Promise<Reply<View>>,
  read: (reply: View) => Partial<T>,
  onLate: () => unknown = () => {},
): () => Promise<Partial<T> | undefined> {
  const askLatest = async (): Promise<Reply<View>> => {
    const { mark } = changes
    const reply = await ask()
    // The server may have taken something newer since it was asked.
    return reply.code !== 0 || mark === changes.mark ? reply : askLatest()
  }
  return () =>
    lookUp(askLatest, (reply, isLate) => {
      if (reply.code !== 0) return undefined
      const held = read(reply as View)
      if (isLate) {
        changes.note(id, held)
        onLate()
      }
      return held
    })
}

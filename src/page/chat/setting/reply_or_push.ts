import { eventBus } from '../../../eventbus/event_bus'
import { ChatGroupUpdateEvent, PushConnectedEvent } from '../../../eventbus/events'
import { isUnsure } from '../../../net/response/failure_code'
import { longestLag } from '../../../utils/deadline'
import { latestOnly } from '../../../utils/latest_only'
import { after } from '../../../answers/after'

/**
 * Waits for a reply, or until a push has brought what `find` looks for in the store, whichever comes first: the reply may
 * be late or lost, and a second request would do it all once more.
 */
export function replyOrPush<R extends { code: number }, Found>(
  request: Promise<R>,
  find: () => Promise<Found | undefined>,
): Promise<R | Found> {
  return new Promise((settle, fail) => {
    let stopTimer = () => {}
    const end = () => {
      stopListening()
      stopTimer()
    }
    const look = latestOnly(async () => {
      const found = await find()
      if (!found) return
      end()
      settle(found)
    })
    const stopListening = eventBus.on(ChatGroupUpdateEvent, () => void look())
    const takeReply = (reply: R) => {
      const giveUp = () => {
        end()
        settle(reply)
      }
      if (isUnsure(reply)) stopTimer = after(longestLag, giveUp)
      else giveUp()
    }
    request.then(takeReply).catch((error: unknown) => {
      end()
      fail(error)
    })
  })
}

/** In milliseconds: how far the pushes mostly lag behind when the user has just returned, or the connection. */
const catchingUp = 6000

/**
 * As `replyOrPush`, for what was asked for earlier: the push that tells of it may still be on its way. `ask` fetches what
 * it has only named. If the connection dies meanwhile, both come with the next one, with which the wait begins anew.
 */
export async function soonPushed<Found extends object>(
  find: () => Promise<Found | undefined>,
  ask: () => unknown,
): Promise<Found | undefined> {
  let stopTimer = () => {}
  let stopListening = () => {}
  const wait = new Promise<{ code: number }>(resolve => {
    const begin = () => {
      void ask()
      stopTimer()
      stopTimer = after(catchingUp, () => resolve({ code: 0 }))
    }
    stopListening = eventBus.on(PushConnectedEvent, begin)
    begin()
  })
  const found = await replyOrPush(wait, find)
  stopListening()
  stopTimer()
  return 'code' in found ? undefined : found
}

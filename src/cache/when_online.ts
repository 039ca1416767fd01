import { phone } from '../channel/phone'
import { type Cancel, eventBus } from '../eventbus/event_bus'
import { PushConnectedEvent } from '../eventbus/events'
import { account } from '../model/account'
import type { Reply } from '../net/http_api/endpoint'
import { isUnanswered } from '../net/response/failure_code'
import type { OwnChanges } from '../utils/own_changes'

/**
 * Calls back whenever the connection returns. A new push connection counts, too: a server that didn't answer for a
 * while, or a network that led nowhere, leaves the phone online.
 */
export function hearReturn(act: () => void): Cancel {
  let isPresentState = true
  const cancels = [
    phone().connectivity.listen(isOnline => {
      if (isOnline && !isPresentState) act()
      isPresentState = false
    }),
    eventBus.on(PushConnectedEvent, act),
  ]
  return () => cancels.forEach(cancel => cancel())
}

/** Gives a function that arranges for `work` to be done once, when the connection returns, unless somebody signs out. */
export function whenOnlineAgain(work: () => unknown): () => void {
  let cancel: Cancel = () => {}
  return () => {
    cancel()
    const isSameAccount = account.watch()
    cancel = hearReturn(() => {
      cancel()
      if (isSameAccount()) work()
    })
  }
}

/**
 * For `OwnChanges.save`: after a failure, `ask` tells what holds on the server, by what `read` takes from its reply. If
 * nobody answers that either, it is asked again when the connection returns, and noted. `onLate` hears that answer.
 */
export function whatHolds<T extends { id: string }, View>(
  changes: OwnChanges<T>,
  id: string,
  ask: () => Promise<Reply<View>>,
  read: (reply: View) => Partial<T>,
  onLate: (held: Partial<T>) => unknown = () => {},
): () => Promise<Partial<T> | undefined> {
  const lookUp = async (): Promise<Partial<T> | undefined> => {
    const isSameAccount = account.watch()
    const { mark } = changes
    const reply = await ask()
    if (!isSameAccount()) return undefined
    // It may have returned for a moment only.
    if (isUnanswered(reply)) lookUpWhenOnline()
    if (reply.code !== 0) return undefined
    // The server may have taken something newer since it was asked.
    return mark === changes.mark ? read(reply as View) : lookUp()
  }
  const lookUpWhenOnline = whenOnlineAgain(async () => {
    const held = await lookUp()
    if (!held) return
    changes.note(id, held)
    onLate(held)
  })
  return lookUp
}

import { phone } from '../channel/phone'
import type { Cancel } from '../eventbus/event_bus'
import { account } from '../model/account'

/** Calls back whenever the connection returns. */
export function hearReturn(act: () => void): Cancel {
  let isPresentState = true
  return phone().connectivity.listen(isOnline => {
    if (isOnline && !isPresentState) act()
    isPresentState = false
  })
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

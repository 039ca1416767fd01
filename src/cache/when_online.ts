import { phone } from '../channel/phone'
import type { Cancel } from '../eventbus/event_bus'
import { account } from '../model/account'

/** Gives a function that arranges for `work` to be done once, when the connection returns, unless somebody signs out. */
export function whenOnlineAgain(work: () => unknown): () => void {
  let cancel: Cancel = () => {}
  return () => {
    cancel()
    const isSameAccount = account.watch()
    let isPresentState = true
    cancel = phone().connectivity.listen(isOnline => {
      if (isOnline && !isPresentState) {
        cancel()
        if (isSameAccount()) work()
      }
      isPresentState = false
    })
  }
}

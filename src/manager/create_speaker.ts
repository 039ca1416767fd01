import { eventBus } from '../eventbus/event_bus'
import { AISpeakerResultEvent, NewAISpeakerEvent } from '../eventbus/events'
import { account } from '../model/account'
import { stopwatch } from '../model/time'
import { HttpApi } from '../net/http_api'
import { showToast } from '../utils/message'

/** After so many milliseconds without the server's word, the user may ask again. */
const longestWait = 60_000

let pending: { isCurrent: () => boolean; age: () => number } | undefined

/** Asks for a new voice of the user's own, one at a time. The lists hear `NewAISpeakerEvent` when it is there. */
export async function createSpeaker(): Promise<void> {
  if (pending?.isCurrent() && pending.age() < longestWait) return
  const request = { isCurrent: account.watch(), age: stopwatch() }
  pending = request
  const { code, msg } = await HttpApi.createSpeaker()
  if (code === 0 || pending !== request || !request.isCurrent()) return
  pending = undefined
  showToast(msg)
}

// The server also hands out voices that nobody on this phone has asked for.
eventBus.on(AISpeakerResultEvent, () => {
  pending = undefined
  eventBus.fire(new NewAISpeakerEvent())
})

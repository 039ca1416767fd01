import { after } from '../../answers/after'
import { eventBus } from '../../eventbus/event_bus'
import { AISpeakerResultEvent, NewAISpeakerEvent } from '../../eventbus/events'
import { account } from '../../model/account'
import { HttpApi } from '../../net/http_api'
import { isUnsure } from '../../net/response/failure_code'
import { showToast } from '../../utils/message'

/** After so many milliseconds without the server's word, the user may ask again. */
const longestWait = 60_000

/** The request that is under way; who made it. */
let pending: { isCurrent: () => boolean } | undefined

/** Asks for a new voice of the user's own, one at a time. The lists hear `NewAISpeakerEvent` when it is there. */
export async function createSpeaker(): Promise<void> {
  showToast('正在创建专属AI语音机器人，请稍等')
  if (pending?.isCurrent()) return
  const request = { isCurrent: account.watch() }
  pending = request
  const giveUp = (reason: string) => {
    if (pending !== request) return
    pending = undefined
    if (request.isCurrent()) showToast(reason)
  }
  after(longestWait, () => giveUp('创建专属AI语音机器人超时，请重试'))
  const reply = await HttpApi.createSpeaker()
  // The push also tells of one whose reply was lost.
  if (reply.code !== 0 && !isUnsure(reply)) giveUp(reply.msg)
}

// The server also hands out voices that nobody on this phone has asked for.
eventBus.on(AISpeakerResultEvent, () => {
  pending = undefined
  eventBus.fire(new NewAISpeakerEvent())
})

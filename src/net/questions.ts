import { eventBus } from '../eventbus/event_bus'
import { PushConnectedEvent } from '../eventbus/events'
import { account } from '../model/account'
import type { JsonMap } from '../model/json'
import { stopwatch } from '../model/time'
import { pause } from '../utils/pause'
import { HttpRequestType, Network } from './network'
import type { BaseResponse } from './response/base_response'

/** In milliseconds: a question of whose answer nothing comes for so long mostly hangs on a dead connection. */
const longestThought = 3000

class Question {
  readonly #isSameAccount = account.watch()
  #silence = stopwatch()
  readonly #end = new AbortController()
  #next: Question | undefined
  readonly reply: Promise<BaseResponse>

  constructor(
    readonly path: string,
    readonly body: JsonMap,
    readonly patience: number,
  ) {
    const request = Network.request(path, body, false, HttpRequestType.POST, {
      end: this.#end.signal,
      hear: () => (this.#silence = stopwatch()),
    })
    this.reply = request.then(reply => (reply.code !== 0 && this.#next?.reply) || reply)
  }

  get hangs(): boolean {
    return this.#silence() >= this.patience && this.#isSameAccount()
  }

  giveWayTo(next: Question) {
    this.#next = next
    const end = () => this.#end.abort()
    if (next.patience === longestThought) return end()
    // Only the push connection is new. This one may just be slow, and be answered though the next is refused.
    void next.reply.then(({ code }) => code || end())
    void pause(longestThought).then(() => this.hangs && end())
  }
}

const open = new Map<string, Set<Question>>()

/**
 * Asks the server something by which nothing changes there. A question that hangs gives way to the next equal one, and
 * takes its reply, unless its own is coming: a browser has six connections for each host, and soon nothing else would get one.
 */
export async function askServer(path: string, body: JsonMap, patience = longestThought) {
  const key = path + JSON.stringify(body)
  const equals = open.get(key) ?? new Set()
  open.set(key, equals)
  const question = new Question(path, body, patience)
  for (const earlier of equals)
    if (earlier.hangs) {
      equals.delete(earlier)
      earlier.giveWayTo(question)
    }
  equals.add(question)
  try {
    return await question.reply
  } finally {
    equals.delete(question)
    if (!equals.size && open.get(key) === equals) open.delete(key)
  }
}

/**
 * What hangs when a push connection is made mostly does so on a dead one, and is asked anew. Each time it gets twice as long,
 * or it would starve where connections come and go.
 */
eventBus.on(PushConnectedEvent, () => {
  for (const equals of open.values())
    for (const { hangs, path, body, patience } of equals) if (hangs) void askServer(path, body, 2 * patience)
})

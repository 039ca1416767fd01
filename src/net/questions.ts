import { account } from '../model/account'
import type { JsonMap } from '../model/json'
import { stopwatch } from '../model/time'
import { longestStandstill } from '../utils/deadline'
import { HttpRequestType, Network } from './network'
import type { BaseResponse } from './response/base_response'

/** In milliseconds: a question without an answer for so long mostly hangs on a dead connection. */
const longestThought = 3000

class Question {
  readonly isSameAccount = account.watch()
  readonly #age = stopwatch()
  readonly #end = new AbortController()
  #next: Question | undefined
  readonly reply: Promise<BaseResponse>

  constructor(path: string, body: JsonMap) {
    const request = Network.request(
      path,
      body,
      false,
      HttpRequestType.POST,
      longestStandstill,
      this.#end.signal,
    )
    this.reply = request.then(reply => (reply.code !== 0 && this.#next?.reply) || reply)
  }

  get hangs(): boolean {
    return this.#age() >= longestThought
  }

  giveWayTo(next: Question) {
    this.#next = next
    this.#end.abort()
  }
}

const open = new Map<string, Set<Question>>()

/**
 * Asks the server something by which nothing changes there. A question that hangs gives way to the next equal one, and
 * takes its reply, unless its own is coming: a browser has six connections for each host, and soon nothing else would get one.
 */
export async function askServer(path: string, body: JsonMap): Promise<BaseResponse> {
  const key = path + JSON.stringify(body)
  const equals = open.get(key) ?? new Set()
  open.set(key, equals)
  const question = new Question(path, body)
  for (const earlier of equals)
    if (earlier.hangs && earlier.isSameAccount()) {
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

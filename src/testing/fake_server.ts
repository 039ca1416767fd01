import type { JsonMap } from '../model/json'
import { encryptByAES } from '../utils/encrypt'
import { BaseResponse } from '../net/response/base_response'

type Answer = (body: JsonMap) => unknown

/**
 * Plays the server for tests of the data layer: answers by path, and remembers what it was asked. An answer gives
 * the reply's data, now or later, or a `BaseResponse` to refuse; without one, the reply's data is `{}`.
 */
export class FakeServer {
  readonly requests: { path: string; method: string; headers: Headers; body: JsonMap }[] = []
  readonly answers: Record<string, Answer> = {}

  constructor() {
    globalThis.fetch = async (...call) => {
      const request = new Request(...call)
      const { method, headers } = request
      const path = new URL(request.url).pathname
      const body = JSON.parse((await request.text()) || '{}') as JsonMap
      this.requests.push({ path, method, headers, body })
      const data = (await this.answers[path]?.(body)) ?? {}
      const reply =
        data instanceof BaseResponse ? data : { code: 0, msg: '', data: encryptByAES(JSON.stringify(data)) }
      return Response.json(reply)
    }
  }
}

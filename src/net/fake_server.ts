import type { JsonMap } from '../model/json'
import { encryptByAES } from '../utils/encrypt'
import { BaseResponse } from './response/base_response'

type Answer = (body: JsonMap) => unknown

/**
 * Plays the server for tests of the data layer: answers by path, and remembers what it was asked. An answer gives
 * the reply's data, now or later, or a `BaseResponse` to refuse; without one, the reply's data is `{}`.
 */
export class FakeServer {
  readonly requests: { path: string; method?: string; headers: Headers; body: JsonMap }[] = []
  readonly answers: Record<string, Answer> = {}

  constructor() {
    globalThis.fetch = async (address, { method, headers, body } = {}) => {
      const path = new URL(String(address)).pathname
      const json = JSON.parse(String(body ?? '{}')) as JsonMap
      this.requests.push({ path, method, headers: new Headers(headers), body: json })
      const data = (await this.answers[path]?.(json)) ?? {}
      const reply =
        data instanceof BaseResponse ? data : { code: 0, msg: '', data: encryptByAES(JSON.stringify(data)) }
      return Response.json(reply)
    }
  }
}

import { expect } from 'vitest'
import type { BaseResponse } from '../src/net/response/base_response'

/** A successful reply, after all has been read that the app can read of it: that fails when we sent something else. */
export async function read<Reply extends BaseResponse>(
  request: Promise<Reply>,
): Promise<Reply & { code: 0 }> {
  const reply = await request
  expect(reply).toMatchObject({ code: 0 })
  for (let type = Object.getPrototypeOf(reply) as object; type !== Object.prototype;) {
    for (const name of Object.getOwnPropertyNames(type)) Reflect.get(type, name, reply)
    type = Object.getPrototypeOf(type) as object
  }
  return reply as Reply & { code: 0 }
}

import type { Steps } from '../../answers/synchronisation'
import type { Statement } from '../../channel/phone'
import type { Reply } from '../../net/http_api/endpoint'
import type { BaseResponse } from '../../net/response/base_response'
import { getDb } from './open_database'

/**
 * The `fetch` of a store: what the reply holds is read first, and then takes effect as a whole or not at all. A
 * refusal changes nothing.
 */
export function storeReply<View extends BaseResponse>(
  request: () => Promise<Reply<View>>,
  statements: (reply: View) => Statement[],
): Steps['fetch'] {
  return async isCurrent => {
    const database = getDb()
    const reply = await request()
    if (reply.code !== 0 || !isCurrent()) return false
    await database.batch(statements(reply))
    return true
  }
}

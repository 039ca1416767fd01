import { SessionCache } from '../../cache/conversations/session_cache'
import { account } from '../../model/account'
import type { Chat } from '../../model/chat'
import type { ChatType } from '../../model/enum/chat_type'
import { Turns } from '../../utils/turns'

interface Gathering {
  chats: Chat[]
  earlierTypes: Promise<Map<string, ChatType>>
}
let gathering: Gathering | undefined
const turns = new Turns()

function startGathering(): Gathering {
  const isSameAccount = account.watch()
  const chats: Chat[] = []
  const earlierTypes = turns.take(() => {
    gathering = undefined
    if (!isSameAccount()) throw new Error('The account has changed')
    return SessionCache.inertPushChats(chats)
  })
  return { chats, earlierTypes }
}

/**
 * Stores pushed messages together with those of other pushes that arrive while a transaction runs, since it takes
 * hardly longer for a hundred than for one. Gives the kinds of those that were stored before, by message id.
 */
export async function storeGathered(chats: Chat[]): Promise<Map<string, ChatType>> {
  const isSameAccount = account.watch()
  gathering ??= startGathering()
  gathering.chats.push(...chats)
  try {
    return await gathering.earlierTypes
  } catch (error) {
    if (!isSameAccount()) throw error
    // A message that can't be stored must not keep the others away.
    return SessionCache.inertPushChats(chats)
  }
}

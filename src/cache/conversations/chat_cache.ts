import { allConversations } from './all_conversations'
import { chatQueries } from './chat_queries'
import { chatStore } from './chat_store'

/** Every message of the signed-in user: a table for each conversation, named by its session id. */
export const ChatCache = { ...chatStore, ...chatQueries, ...allConversations }

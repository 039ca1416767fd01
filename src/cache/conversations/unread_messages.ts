import type { SqlValue } from '../../channel/phone'
import { account } from '../../model/account'
import { mentionAllId } from '../../model/mentions'
import { openConversation } from './conversation_tables'

/** Written out, because an index of the unread messages only serves queries that ask for them in these words. */
export const isUnread = 'is_read = 0'

/** Unread messages that mention the signed-in user or everybody. The ids are compared whole. */
export const unreadMention = () => ({
  where: `${isUnread} AND CASE WHEN json_valid(at_users) THEN
    EXISTS (SELECT 1 FROM json_each(at_users) WHERE json_each.key IN (?, '${mentionAllId}')) END`,
  args: [account.loginUserId],
})

/** How many messages of one conversation are so. */
export async function countChats(sessionId: string, where: string, args: SqlValue[] = []): Promise<number> {
  const { database, table } = await openConversation(sessionId)
  const { rows } = await database.rawRows(`SELECT COUNT(*) FROM ${table} WHERE ${where}`, args)
  return Number(rows[0]![0])
}

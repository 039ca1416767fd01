import type { SqlValue, Statement } from '../../channel/phone'
import { oneOf, Table } from '../database/record_table'

/**
 * The messages and notifications that the user has deleted: a broker repeats the last pushes that it thinks unheard, also
 * after the next start, and a reply may come late. The name has no "chat" in it, by which the conversations' tables are
 * known.
 */
export const deletedMessages = new Table('deleted_message', ['message_id TEXT UNIQUE'])

/** Far more than a broker repeats. */
const longestMemory = 5000

/** Before they are deleted. `query` gives their ids, the newest last. */
export const rememberDeleted = (query: string, args?: SqlValue[]): Statement[] => [
  { sql: `INSERT OR IGNORE INTO deleted_message (message_id) ${query}`, args },
  {
    sql: `DELETE FROM deleted_message WHERE id <= (SELECT MAX(id) FROM deleted_message) - ${longestMemory}`,
  },
]

/** Removes messages from a conversation's table for good. */
export function deleteForGood(table: string, chatIds: string[]): Statement[] {
  const { where, args } = oneOf('chat_id', chatIds)
  return [
    ...rememberDeleted('SELECT value FROM json_each(?)', args),
    { sql: `DELETE FROM ${table} WHERE ${where}`, args },
  ]
}

/** The server's copy of a message that was deleted while it was being sent counts as deleted, too. */
export const deleteAsWell = (chatId: string, temporaryId: string): Statement => ({
  sql: `INSERT OR IGNORE INTO deleted_message (message_id)
    SELECT ? FROM deleted_message WHERE message_id = ?`,
  args: [chatId, temporaryId],
})

/** Takes out again what had been deleted before it was stored. */
export function dropDeleted(table: string, chatIds: string[]): Statement {
  const { where, args } = oneOf('chat_id', chatIds)
  return {
    sql: `DELETE FROM ${table} WHERE ${where} AND chat_id IN (SELECT message_id FROM deleted_message)`,
    args,
  }
}

/** As `deleteForGood` with all of them, but one that is being sent may still come as the server's copy. */
export const deleteAllForGood = (table: string): Statement[] => [
  ...rememberDeleted(`SELECT chat_id FROM
    (SELECT id, chat_id FROM ${table} WHERE send_state = 0 ORDER BY id DESC LIMIT ${longestMemory}) ORDER BY id`),
  { sql: `DELETE FROM ${table}` },
]

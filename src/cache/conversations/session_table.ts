import type { Statement } from '../../channel/phone'
import type { SessionType } from '../../model/enum/enums'
import { nowInSeconds } from '../../model/time'
import { openConversation, tableOf } from './conversation_tables'
import { Table } from '../database/record_table'

export const sessions = new Table('session', [
  'session_id TEXT UNIQUE',
  'session_type INTEGER',
  'created_at INTEGER',
  'updated_at INTEGER',
  'deleted_at INTEGER',
])

/**
 * Puts a conversation into the list, at the time of its newest message; one without messages keeps its place. Its
 * table must exist. `condition` can keep it out.
 */
export function putSession(
  sessionId: string,
  type: SessionType,
  condition = '1',
  args: Statement['args'] = [],
): Statement {
  const newest = `SELECT created_at FROM ${tableOf(sessionId)} ORDER BY created_at DESC LIMIT 1`
  const present = 'SELECT updated_at FROM session WHERE session_id = ?'
  return {
    sql: `INSERT INTO session (session_id, session_type, created_at, updated_at)
      SELECT ?, ?, time, time FROM (SELECT COALESCE((${newest}), (${present}), ?) AS time) WHERE ${condition}
      ON CONFLICT (session_id) DO UPDATE SET
        session_type = excluded.session_type, updated_at = excluded.updated_at`,
    args: [sessionId, type, sessionId, nowInSeconds(), ...args],
  }
}

/** `together` is stored in the same transaction. */
export async function writeSession(
  sessionId: string,
  type: SessionType,
  together: Statement[] = [],
): Promise<void> {
  if (!sessionId) return
  const { database } = await openConversation(sessionId)
  await database.batch([sessions.create, putSession(sessionId, type), ...together])
}

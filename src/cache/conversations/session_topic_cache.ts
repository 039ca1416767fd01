import type { SessionType } from '../../model/enum/enums'
import type { Topic } from '../../model/topic'
import type { Row } from '../database/database'
import { Table } from '../database/record_table'

const topics = new Table('session_topic', [
  'session_id TEXT',
  'target_user_id TEXT',
  'session_type INTEGER',
  "last_score TEXT DEFAULT ''",
  'is_over INTEGER',
])

/** Of a one-to-one conversation either person may have started the topic, so the two ids match in either order. */
const sameTopic = `session_type = ?3 AND
  (session_id = ?1 AND target_user_id = ?2 OR session_id = ?2 AND target_user_id = ?1)`

/** The voice topic last started in each conversation, and whether it is over. */
export const SessionTopicCache = {
  async queryTopic(sessionId: string, targetUserId: string, type: SessionType): Promise<Row | undefined> {
    const database = await topics.open()
    const [topic] = await database.query('session_topic', {
      where: sameTopic,
      args: [sessionId, targetUserId, type],
      orderBy: 'session_id = ?1 DESC',
      limit: 1,
    })
    return topic
  },

  async insertSessionTopic({ sessionId, targetUserId, sessionType, isOver }: Topic): Promise<void> {
    const database = await topics.open()
    await database.execute(
      `INSERT OR REPLACE INTO session_topic (id, session_id, target_user_id, session_type, is_over)
        VALUES ((SELECT id FROM session_topic WHERE ${sameTopic}), ?1, ?2, ?3, ?4)`,
      [sessionId, targetUserId, sessionType, isOver],
    )
  },

  async isSessionTopicMode(sessionId: string, targetUserId: string, type: SessionType): Promise<boolean> {
    return (await SessionTopicCache.queryTopic(sessionId, targetUserId, type))?.is_over === 0
  },
}

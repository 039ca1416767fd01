import { Status } from '../../model/status'
import { oneOf, RecordTable } from '../database/record_table'

const statuses = new RecordTable('status', Status, {
  status_id: ['id', 'TEXT UNIQUE'],
  user_id: 'TEXT UNIQUE',
  condition: 'TEXT',
  audio: 'JSON',
  expiration: 'INTEGER',
  created_at: 'INTEGER',
  updated_at: ['', 'INTEGER'],
  deleted_at: ['', 'INTEGER'],
})

/** The last known status of each person. Expired ones stay: `Status.isExpired` tells. */
export const StatusCache = {
  async insertOrUpdateStatus(list: Status[]): Promise<void> {
    const database = await statuses.open()
    await database.batch(list.map(status => statuses.put('user_id', statuses.toMap(status))))
  },

  async queryStatusByUserId(userId: string): Promise<Status | undefined> {
    const [status] = await statuses.find({ where: 'user_id = ?', args: [userId] })
    return status
  },

  queryStatusByUserIds: (userIds: string[]): Promise<Status[]> => statuses.find(oneOf('user_id', userIds)),
}

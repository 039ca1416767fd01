import type { Statement } from '../../channel/phone'
import { NotificationType } from '../../model/enum/enums'
import { Notification } from '../../model/notification'
import { deletedMessages, rememberDeleted } from './deleted_messages'
import { oneOf, RecordTable } from '../database/record_table'

const notifications = new RecordTable('notification', Notification, {
  notification_id: ['id', 'TEXT'],
  notification_type: 'INTEGER',
  content: 'TEXT',
  is_read: 'FLAG',
  is_open: 'FLAG',
  expiration: 'INTEGER',
  created_at: 'INTEGER',
  updated_at: 'INTEGER',
  deleted_at: 'INTEGER',
})

export const notificationPageSize = 20

/** No types means all of them. */
const ofTypes = (types: NotificationType[]) =>
  types.length ? oneOf('notification_type', types) : { where: '1', args: [] }

const isAccepted = (content: string) =>
  `CASE WHEN json_valid(${content}) THEN json_extract(${content}, '$.isAccept') END`

/** By column: what the user has done with a notification stays done when it is pushed once more. */
const merged: Record<string, string> = {
  is_read: 'MAX(told.is_read, IFNULL(stored.is_read, 0))',
  is_open: 'MAX(told.is_open, IFNULL(stored.is_open, 0))',
  content: `IIF(${isAccepted('stored.content')}, stored.content, told.content)`,
}

function put(notification: Notification): Statement {
  const row = notifications.toMap(notification)
  const columns = Object.keys(row)
  return {
    sql: `INSERT OR REPLACE INTO notification (id, ${columns.join(', ')})
      SELECT stored.id, ${columns.map(column => merged[column] ?? `told.${column}`).join(', ')}
      FROM (SELECT ${columns.map(column => `? AS ${column}`).join(', ')}) AS told
      LEFT JOIN notification AS stored ON stored.notification_id = told.notification_id
      WHERE told.notification_id NOT IN (SELECT message_id FROM deleted_message)`,
    args: Object.values(row),
  }
}

/** What the server has told the user: requests, changes of friends and groups, announcements. */
export const NotificationCache = {
  friendRequestTypes: [NotificationType.FriendRequest],
  chaGroupRequestTypes: [
    NotificationType.InviteChatGroupMembersRequest,
    NotificationType.JoinChatGroupByQRCodeRequest,
  ],

  async insertOrUpdateNotifications(list: Notification[]): Promise<void> {
    const [database] = await Promise.all([notifications.open(), deletedMessages.open()])
    await database.batch(list.map(put))
  },

  /** The newest first; pages count from 1. */
  queryNotificationByTypes(
    types: NotificationType[],
    createdAt: number,
    page: number,
  ): Promise<Notification[]> {
    const { where, args } = ofTypes(types)
    return notifications.find({
      where: `${where} AND created_at <= ?`,
      args: [...args, createdAt],
      orderBy: 'created_at DESC, id DESC',
      limit: notificationPageSize,
      offset: (page - 1) * notificationPageSize,
    })
  },

  async queryLatestNotificationByTypes(types: NotificationType[]): Promise<Notification | undefined> {
    const [latest] = await notifications.find({
      ...ofTypes(types),
      orderBy: 'created_at DESC, id DESC',
      limit: 1,
    })
    return latest
  },

  async getUnreadNotificationCountByTypes(types: NotificationType[]): Promise<number> {
    const { where, args } = ofTypes(types)
    const database = await notifications.open()
    const [row] = await database.query('notification', {
      columns: ['COUNT(*) AS count'],
      where: `${where} AND is_read = 0`,
      args,
    })
    return Number(row!.count)
  },

  async readNotificationByTypes(types: NotificationType[]): Promise<void> {
    const { where, args } = ofTypes(types)
    const database = await notifications.open()
    await database.update('notification', { is_read: true }, where, args)
  },

  async setUnreadNotification(notificationId: string): Promise<void> {
    const database = await notifications.open()
    await database.update('notification', { is_read: false }, 'notification_id = ?', [notificationId])
  },

  async openNotificationByIds(ids: string[]): Promise<void> {
    const { where, args } = oneOf('notification_id', ids)
    const database = await notifications.open()
    await database.update('notification', { is_open: true }, where, args)
  },

  async setAcceptedNotification(notificationId: string): Promise<void> {
    const database = await notifications.open()
    await database.execute(
      `UPDATE notification SET content = json_set(content, '$.isAccept', json('true')) WHERE notification_id = ?`,
      [notificationId],
    )
  },

  /** Removes every notification. The table itself stays. */
  async dropTableIfExists(): Promise<void> {
    const [database] = await Promise.all([notifications.open(), deletedMessages.open()])
    await database.batch([
      ...rememberDeleted('SELECT notification_id FROM notification ORDER BY id'),
      { sql: 'DELETE FROM notification' },
    ])
  },
}

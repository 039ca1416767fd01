import { NotificationCache } from '../../../cache/notification_cache'
import { SessionCache } from '../../../cache/session_cache'
import { SessionType } from '../../../model/enum/enums'
import { Session } from '../../../model/session'
import { PreferenceData } from '../../../utils/preferences'
import { PrefsChatSetting } from '../../../utils/prefs_chat_setting'

export const noNotifications = '暂无通知'

export const isPinned = ({ sessionId }: Session) => PrefsChatSetting.chatSessionTopIds.includes(sessionId)
export const isMuted = ({ sessionId }: Session) =>
  PrefsChatSetting.chatSessionDoNotDisturbIds.includes(sessionId)

/** The pinned conversations, then the others with the row of the notifications among them; each the newest first. */
export async function readListRows(readSessions = SessionCache.getSessions): Promise<Session[]> {
  const [sessions, latest, unread] = await Promise.all([
    readSessions(),
    NotificationCache.queryLatestNotificationByTypes([]),
    NotificationCache.getUnreadNotificationCountByTypes([]),
  ])
  const firstLaunch = Math.trunc(PreferenceData.firstLaunchTime.getValue() / 1000)
  const notifications = latest ? Session.fromNotification(latest, unread) : emptyNotificationRow(firstLaunch)
  const time = Math.max(notifications.updatedAt, firstLaunch)
  const others = sessions.filter(session => !isPinned(session))
  return [
    ...sessions.filter(isPinned),
    ...others.filter(({ updatedAt }) => updatedAt >= time),
    notifications,
    ...others.filter(({ updatedAt }) => updatedAt < time),
  ]
}

const emptyNotificationRow = (time: number) =>
  Session.of({
    sessionType: SessionType.Notification,
    latestMsg: noNotifications,
    createdAt: time,
    updatedAt: time,
  })

import { MediaCache } from '../../cache/posts/media_cache'
import { NotificationCache } from '../../cache/conversations/notification_cache'
import { SessionCache } from '../../cache/conversations/session_cache'
import { StatusCache } from '../../cache/people/status_cache'
import { UserCache } from '../../cache/people/user_cache'
import { eventBus } from '../../eventbus/event_bus'
import {
  AISpeakerAvailableResultEvent,
  DeleteMediaEvent,
  NewNotificationEvent,
  NewSessionTopicChatsEvent,
  UnreadFriendMediaCountEvent,
  UpdateUserStatusEvent,
} from '../../eventbus/events'
import { account } from '../../model/account'
import { NotificationType } from '../../model/enum/enums'
import { type Field, FormatError, integer, isMap, listOf, readKey, required, text } from '../../model/json'
import type { Notification } from '../../model/notification'
import {
  MQTTMessage,
  MQTTMessageType as Type,
  SessionNotification,
  SessionStatus,
} from '../../model/push_message'
import { DirectoryInfo } from '../../utils/directory_info'
import { PreferenceData } from '../../utils/preferences'
import { jobResults } from './job_results'
import { onPushChat, type PushStep } from './pushed_chats'
import { isReadingError, readableIn, unlessUnreadable } from './unreadable_pushes'

/**
 * Acts on one pushed message, and gives whether it is done with. What can't be read is reported, and is. What else
 * fails is reported and comes again later; what a sign-in or sign-out interrupted just comes again.
 */
export async function onPushData(message: string): Promise<boolean> {
  const isSameAccount = account.watch()
  const step: PushStep = async work => {
    const result = await work.catch((error: unknown) => {
      // What a store or the server said can't be read, not the push: next time that may pass.
      throw isReadingError(error) ? new Error(String(error), { cause: error }) : error
    })
    if (!isSameAccount()) throw new Error('The account has changed')
    return result
  }
  try {
    await unlessUnreadable(() => {
      const { type, data } = MQTTMessage.fromJson(JSON.parse(message))
      return handlers[type]?.(data, step)
    })
    return true
  } catch (error) {
    if (!account.loginUser || !isSameAccount()) return false
    throw error
  }
}

type Handler = (data: unknown, step: PushStep) => void | Promise<void>

/** What isn't here is ignored. */
const handlers: Partial<Record<Type, Handler>> = {
  ...jobResults,
  [Type.PushChat]: onPushChat,
  async [Type.PushNotificationRequest](data, step) {
    await step(NotificationCache.insertOrUpdateNotifications(notificationsIn(data)))
    eventBus.fire(new NewNotificationEvent())
  },
  async [Type.PushModifyFriends](data, step) {
    for (const notification of notificationsIn(data))
      await unlessUnreadable(() => modifyFriends(notification, step))
  },
  async [Type.PushModifyChatGroup](data, step) {
    for (const notification of notificationsIn(data))
      await unlessUnreadable(() => modifyChatGroup(notification, step))
  },
  async [Type.PushNotifications](data, step) {
    for (const notification of notificationsIn(data))
      await unlessUnreadable(() => byNotificationType[notification.notificationType]?.(notification, step))
    eventBus.fire(new NewNotificationEvent())
  },
  [Type.PushUnreadMediaCount](data) {
    const count = PreferenceData.unreadFriendMediaCount
    count.setVal(count.getValue() + keyOf(data, 'unreadFriendMediaCount', integer()))
    eventBus.fire(new UnreadFriendMediaCountEvent())
  },
  async [Type.PushUserStatus](data, step) {
    const status = readableIn(data, SessionStatus, 'status')
    await step(StatusCache.insertOrUpdateStatus(status))
    eventBus.fire(new UpdateUserStatusEvent(status.map(({ userId }) => userId)))
  },
  async [Type.PushNeedDeleteFriendMedia](data, step) {
    const mediaIds = keyOf(data, 'mediaIds', listOf(text()))
    for (const mediaId of mediaIds) {
      await step(MediaCache.deleteMedia(mediaId))
      eventBus.fire(new DeleteMediaEvent(mediaId))
    }
    await step(DirectoryInfo.deleteMediaObjects(...mediaIds))
  },
  [Type.NewSessionTopicChats](data) {
    keyOf(data, 'topic_id', text())
    eventBus.fire(new NewSessionTopicChatsEvent())
  },
  async [Type.PushSpeakerAvailable](data, step) {
    await step(NotificationCache.insertOrUpdateNotifications(notificationsIn(data)))
    eventBus.fire(new AISpeakerAvailableResultEvent())
    eventBus.fire(new NewNotificationEvent())
  },
}

type NotificationHandler = (notification: Notification, step: PushStep) => Promise<void>

const store: NotificationHandler = (notification, step) =>
  step(NotificationCache.insertOrUpdateNotifications([notification]))

const modifyFriends: NotificationHandler = ({ content }, step) =>
  step(UserCache.checkModifyFriends(keyOf(JSON.parse(content), 'friendsVersion', text())))

const modifyChatGroup: NotificationHandler = ({ content }, step) => {
  const change: unknown = JSON.parse(content)
  return step(
    SessionCache.noteChatGroupChange(keyOf(change, 'chatGroupId', text()), {
      membersVersion: keyOf(change, 'membersVersion', text()),
      managersVersion: keyOf(change, 'managersVersion', text()),
      nicknamesVersion: keyOf(change, 'nicknamesVersion', text()),
    }),
  )
}

const byNotificationType: Record<number, NotificationHandler | undefined> = {
  [NotificationType.FriendRequest]: store,
  [NotificationType.InviteChatGroupMembersRequest]: store,
  [NotificationType.JoinChatGroupByQRCodeRequest]: store,
  [NotificationType.OfficialAnnouncement]: store,
  [NotificationType.ModifyFriends]: modifyFriends,
  [NotificationType.ModifyChatGroups]: modifyChatGroup,
}

const notificationsIn = (data: unknown) => readableIn(data, SessionNotification, 'notifications')

/** One key that the push must have. */
function keyOf<T>(data: unknown, key: string, field: Field<T>): T {
  if (!isMap(data)) throw new FormatError(`${key}: not in an object`)
  return readKey(data, key, required(field))
}

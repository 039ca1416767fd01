import { NotificationCache, notificationPageSize } from '../../../cache/conversations/notification_cache'
import { UserCache } from '../../../cache/people/user_cache'
import { eventBus } from '../../../eventbus/event_bus'
import { NewChatGroupRequestEvent, NewFriendRequestEvent } from '../../../eventbus/events'
import { NotificationSource } from '../../../model/enum/app_state'
import { NotificationType } from '../../../model/enum/enums'
import type { Notification } from '../../../model/notification'
import {
  type FriendRequest,
  type NotificationContent,
  readContent,
} from '../../../model/notification_content'
import { appNavigator } from '../../../navigation/navigator'
import { PageState } from '../../../navigation/page_state'
import { byQuery } from '../../../widget/lists/page_sources'
import { PagedList } from '../../../widget/lists/paged_list'
import { openProfile } from '../../../widget/people/open_profile'
import { showAnnouncement, showGroupRequest } from './notification_dialogs'

interface Source {
  title: string
  /** None means all kinds. */
  types: NotificationType[]
  /** Fired once they have been marked as read. */
  Event?: new () => object
}

const sources: Record<NotificationSource, Source> = {
  [NotificationSource.FriendRequest]: {
    title: '新的朋友',
    types: NotificationCache.friendRequestTypes,
    Event: NewFriendRequestEvent,
  },
  [NotificationSource.ChatGroupRequest]: {
    title: '入群申请',
    types: NotificationCache.chaGroupRequestTypes,
    Event: NewChatGroupRequestEvent,
  },
  [NotificationSource.All]: { title: '通知', types: [] },
}

export interface NotificationRow {
  notification: Notification
  /** None for what this version can't show. */
  content: NotificationContent | undefined
}

/** The stored notifications, the newest first. What arrives while it is open is listed the next time. */
export class NotificationListPageState extends PageState<{ source: NotificationSource }> {
  readonly list = new PagedList<NotificationRow>(this, {
    source: byQuery(notificationPageSize, page => this.#readPage(page)),
    idOf: ({ notification }) => notification.id,
  })
  /** When the newest of them was made; none when there is none. */
  #timeBound: number | undefined

  get #source() {
    return sources[this.args.source]
  }

  get title(): string {
    return this.#source.title
  }

  override initState() {
    void this.#initData()
  }

  async open(row: NotificationRow) {
    const { notification, content } = row
    if (!content || !this.isInFront) return
    notification.isOpen = true
    this.redraw()
    void NotificationCache.openNotificationByIds([notification.id])
    if (!(await this.#actOn(notification.id, content))) return
    notification.setAccepted()
    row.content = readContent(notification)
    this.redraw()
  }

  async #initData() {
    const { types, Event } = this.#source
    await NotificationCache.readNotificationByTypes(types)
    if (Event) eventBus.fire(new Event())
    if (!this.mounted) return
    this.#timeBound = (await NotificationCache.queryLatestNotificationByTypes(types))?.createdAt
    if (this.mounted) await this.list.loadMore()
  }

  async #readPage(page: number): Promise<NotificationRow[]> {
    if (this.#timeBound === undefined) return []
    const found = await NotificationCache.queryNotificationByTypes(this.#source.types, this.#timeBound, page)
    return found.map(notification => ({ notification, content: readContent(notification) }))
  }

  /** Opens what a row leads to; gives true if a request was accepted there. */
  async #actOn(notificationId: string, content: NotificationContent): Promise<true | void> {
    switch (content.type) {
      case NotificationType.FriendRequest:
        return this.#openFriendRequest(notificationId, content)
      case NotificationType.InviteChatGroupMembersRequest:
      case NotificationType.JoinChatGroupByQRCodeRequest:
        return showGroupRequest(notificationId, content)
      case NotificationType.OfficialAnnouncement:
        return showAnnouncement(content)
      case NotificationType.AISpeakerAvailable:
        await appNavigator.push('/ai_user_speaker_list', { isFromSelector: false })
    }
  }

  async #openFriendRequest(
    notificationId: string,
    { requestUser: user, isAccept, description }: FriendRequest,
  ) {
    const isFriend = await UserCache.isFriend(user.id)
    if (!this.isInFront) return undefined
    if (isFriend) return openProfile(user)
    return appNavigator.push('/friendRequestDialog', { notificationId, isAccept, user, description })
  }
}

import { NotificationCache } from '../../../cache/conversations/notification_cache'
import { SessionCache } from '../../../cache/conversations/session_cache'
import { PrefsChatSetting } from '../../../manager/settings/prefs_chat_setting'
import { SessionType } from '../../../model/enum/enums'
import { Session } from '../../../model/session'
import { PreferenceData } from '../../../utils/preferences'

export const noNotifications = '暂无通知'

/** More than a screen shows at first. */
const firstCount = 15
/** Between two portions the page hears a tap, and a message that has come meanwhile is in the next one. */
const portion = 50

export const isPinned = ({ sessionId }: Session) => PrefsChatSetting.chatSessionTopIds.includes(sessionId)
export const isMuted = ({ sessionId }: Session) =>
  PrefsChatSetting.chatSessionDoNotDisturbIds.includes(sessionId)
export const isNotificationRow = ({ sessionType }: Session) => sessionType === SessionType.Notification

/** The rows of the list as the store has them. All are read at first, later those that have changed. */
export class ListRows {
  #sessions: Session[] = []
  readonly #changes = SessionCache.followChanges()
  /** Are to be read, in this order. */
  #stale = new Set<string>()
  /** The next reading finds their rows: one that is being read now may still have the old name. */
  #changedPeople = new Set<string>()
  #areAllStale = true
  #notifications = new Session()
  #areNotificationsStale = true

  end = () => this.#changes.end()

  /** For what may change any row. */
  refreshAll() {
    this.#areAllStale = true
  }

  /** For what a row shows beside its messages. */
  refreshConversation(sessionId: string) {
    this.#stale.add(sessionId)
  }

  refreshPerson(userId: string) {
    this.#changedPeople.add(userId)
  }

  refreshNotifications() {
    this.#areNotificationsStale = true
  }

  get isUpToDate(): boolean {
    return !this.#areAllStale && !this.#stale.size && !this.#changedPeople.size
  }

  /** Reads a portion of what is to be read. Gives all rows that are known then. */
  async read(): Promise<Session[]> {
    try {
      // Whoever returns has just left what he read, and SQLite may still be noting that: it answers one after another.
      await this.#readNotifications()
      await this.#readPortion()
      return inOrder([...this.#sessions, this.#notifications])
    } catch (error) {
      this.refreshAll()
      this.refreshNotifications()
      throw error
    }
  }

  async #readNotifications() {
    if (!this.#areNotificationsStale) return
    this.#areNotificationsStale = false
    this.#notifications = await readNotificationRow()
  }

  async #readPortion() {
    if (this.#areAllStale) await this.#findAll()
    if (this.#changedPeople.size) this.#findPeople()
    const ids = [...new Set([...this.#changes.take(), ...this.#stale])]
    const next = new Set(ids.splice(0, this.#sessions.length ? portion : firstCount))
    this.#stale = new Set(ids)
    if (!next.size) return
    const found = await SessionCache.getSessionsByIds([...next])
    this.#sessions = [...this.#sessions.filter(({ sessionId }) => !next.has(sessionId)), ...found]
  }

  async #findAll() {
    this.#areAllStale = false
    const ids = await SessionCache.getSessionIds()
    const pinned = ids.filter(id => PrefsChatSetting.chatSessionTopIds.includes(id))
    // With those that may have left the list.
    this.#stale = new Set([...pinned, ...ids, ...this.#sessions.map(({ sessionId }) => sessionId)])
  }

  #findPeople() {
    const people = this.#changedPeople
    this.#changedPeople = new Set()
    const isChanged = (id: string) => people.has(id)
    for (const { sessionId, chatGroup, latestSenderId } of this.#sessions)
      if (isChanged(sessionId) || isChanged(latestSenderId) || chatGroup?.memberIds.some(isChanged))
        this.#stale.add(sessionId)
  }
}

const firstLaunch = () => Math.trunc(PreferenceData.firstLaunchTime.getValue() / 1000)

async function readNotificationRow(): Promise<Session> {
  const [latest, unread] = await Promise.all([
    NotificationCache.queryLatestNotificationByTypes([]),
    NotificationCache.getUnreadNotificationCountByTypes([]),
  ])
  if (latest) return Session.fromNotification(latest, unread)
  const time = firstLaunch()
  return Session.of({
    sessionType: SessionType.Notification,
    latestMsg: noNotifications,
    createdAt: time,
    updatedAt: time,
  })
}

/** The pinned conversations, then the others with the row of the notifications among them; each the newest first. */
function inOrder(rows: Session[]): Session[] {
  const earliest = firstLaunch()
  const pinned = new Set(PrefsChatSetting.chatSessionTopIds)
  const timeOf = (row: Session) =>
    isNotificationRow(row) ? Math.max(row.updatedAt, earliest) : row.updatedAt
  return rows.sort(
    (one, other) =>
      Number(pinned.has(other.sessionId)) - Number(pinned.has(one.sessionId)) ||
      timeOf(other) - timeOf(one) ||
      other.rowId - one.rowId,
  )
}

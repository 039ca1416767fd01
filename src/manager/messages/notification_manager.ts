import { SessionCache } from '../../cache/conversations/session_cache'
import { methodChannel, nothing } from '../../channel/method_channel'
import { eventBus } from '../../eventbus/event_bus'
import { NewWithdrawChatEvent } from '../../eventbus/events'
import { account } from '../../model/account'
import type { Chat } from '../../model/chat'
import { chatTraitsOf } from '../../model/enum/chat_type'
import { SessionType } from '../../model/enum/enums'
import { memberAt } from '../../model/json'
import type { Session } from '../../model/session'
import { nowInSeconds } from '../../model/time'
import { latestOnly } from '../../utils/latest_only'
import { showInnerChatNotification } from '../../utils/message'
import { PreferenceData } from '../../utils/preferences'

export enum NotificationMode {
  /** A banner within the app, which is in front. */
  Inner,
  /** A notification of the phone. */
  System,
}

/** The screen in front, as far as it already shows new messages. */
interface CurrentRoute {
  name?: string
  args?: unknown
}

const notifications = methodChannel('notifications')
/** Those of an earlier start may still stand in the shade. */
let nextId = nowInSeconds()
/** The ids of the messages of which the phone tells. */
const announced = new Set<string>()

/** Tells the user of new messages, unless he sees them anyway. */
export const NotificationManager = {
  notificationType: NotificationMode.Inner,
  /** Set by the home screen and by conversations while they are in front. */
  currentRouteSettings: undefined as CurrentRoute | undefined,

  init() {
    void notifications('initialize', nothing)
  },

  cancelAll() {
    announced.clear()
    void notifications('cancelAll', nothing)
  },

  showLocalChatNotification: (chat: Chat): Promise<void> =>
    NotificationManager.notificationType === NotificationMode.System ? notify(chat) : showBanner(chat),
}

function isInView(chat: Chat): boolean {
  const { name, args } = NotificationManager.currentRouteSettings ?? {}
  if (name === '/home') return true
  return name === '/chat' && (args as { session: Session }).session.sessionId === chat.getSessionId()
}

/** The conversation of a message, as it is stored. With its first message a group is only being fetched. */
async function sessionOf(chat: Chat): Promise<Session | undefined> {
  const isSameAccount = account.watch()
  const sessionId = chat.getSessionId()
  let session = await SessionCache.querySessionById(sessionId)
  if (!session && isSameAccount()) {
    await SessionCache.groupChecked(sessionId)
    session = isSameAccount() ? await SessionCache.querySessionById(sessionId) : undefined
  }
  return isSameAccount() ? session : undefined
}

let latest: Chat
/** Of a burst of messages only so many are looked up as can be. */
const lookUpLatest = latestOnly(async () => {
  const chat = latest
  return { chat, session: await SessionCache.querySessionById(chat.getSessionId()) }
})

async function showBanner(chat: Chat) {
  if (isInView(chat) || !PreferenceData.showInAppNotification.getValue()) return
  const isSameAccount = account.watch()
  latest = chat
  const found = await lookUpLatest()
  if (found.chat !== chat || !isSameAccount()) return
  const session = found.session ?? (await sessionOf(chat))
  if (!session) return
  // The user may have left the app meanwhile, or opened the conversation.
  if (NotificationManager.notificationType === NotificationMode.System) return notify(chat)
  if (!isInView(chat)) showInnerChatNotification(session)
}

async function notify(chat: Chat) {
  if (chat.isSender || !chat.isValidChatMessage) return
  announced.add(chat.id)
  const [title, body] = await wordsOf(chat)
  // It may have been recalled meanwhile, or the user is back.
  if (title && body && announced.has(chat.id))
    await notifications('show', nothing, { id: nextId++, title, body, payload: chat.id })
}

/** What its sender has taken back can't be read in the shade either. */
eventBus.on(NewWithdrawChatEvent, ({ chatIds }) => {
  for (const payload of chatIds)
    if (announced.delete(payload)) void notifications('cancel', nothing, { payload })
})

async function wordsOf(chat: Chat): Promise<[title?: string, body?: string]> {
  const sender = chat.sender?.displayName
  switch (memberAt<SessionType>(SessionType, chat.sessionType)) {
    case SessionType.User:
      return [sender, chat.chatContent]
    case SessionType.Group: {
      // A group without a name bears those of its members, whom a message doesn't bring.
      const title = chat.chatGroup?.displayName || (await sessionOf(chat))?.chatGroup?.displayName
      // News of the group name him by themselves.
      const says = chatTraitsOf(chat).isMessage ? `${sender}：` : ''
      return [title, chat.chatContent && says + chat.chatContent]
    }
    default:
      return []
  }
}

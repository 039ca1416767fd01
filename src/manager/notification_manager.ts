import { SessionCache } from '../cache/session_cache'
import { methodChannel, nothing } from '../channel/method_channel'
import { account } from '../model/account'
import type { Chat } from '../model/chat'
import { SessionType } from '../model/enum/enums'
import { memberAt } from '../model/json'
import type { Session } from '../model/session'
import { showInnerChatNotification } from '../utils/message'
import { PreferenceData } from '../utils/preferences'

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
let nextId = 0

/** Tells the user of new messages, unless he sees them anyway. */
export const NotificationManager = {
  notificationType: NotificationMode.Inner,
  /** Set by the home screen and by conversations while they are in front. */
  currentRouteSettings: undefined as CurrentRoute | undefined,

  init() {
    void notifications('initialize', nothing)
  },

  cancelAll() {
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

async function showBanner(chat: Chat) {
  if (isInView(chat) || !PreferenceData.showInAppNotification.getValue()) return
  const session = await sessionOf(chat)
  // The user may have opened the conversation meanwhile.
  if (session && !isInView(chat)) showInnerChatNotification(session)
}

async function notify(chat: Chat) {
  if (chat.isSender || !chat.isValidChatMessage) return
  const [title, body] = await wordsOf(chat)
  if (!title || !body) return
  await notifications('show', nothing, { id: nextId++, title, body, payload: chat.id })
}

async function wordsOf(chat: Chat): Promise<[title?: string, body?: string]> {
  const sender = chat.sender?.displayName
  switch (memberAt<SessionType>(SessionType, chat.sessionType)) {
    case SessionType.User:
      return [sender, chat.chatContent]
    case SessionType.Group: {
      // A group without a name bears those of its members, whom a message doesn't bring.
      const title = chat.chatGroup?.displayName || (await sessionOf(chat))?.chatGroup?.displayName
      return [title, chat.chatContent && `${sender}：${chat.chatContent}`]
    }
    default:
      return []
  }
}

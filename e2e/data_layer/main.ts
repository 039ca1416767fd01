// The app without its screens. Tests and measurements drive it from outside, through `app`.
import { ChatCache } from '../../src/cache/chat_cache'
import { DatabaseManager } from '../../src/cache/database_manager'
import { SessionCache } from '../../src/cache/session_cache'
import { installPhone, phone } from '../../src/channel/phone'
import { eventBus } from '../../src/eventbus/event_bus'
import * as events from '../../src/eventbus/events'
import { openBrowserPhone } from '../../src/host/browser/browser_phone'
import { textDelivery } from '../../src/manager/deliveries'
import { mqttClient } from '../../src/manager/push_client'
import { newMessage, sendMessage } from '../../src/manager/sending'
import { superviseSession } from '../../src/manager/sign_in'
import { synchronise } from '../../src/manager/synchronise'
import { signInByCode } from '../../src/manager/test_sign_in'
import { ChatType } from '../../src/model/enum/chat_type'
import { DeviceInfo } from '../../src/utils/device_info'
import { DirectoryInfo } from '../../src/utils/directory_info'
import { PreferenceData } from '../../src/utils/preferences'

/** Sends a text into a conversation that is stored. */
async function sendText(sessionId: string, content: string) {
  const session = await SessionCache.querySessionById(sessionId)
  await sendMessage(newMessage(session!, ChatType.Text, { content }), textDelivery)
}

/** The newest messages of a conversation, oldest first, with their states on this phone. */
async function messagesOf(sessionId: string, size = 10_000) {
  const rows = await ChatCache.loadPreviousChatData(sessionId, 0, 1, size)
  return rows.reverse().map(({ chat: { id, content }, state }) => ({ id, content, state }))
}

const driver = {
  ChatCache,
  SessionCache,
  eventBus,
  events,
  phone,
  signInByCode,
  synchronise,
  sendText,
  messagesOf,
}

declare global {
  /** Set once the app has started, and whoever was signed in is so again. */
  var app: typeof driver
}

installPhone(await openBrowserPhone())
superviseSession(() => {})
await Promise.all([DeviceInfo.init(), DirectoryInfo.init()])
PreferenceData.loadLoginUser()
if (PreferenceData.loginUser) {
  await DatabaseManager.init(PreferenceData.loginUser)
  mqttClient.checkConnect()
}
globalThis.app = driver

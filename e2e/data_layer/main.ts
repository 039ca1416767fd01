// The app without its screens. Tests and measurements drive it from outside, through `app`.
import { ChatCache } from '../../src/cache/chat_cache'
import { ChatGroupCache } from '../../src/cache/chat_group_cache'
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
import { signInByCode } from '../../src/testing/sign_in'
import { Chat } from '../../src/model/chat'
import { ChatType } from '../../src/model/enum/chat_type'
import { SessionType } from '../../src/model/enum/enums'
import { Image } from '../../src/model/image'
import { SimpleUser } from '../../src/model/user'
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
  const rows = await ChatCache.getChatsBefore(sessionId, undefined, size)
  return rows.reverse().map(({ chat: { id, content }, state }) => ({ id, content, state }))
}

/** Fills a conversation with a history: a text a minute, the first of them with words that no other has. */
async function fill(sessionId: string, count: number, { name = '张三', unread = 0, groupId = '' } = {}) {
  const chatGroup = await ChatGroupCache.queryById(groupId)
  const friend = SimpleUser.of({ id: sessionId, userType: 1, name })
  const now = Math.floor(Date.now() / 1000)
  const texts = [
    '好的，没问题！',
    '晚上一起吃饭吗？',
    '刚才在忙，现在看到了。',
    'OK 👌',
    '这个主意不错，算我一个。',
  ]
  const message = (index: number) =>
    Chat.of({
      id: `${sessionId}${String(index).padStart(9, '0')}`,
      sessionId: PreferenceData.loginUser!.id,
      sessionType: SessionType.User,
      sender: friend,
      chatUser: friend,
      ...(chatGroup && { sessionId: groupId, sessionType: SessionType.Group, chatGroup }),
      chatType: ChatType.Text,
      content: index ? `${texts[index % texts.length]} ${index}` : '很久以前的一句话',
      createdAt: now - 60 * (count - index),
    })
  const store = async (from: number, to: number) => {
    for (let start = from; start < to; start += 1000) {
      const length = Math.min(1000, to - start)
      await SessionCache.inertPushChats(Array.from({ length }, (_, offset) => message(start + offset)))
    }
  }
  await store(0, count - unread)
  await ChatCache.readAllChats(groupId || sessionId)
  await store(count - unread, count)
}

/** Fills a conversation with pictures, each with a cached file in a folder of its own. They share their thumbnail. */
async function fillWithPictures(sessionId: string, name: string, count: number) {
  const friend = SimpleUser.of({ id: sessionId, userType: 1, name })
  const canvas = new OffscreenCanvas(200, 200)
  canvas.getContext('2d')!.fillRect(0, 0, 200, 200)
  const picture = await canvas.convertToBlob({ type: 'image/jpeg' })
  const cache = (key: string) => phone().files.write(DirectoryInfo.objectCacheFilePath(key), picture)
  const thumbnailPath = `d/${sessionId}/thumbnail`
  const chats = Array.from({ length: count }, (_, index) =>
    Chat.of({
      id: `picture${index}`,
      sessionId: PreferenceData.loginUser!.id,
      sessionType: SessionType.User,
      sender: friend,
      chatUser: friend,
      chatType: ChatType.Image,
      image: Image.of({ mediumPath: `d/${sessionId}/c/picture${index}/image/medium`, thumbnailPath }),
      createdAt: Math.floor(Date.now() / 1000),
    }),
  )
  await Promise.all([thumbnailPath, ...chats.map(({ image }) => image!.mediumPath)].map(cache))
  await SessionCache.inertPushChats(chats)
}

const driver = {
  fillWithPictures,
  mqttClient,
  fill,
  ChatCache,
  SessionCache,
  eventBus,
  events,
  signInByCode,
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

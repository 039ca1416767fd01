// The app without its screens. Tests and measurements drive it from outside, through `app`.
import { ChatCache } from '../../src/cache/conversations/chat_cache'
import { ChatGroupCache } from '../../src/cache/groups/chat_group_cache'
import { messageColumns, openConversations, tableOf } from '../../src/cache/conversations/conversation_tables'
import { DatabaseManager } from '../../src/cache/database_manager'
import { SessionCache } from '../../src/cache/conversations/session_cache'
import { installPhone, phone } from '../../src/channel/phone'
import { eventBus } from '../../src/eventbus/event_bus'
import * as events from '../../src/eventbus/events'
import { openBrowserPhone } from '../../src/host/browser/browser_phone'
import { textDelivery } from '../../src/manager/messages/deliveries'
import { mqttClient } from '../../src/manager/messages/push_client'
import { newMessage, sendMessage } from '../../src/manager/messages/sending'
import { superviseSession } from '../../src/manager/account/sign_in'
import { signInByCode } from '../../src/testing/sign_in'
import { Audio } from '../../src/model/audio'
import { Chat } from '../../src/model/chat'
import { ChatGroup } from '../../src/model/chat_group'
import { ChatType } from '../../src/model/enum/chat_type'
import { SessionType } from '../../src/model/enum/enums'
import { Image } from '../../src/model/image'
import { SimpleUser } from '../../src/model/user'
import { DeviceInfo } from '../../src/utils/device_info'
import { DirectoryInfo } from '../../src/utils/directory_info'
import { PreferenceData } from '../../src/utils/preferences'

/** What a pushed message must say of such a group, which the server doesn't know. */
const groupVersions = { membersVersion: 'v', managersVersion: 'v', nicknamesVersion: 'v' }
const groupIdAt = (index: number) => `group${index}`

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
  // Its messages may have come before the group.
  await SessionCache.groupChecked(groupId)
  const chatGroup = await ChatGroupCache.queryById(groupId)
  if (groupId && !chatGroup) throw new Error(`The phone doesn't know the group ${groupId}`)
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

/**
 * Conversations with these friends, and as many with groups of them. The first are the busiest and the newest. SQLite
 * makes their messages in seconds, as copies of ten: six texts, three voices and a picture.
 */
async function fillAll(friends: { id: string; name: string }[], messageCount: number) {
  const me = PreferenceData.loginUser!.id
  const conversations = friends.flatMap(({ id }, index) => [
    { id, type: SessionType.User },
    { id: groupIdAt(index), type: SessionType.Group },
  ])
  for (const index of friends.keys()) {
    const members = Array.from({ length: 30 }, (_, at) => friends[(index + 7 * at) % friends.length]!.id)
    const group = { id: groupIdAt(index), name: `群聊${index}`, state: 1, ...groupVersions }
    await ChatGroupCache.insertOrUpdate(ChatGroup.of({ ...group, memberIds: [me, ...new Set(members)] }))
  }

  const sample = friends[0]!
  const sender = SimpleUser.of({ ...sample, userType: 1 })
  const common = { sessionId: me, sessionType: SessionType.User, sender, chatUser: sender }
  const samples = Array.from({ length: 10 }, (_, kind): Partial<Chat> => {
    const file = `d/${sample.id}/c/${kind}`
    const asrContent = '刚才在忙，现在看到了。'
    if (kind < 6) return { chatType: ChatType.Text, content: `${asrContent}晚上一起吃饭吗？ ${kind}` }
    if (kind < 9)
      return {
        chatType: ChatType.Audio,
        audio: Audio.of({ audioPath: `${file}/audio/voice`, duration: 4e6, asrContent }),
      }
    return {
      chatType: ChatType.Image,
      image: Image.of({ largePath: `${file}/large`, mediumPath: `${file}/medium` }),
    }
  })
  await SessionCache.inertPushChats(
    samples.map((fields, kind) => Chat.of({ ...common, ...fields, id: `sample${kind}`, createdAt: 1 })),
  )
  const database = await openConversations(conversations.map(({ id }) => id))
  await database.execute(`CREATE TEMP TABLE sample AS SELECT * FROM ${tableOf(sample.id)}`)
  await ChatCache.deleteAllChat(sample.id)

  const now = Math.floor(Date.now() / 1000)
  const weights = conversations.map((_, place) => 1 / (place + 3))
  const total = weights.reduce((sum, weight) => sum + weight, 0)
  for (const [place, { id, type }] of conversations.entries()) {
    const count = Math.max(3, Math.round((messageCount * weights[place]!) / total))
    const isGroup = type === SessionType.Group
    const own: Record<string, string> = {
      chat_id: `'${id} ' || n.i`,
      session_id: `'${isGroup ? id : me}'`,
      session_type: String(type),
      sender_id: `'${isGroup ? sample.id : id}'`,
      is_read: `n.i < ${0.93 * count}`,
      created_at: `${now - 60 * place} - 300 * (${count} - n.i)`,
    }
    const columns = messageColumns.columnNames.filter(column => column !== 'id')
    await database.execute(
      `WITH RECURSIVE n (i) AS (SELECT 0 UNION ALL SELECT i + 1 FROM n WHERE i + 1 < ${count})
        INSERT INTO ${tableOf(id)} (${columns.join(', ')})
        SELECT ${columns.map(column => own[column] ?? `sample.${column}`).join(', ')}
        FROM n JOIN sample ON sample.id = n.i % 10 + 1`,
    )
    await SessionCache.insertOrUpdateSession(id, type)
  }
}

const driver = {
  fillAll,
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

import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest'
import type { TestControls } from '../../../sandbox/test_controls'
import { ChatGroupCache, ChatGroupState } from '../../cache/groups/chat_group_cache'
import { NotificationCache } from '../../cache/conversations/notification_cache'
import { SessionCache } from '../../cache/conversations/session_cache'
import { SessionTopicCache } from '../../cache/conversations/session_topic_cache'
import { StatusCache } from '../../cache/people/status_cache'
import { UserCache } from '../../cache/people/user_cache'
import { eventBus } from '../../eventbus/event_bus'
import * as events from '../../eventbus/events'
import type { MemoryPhone } from '../../host/memory/memory_phone'
import { account } from '../../model/account'
import { Audio } from '../../model/audio'
import { ChatDataState } from '../../model/chat_data'
import { ChatType } from '../../model/enum/chat_type'
import { AudioType, MediaPermissionType, OSSPutType, SessionType } from '../../model/enum/enums'
import { Language } from '../../model/enum/named_enums'
import { Image } from '../../model/image'
import type { AsrResult } from '../../model/job_result'
import { MQTTMessageType as Type } from '../../model/push_message'
import type { Session } from '../../model/session'
import type { User } from '../../model/user'
import { HttpApi } from '../../net/http_api'
import { storedChats } from '../../testing/conversation'
import { PreferenceData } from '../../utils/preferences'
import { pictureDelivery, textDelivery, voiceDelivery } from './deliveries'
import { type Delivery, newMessage, sendMessage } from './sending'
import { startTestApp } from '../../testing/app'
import { synchronise } from '../account/synchronise'
import { signInByCode } from '../../testing/sign_in'
import { soon } from '../../testing/waiting'
import { upload } from '../files/upload'

let server: TestControls
let phone: MemoryPhone
let close: () => Promise<void>
let me: User
/** A friend, who answers to every message; another one; and somebody who isn't a friend yet. */
let friend: string
let quietFriend: string
let stranger: string

beforeAll(async () => {
  ;({ server, phone, close } = await startTestApp({ speed: 20 }))
  const people = await server.people()
  const idOf = (name: string) => people.find(person => person.name === name)!.id
  friend = idOf('张三')
  quietFriend = idOf('林夏')
  stranger = idOf('孙悦')
  me = await signInByCode((await server.newUser()).account)
  await synchronise()
})
afterAll(() => close())

let fired: object[] = []
for (const event of Object.values(events)) eventBus.on(event, one => fired.push(one))
beforeEach(() => {
  fired = []
})
/** The next event of a kind, once it has been fired. */
const event = <T extends object>(type: new (...fields: never[]) => T, isMeant = (_event: T) => true) =>
  soon(() => {
    const found = fired.find((one): one is T => one instanceof type && isMeant(one))
    expect(found).toBeDefined()
    return found!
  })
/** Tells how the sending of a message has ended. */
const end = () => event(events.ChatEvent, ({ chatData }) => chatData.state !== ChatDataState.Sending)

const session = async (id: string): Promise<Session> => {
  const found = await SessionCache.querySessionById(id)
  expect(found).toBeDefined()
  return found!
}
const stored = async (sessionId: string, chatId: string) =>
  (await storedChats(sessionId)).find(({ chat }) => chat.id === chatId)

/** Everything that was pushed has been acknowledged, each once. */
async function expectAllAcknowledged() {
  await soon(async () => {
    const acknowledged = (await server.log('puback')).filter(({ clientId }) => clientId === `client_${me.id}`)
    const ids = acknowledged.map(({ packetId }) => packetId).sort((a, b) => a! - b!)
    expect(ids).toEqual(ids.map((_, index) => index + 1))
  })
}

test('signing in brings what the server keeps and what has waited', async () => {
  const friends = await UserCache.getFriends({ isIgnoreAdmin: true, isIgnoreLoginUser: true })
  expect(friends).toHaveLength(10)
  expect(friends.find(({ name }) => name === '王大鹏')!.displayName).toBe('鹏哥')
  expect(account.doNotDisturbIds).toHaveLength(1)
  await soon(async () => {
    const sessions = await SessionCache.getSessions()
    const groups = sessions.flatMap(({ chatGroup }) => chatGroup?.memberIds.length ?? [])
    expect(groups.sort((a, b) => a - b)).toEqual([3, 4, 4, 5, 30])
    expect(sessions.find(({ sessionId }) => sessionId === friend)).toMatchObject({ unreadMsgNum: 5 })
  })
  await expectAllAcknowledged()
})

/** Sends a message while looking at it: first as it is stored here, then as the server has made it. */
async function send(chatType: ChatType, parts: Parameters<typeof newMessage>[2], deliver: Delivery) {
  const row = newMessage(await session(friend), chatType, parts)
  const { id } = row.chat
  let whileSending: unknown
  await sendMessage(row, deliver, () => (whileSending = stored(friend, id)))
  expect(await whileSending).toMatchObject({ state: ChatDataState.Sending, chat: { id, ...parts } })
  const { chatId, chatData } = await end()
  expect(chatId).toBe(id)
  expect(await stored(friend, id)).toBeUndefined()
  expect(await stored(friend, chatData.chat!.id)).toEqual(chatData)
  expect(chatData.state).toBe(ChatDataState.Sent)
  return chatData.chat!
}

test('a text, a voice and a picture are stored before they are sent, then replaced by the server’s copy', async () => {
  await send(ChatType.Text, { content: '在吗？' }, textDelivery)

  fired = []
  await phone.files.write('/voice', new Uint8Array(64_000))
  const voice = await upload.voice(OSSPutType.ChatWithAudio, '/voice')
  const { requestId, key: audioPath } = voice!
  const ossPutType = OSSPutType.ChatWithAudio
  await HttpApi.asr({ requestId, audioPath, ossPutType, language: Language.ZH })
  const { result } = await event<{ result: AsrResult }>(events.AsrResultEvent)
  const { duration, text, asrRequestId } = result
  const audio = Audio.of({ id: 'recording', audioPath, duration, asrContent: text })
  const raw = { audioType: AudioType.Raw, asrRequestId }
  const spoken = await send(ChatType.Audio, { id: audio.id, audio }, voiceDelivery(raw))
  expect(spoken.audio).toMatchObject({ duration, asrContent: text })

  fired = []
  await phone.files.write('/picture', new Uint8Array(1000))
  const info = { width: 30, height: 40, size: 1000 }
  const image = Image.of({ largePath: '/picture', ...info })
  const shown = await send(ChatType.Image, { image }, pictureDelivery('/picture', info))
  expect(shown.image).toMatchObject(info)
  expect(shown.image?.largePath).toMatch(/^d\//)
  await expectAllAcknowledged()
  expect((await session(friend)).unreadMsgNum).toBeGreaterThan(0)
})

test('a message that the server refuses stays, as failed', async () => {
  await server.reply({ path: '/chat/add_text_chat', code: 6031, msg: '消息已被对方拒收' })
  const row = newMessage(await session(friend), ChatType.Text, { content: '失败' })
  await sendMessage(row, textDelivery)
  expect(row.state).toBe(ChatDataState.Failed)
  expect(await stored(friend, row.chat.id)).toMatchObject({ state: ChatDataState.Failed })
  expect(await end()).toEqual(new events.ChatEvent(row.chat.id, row))
})

test('a message whose reply is lost isn’t taken for failed', async () => {
  await server.reply({ path: '/chat/add_text_chat', httpStatus: 502, performs: true })
  const row = newMessage(await session(friend), ChatType.Text, { content: '丢了回复' })
  await sendMessage(row, textDelivery)
  await soon(async () => {
    const chats = await storedChats(friend)
    const found = chats.filter(({ chat }) => chat.content === '丢了回复')
    expect(found.map(({ state }) => state)).toEqual([ChatDataState.Sent])
    expect(fired).toContainEqual(new events.ChatEvent(row.chat.id, found[0]!))
  })
  await expectAllAcknowledged()
})

test('messages of others arrive unread, and recalled ones become a notice', async () => {
  // The list's order knows seconds only.
  await server.ask('clock', { seconds: 5 })
  const id = await server.write(quietFriend, me.id, '晚上吃什么？')
  await soon(async () =>
    expect(await stored(quietFriend, id)).toMatchObject({ chat: { content: '晚上吃什么？' } }),
  )
  await event(events.NewPushChatEvent)
  expect(await session(quietFriend)).toMatchObject({ unreadMsgNum: 1, latestMsg: '晚上吃什么？' })
  // The other friend may still be answering the messages before.
  const others = (await SessionCache.getSessions()).filter(({ sessionId }) => sessionId !== friend)
  expect(others[0]).toMatchObject({ sessionId: quietFriend })

  const body = { chatId: id, sessionId: me.id, sessionType: SessionType.User }
  await server.as(quietFriend, '/chat/withdraw_chat', body)
  expect(await event(events.NewWithdrawChatEvent)).toEqual({ chatIds: [id] })
  expect(await stored(quietFriend, id)).toMatchObject({ chat: { chatType: ChatType.Withdraw, content: '' } })
  await expectAllAcknowledged()
})

test('a group follows what its members do', async () => {
  const groups = (await SessionCache.getSessions()).flatMap(({ chatGroup }) => chatGroup ?? [])
  const { id: chatGroupId, leaderId, memberIds } = groups.find(({ name }) => name === '饭搭子')!
  const act = (path: string, body: object) =>
    server.as(leaderId, `/chat_group/${path}`, { chatGroupId, ...body })
  const group = () => ChatGroupCache.queryById(chatGroupId)
  const other = memberIds.find(id => id !== leaderId && id !== me.id)!

  await act('set_name', { name: '早起群' })
  await act('set_nickname', { nickname: '群主大人' })
  await act('add_managers', { managerIds: [other] })
  await act('add_members', { memberIds: [stranger] })
  await act('remove_members', { memberIds: [other] })
  await soon(async () =>
    expect(await group()).toMatchObject({
      name: '早起群',
      nicknames: new Map([[leaderId, '群主大人']]),
      managerIds: [],
      memberIds: [...memberIds.filter(id => id !== other), stranger],
    }),
  )
  expect(await event(events.ChatGroupUpdateEvent)).toEqual({ chatGroupId })
  await server.write(leaderId, chatGroupId, '大家早', SessionType.Group)
  await soon(async () => expect(await session(chatGroupId)).toMatchObject({ latestMsg: '群主大人:大家早' }))

  await act('remove_members', { memberIds: [me.id] })
  await soon(async () => expect(await group()).toMatchObject({ state: ChatGroupState.Removed }))
  expect((await group())!.memberIds).not.toContain(me.id)
  await act('add_members', { memberIds: [me.id] })
  await soon(async () => expect(await group()).toMatchObject({ state: ChatGroupState.Normal }))
  await act('dissolution', {})
  await soon(async () => expect(await group()).toMatchObject({ state: ChatGroupState.Dissolved }))
  await expectAllAcknowledged()
})

test('friends come and go, with their requests, posts, statuses and topics', async () => {
  await server.as(stranger, '/friend/add_friend_request', { friendId: me.id, description: '我是孙悦' })
  await event(events.NewNotificationEvent)
  const request = await NotificationCache.queryLatestNotificationByTypes([])
  expect(await HttpApi.acceptFriendRequest({ notificationId: request!.id })).toMatchObject({ code: 0 })
  await soon(async () => expect(await UserCache.isFriend(stranger)).toBe(true))

  await server.showStatus(stranger, '[开心]')
  expect(await event(events.UpdateUserStatusEvent)).toEqual({ userIds: [stranger] })
  expect(await StatusCache.queryStatusByUserId(stranger)).toMatchObject({ condition: '[开心]' })

  await server.publish(stranger, MediaPermissionType.FriendsReadable)
  await event(events.UnreadFriendMediaCountEvent)
  expect(PreferenceData.unreadFriendMediaCount.getValue()).toBe(1)

  const conversation = { sessionId: me.id, sessionType: SessionType.User }
  await server.as(stranger, '/topic/start_session_topic', conversation)
  await event(events.SessionTopicEvent)
  const isOnTopic = () => SessionTopicCache.isSessionTopicMode(me.id, stranger, SessionType.User)
  expect(await isOnTopic()).toBe(true)
  await server.as(stranger, '/topic/stop_session_topic', conversation)
  await soon(async () => expect(await isOnTopic()).toBe(false))

  await server.as(stranger, '/friend/delete_friend', { deleteUserID: me.id })
  expect(await event(events.FriendModifyEvent)).toBeDefined()
  await event(events.DeleteMediaEvent)
  await soon(async () => expect(await UserCache.isFriend(stranger)).toBe(false))
  await expectAllAcknowledged()
})

test('results of the server’s jobs are heard and acknowledged', async () => {
  const results = {
    [Type.PushNotificationRequest]: ['NewNotificationEvent'],
    [Type.NewSessionTopicChats]: ['NewSessionTopicChatsEvent'],
    [Type.PushTextToSpeechClone]: ['TtsCloneResultEvent'],
    [Type.PushUseSpeakerInit]: ['UseSpeakerInitResultEvent'],
    [Type.PushUseSpeakerSwitch]: ['UseSpeakerSwitchResultEvent'],
    [Type.PushSpeakerAvailable]: ['AISpeakerAvailableResultEvent', 'NewNotificationEvent'],
    [Type.PushAIUserSpeakerPrepared]: ['AISpeakerResultEvent'],
    [Type.PushAIStandInCheckKeyContent]: ['AIStandInSettingCheckKeyContentResultEvent'],
    [Type.PushSetAIStandInSettings]: ['SetAIStandInSettingsResultEvent'],
    [Type.PushAIStandInChatAutoReply]: ['AIStandInChatAutoReplyResultEvent'],
    [Type.PushAIStandInSettingMatchResult]: ['AIStandInSettingMatchResultEvent'],
    [Type.PushAIStandInFriendlinessResult]: ['AIStandInFriendlinessResultEvent'],
    [Type.PushResetAIStandInSettingsDescAudio]: ['ResetAIStandInSettingDescAudioResultEvent'],
    [Type.PushAITtsClone]: ['AITtsCloneResultEvent'],
    [Type.PushThirdPartLoginToken]: ['ThirdPartLoginResultEvent'],
    [Type.PushGenerateAIActorFace]: ['AIActorAvatarResultEvent'],
    [Type.PushAIActorNewChat]: ['NewAIActorChatEvent'],
    [Type.PushAIActorSessionChatImage]: ['AIActorSessionChatImageResultEvent'],
  }
  for (const type of Object.keys(results)) await server.push(me.id, Number(type), { topic_id: 'topic' })
  await expectAllAcknowledged()
  const names = () => fired.map(({ constructor }) => constructor.name)
  await soon(() => expect(names()).toEqual(expect.arrayContaining(Object.values(results).flat())))
})

import { beforeEach, expect, test, vi } from 'vitest'
import { Media } from '../../model/chat'
import { ChatCache } from '../../cache/conversations/chat_cache'
import { MediaCache } from '../../cache/posts/media_cache'
import { NotificationCache } from '../../cache/conversations/notification_cache'
import { SessionCache } from '../../cache/conversations/session_cache'
import { SessionTopicCache } from '../../cache/conversations/session_topic_cache'
import { StatusCache } from '../../cache/people/status_cache'
import { installPhone, phone } from '../../channel/phone'
import { eventBus } from '../../eventbus/event_bus'
import * as events from '../../eventbus/events'
import { MemoryPhone } from '../../host/memory/memory_phone'
import { account } from '../../model/account'
import { ChatType } from '../../model/enum/chat_type'
import { NotificationType, SessionType } from '../../model/enum/enums'
import { MQTTMessageType as Type } from '../../model/push_message'
import { User } from '../../model/user'
import { storedChats } from '../../testing/conversation'
import { eventsDelivered } from '../../testing/waiting'
import { DirectoryInfo } from '../../utils/directory_info'
import { PreferenceData } from '../../utils/preferences'
import { installChatNotification } from './chat_notification'
import { onPushData } from './push_dispatch'
import { signIn, signOut } from '../account/sign_in'

const me = { id: 'me1', userType: 1, name: '我', avatarThumbnail: '' }
const friend = { id: 'friend1', userType: 1, name: '张三', avatarThumbnail: '' }

const notified: string[] = []
const fired: object[] = []
for (const event of Object.values(events)) eventBus.on(event, one => fired.push(one))
/** What has been fired since the last call, by name and fields. */
async function heard() {
  await eventsDelivered()
  return fired.splice(0).map(event => [event.constructor.name, ...Object.values(event)])
}

const push = (type: number, data?: unknown) => onPushData(JSON.stringify({ type, data }))
const pushChats = (...chats: object[]) => push(Type.PushChat, { chats, startPushTs: 1 })

/** A message of the friend's, or with `sender: me` one to him. */
function chat(id: string, values: { sender?: typeof me } & Record<string, unknown> = {}) {
  const [sender, chatUser] = values.sender === me ? [me, friend] : [friend, me]
  return {
    id,
    sessionId: chatUser.id,
    sessionType: SessionType.User,
    chatType: ChatType.Text,
    content: `text of ${id}`,
    createdAt: 1_700_000_000,
    expiration: 604_800,
    sender,
    chatUser,
    ...values,
  }
}
const recall = (chatId: string) =>
  chat(`recall of ${chatId}`, { chatType: ChatType.Withdraw, content: chatId })

async function stored() {
  const chats = await storedChats(friend.id)
  return chats.map(({ chat }) => [chat.id, chat.chatType, chat.content])
}

beforeEach(async () => {
  installPhone(new MemoryPhone())
  await signOut()
  await signIn('token', User.fromJson(me))
  installChatNotification(({ id }) => notified.push(id))
  notified.length = 0
  await heard()
})

test('a batch is stored, announced once and notified once, however often it comes', async () => {
  const batch = [
    chat('a'),
    chat('b', { sender: me }),
    chat('c', { sender: me, chatType: ChatType.Condition }),
  ]
  const foreign = chat('d', { chatUser: { ...me, id: 'somebody else' } })
  for (const _ of [1, 2]) {
    expect(await pushChats(...batch, foreign)).toBe(true)
    expect(await heard()).toEqual([['NewPushChatEvent']])
  }
  expect((await stored()).map(([id]) => id)).toEqual(['a', 'c'])
  expect(notified).toEqual(['a'])
  expect(await SessionCache.getSessions()).toMatchObject([{ sessionId: friend.id }])

  account.doNotDisturbIds = [friend.id]
  await pushChats(chat('e'))
  expect(notified).toEqual(['a'])
  account.doNotDisturbIds = []
  await Promise.all([pushChats(chat('f')), pushChats(chat('f'))])
  expect(notified).toEqual(['a', 'f'])
})

test('whoever writes under a new name is told of once, and nobody else', async () => {
  const [renamed, pictured] = [
    { ...friend, name: '张三丰' },
    { ...friend, id: 'stranger', avatarThumbnail: 'new' },
  ]
  await pushChats(chat('a'), chat('b', { sender: { ...friend, id: 'stranger' } }))
  await pushChats(chat('c'), chat('d', { chatUser: { ...me, name: '从前的我' } }))
  expect(await heard()).toEqual([['NewPushChatEvent']])
  await pushChats(chat('e'), chat('f', { sender: renamed }), chat('g', { sender: pictured }))
  const events = [
    ['UpdateUserInfoEvent', expect.objectContaining(renamed)],
    ['UpdateUserInfoEvent', expect.objectContaining(pictured)],
    ['NewPushChatEvent'],
  ]
  expect(await heard()).toEqual(events)
})

test('a recalled message stays recalled, whatever comes first', async () => {
  const notice = (id: string) => [id, ChatType.Withdraw, '']
  await pushChats(chat('a'), recall('a'))
  await pushChats(recall('b'), chat('b'))
  await Promise.all([pushChats(chat('c')), pushChats(recall('c'))])
  await Promise.all([pushChats(recall('d')), pushChats(chat('d'))])
  expect(await stored()).toEqual(['a', 'b', 'c', 'd'].map(notice))
  expect(await heard()).toContainEqual(['NewWithdrawChatEvent', ['b']])
})

test('a recalled comment can’t be read in the feed that the next start shows first', async () => {
  const comments = ['a', 'b'].map(id => chat(id, { chatType: ChatType.MediaText }))
  await MediaCache.insertMedias([Media.fromJson({ id: 'post', user: me, chats: comments })])
  await pushChats(recall('a'))
  const [post] = await MediaCache.getMedias()
  expect(post!.chats.map(({ id, content }) => [id, content])).toEqual([
    ['a', ''],
    ['b', 'text of b'],
  ])
})

test('a message whose recall comes first stands where it was written', async () => {
  await pushChats({ ...recall('a'), createdAt: 1_700_000_020 })
  await pushChats(chat('a'), chat('b', { createdAt: 1_700_000_010 }))
  expect((await stored()).map(([id]) => id)).toEqual(['a', 'b'])
})

test.each<[string, () => Promise<void>, string[]]>([
  ['message', () => ChatCache.deleteChats(friend.id, ['a']), ['b']],
  ['conversation', () => SessionCache.deleteSessionAndAllChats(friend.id), []],
  ['conversation off the list', () => SessionCache.deleteSession(friend.id), ['a', 'b']],
])('a repeated push brings no deleted %s back, also after a new start', async (_, remove, left) => {
  await pushChats(chat('a'), chat('b'))
  await remove()
  const listed = await SessionCache.getSessions()
  await signOut()
  await signIn('token', User.fromJson(me))
  notified.length = 0
  await pushChats(chat('a'), chat('b'))
  await pushChats(recall('a'))
  expect((await stored()).map(([id]) => id)).toEqual(left)
  expect((await SessionCache.getSessions()).length).toBe(listed.length)
  expect(notified).toEqual([])

  await pushChats(chat('c'))
  expect(await SessionCache.getSessions()).toMatchObject([{ sessionId: friend.id, latestMsg: 'text of c' }])
})

test('pushes that come together are stored together; one that can’t be stored keeps no other away', async () => {
  const { inertPushChats } = SessionCache
  const spy = vi.spyOn(SessionCache, 'inertPushChats').mockImplementation(async chats => {
    if (chats.some(({ id }) => id === 'bad')) throw new Error('Not to be stored')
    return inertPushChats(chats)
  })
  await Promise.all(Array.from({ length: 50 }, (_, index) => pushChats(chat(`m${index}`))))
  expect(spy.mock.calls.length).toBeLessThan(5)
  const results = await Promise.allSettled([
    pushChats(chat('a')),
    pushChats(chat('bad')),
    pushChats(chat('b')),
  ])
  spy.mockRestore()
  expect(results.map(({ status }) => status)).toEqual(['fulfilled', 'rejected', 'fulfilled'])
  expect((await stored()).map(([id]) => id).slice(50)).toEqual(['a', 'b'])
  expect(notified).toHaveLength(52)
})

test('the cached files of a recalled message go, but not its thumbnail', async () => {
  const phone = new MemoryPhone()
  installPhone(phone)
  const folder = `${DirectoryInfo.mCachePath}/d/${friend.id}/c`
  for (const path of ['a/image', 'a/image_thumbnail', 'ab/image'])
    await phone.files.write(`${folder}/${path}`, new Uint8Array(1))
  await pushChats(recall('a'))
  expect([...phone.files.contents.keys()]).toEqual([`${folder}/a/image_thumbnail`, `${folder}/ab/image`])
})

test('a topic that can’t be read doesn’t hold up its batch', async () => {
  const topic = { id: 't', sessionId: me.id, targetUserId: friend.id, sessionType: 1, isOver: 0 }
  const started = { chatType: ChatType.StartSessionTopic }
  expect(
    await pushChats(
      chat('a', { ...started, content: 'damaged' }),
      chat('b', { ...started, content: JSON.stringify(topic), sender: me }),
    ),
  ).toBe(true)
  expect(await stored()).toHaveLength(2)
  expect(await SessionTopicCache.isSessionTopicMode(friend.id, me.id, SessionType.User)).toBe(true)
  expect(await heard()).toMatchObject([['SessionTopicEvent', { id: 't' }], ['NewPushChatEvent']])
})

test('a message that a sign-out overtakes isn’t done with, and comes again', async () => {
  const handling = pushChats(chat('a'), chat('b'))
  await signOut()
  expect(await handling).toBe(false)
  expect(await pushChats(chat('a'))).toBe(false)
  expect(await heard()).toEqual([])
  await signIn('token', User.fromJson(me))
  expect(await pushChats(chat('a'), chat('b'))).toBe(true)
  expect(await stored()).toHaveLength(2)
})

test('notifications are sorted by their kind', async () => {
  PreferenceData.friendsVersion.setVal('v1')
  const notification = (id: string, notificationType: number, content = '{}') => ({
    id,
    notificationType,
    content,
    createdAt: 1,
  })
  const all = [
    notification('request', NotificationType.FriendRequest),
    notification('friends', NotificationType.ModifyFriends, '{"friendsVersion":"v1"}'),
    notification('voice', NotificationType.AISpeakerAvailable),
    notification('unknown', 99),
  ]
  const ids = async () => (await NotificationCache.queryNotificationByTypes([], 2, 1)).map(({ id }) => id)
  await push(Type.PushNotifications, { notifications: all })
  expect(await heard()).toEqual([['NewNotificationEvent']])
  expect(await ids()).toEqual(['request'])
  await push(Type.PushSpeakerAvailable, { notifications: all.slice(2, 3) })
  expect(await heard()).toEqual([['AISpeakerAvailableResultEvent'], ['NewNotificationEvent']])
  expect(await ids()).toContain('voice')
  const mixed = [notification('x', NotificationType.ModifyFriends, 'no JSON'), 5, notification('late', 1)]
  expect(await push(Type.PushNotifications, { notifications: mixed })).toBe(true)
  expect(await ids()).toContain('late')
})

test('statuses, unread posts and deleted posts', async () => {
  await push(Type.PushUserStatus, {
    status: [
      { id: 's2', userId: 'u2', condition: '[忙]' },
      { id: 's1', userId: 'u1' },
    ],
  })
  expect(await StatusCache.queryStatusByUserId('u2')).toMatchObject({ condition: '[忙]' })
  PreferenceData.unreadFriendMediaCount.setVal(2)
  await push(Type.PushUnreadMediaCount, { unreadFriendMediaCount: 3 })
  expect(PreferenceData.unreadFriendMediaCount.getValue()).toBe(5)
  await MediaCache.insertMedias([Media.of({ id: 'm1' }), Media.of({ id: 'm3' })])
  const list = vi.spyOn(phone().files, 'list')
  await push(Type.PushNeedDeleteFriendMedia, { mediaIds: ['m1', 'm2'] })
  // Thousands of cached files take a second, and a former friend may have posted a lot.
  expect(list).toHaveBeenCalledOnce()
  expect(await MediaCache.getMedias()).toMatchObject([{ id: 'm3' }])
  expect(await heard()).toEqual([
    ['UpdateUserStatusEvent', ['u2', 'u1']],
    ['UnreadFriendMediaCountEvent'],
    ['DeleteMediaEvent', 'm1'],
    ['DeleteMediaEvent', 'm2'],
  ])
})

test.each([
  [Type.NewSessionTopicChats, 'NewSessionTopicChatsEvent', { topic_id: 't' }],
  [Type.PushTextToSpeechClone, 'TtsCloneResultEvent'],
  [Type.PushAutomaticSpeechRecognition, 'AsrResultEvent'],
  [Type.PushUseSpeakerInit, 'UseSpeakerInitResultEvent'],
  [Type.PushUseSpeakerSwitch, 'UseSpeakerSwitchResultEvent'],
  [Type.PushAIUserSpeakerPrepared, 'AISpeakerResultEvent'],
  [Type.PushAIStandInCheckKeyContent, 'AIStandInSettingCheckKeyContentResultEvent'],
  [Type.PushSetAIStandInSettings, 'SetAIStandInSettingsResultEvent'],
  [Type.PushAIStandInChatAutoReply, 'AIStandInChatAutoReplyResultEvent'],
  [Type.PushAIStandInSettingMatchResult, 'AIStandInSettingMatchResultEvent'],
  [Type.PushAIStandInFriendlinessResult, 'AIStandInFriendlinessResultEvent'],
  [Type.PushResetAIStandInSettingsDescAudio, 'ResetAIStandInSettingDescAudioResultEvent'],
  [Type.PushAITtsClone, 'AITtsCloneResultEvent'],
  [Type.PushThirdPartLoginToken, 'ThirdPartLoginResultEvent'],
  [Type.PushGenerateAIActorFace, 'AIActorAvatarResultEvent'],
  [Type.PushAIActorNewChat, 'NewAIActorChatEvent'],
  [Type.PushAIActorSessionChatImage, 'AIActorSessionChatImageResultEvent'],
])('push %i is heard as %s', async (type, event, data?: object) => {
  expect(await push(type, data ?? {})).toBe(true)
  expect((await heard()).map(([name]) => name)).toEqual([event])
})

test('what is ignored is done with, and so is what can never be read, after one report', async () => {
  for (const type of [99, Type.UserMqttConnected, Type.PushAITtsClone]) expect(await push(type)).toBe(true)
  expect(await heard()).toEqual([])
  const broken = JSON.stringify({ type: Type.PushAutomaticSpeechRecognition, data: 5 })
  for (const message of ['', 'plain', '[]', '{"type":"1"}', broken]) {
    expect(await onPushData(message)).toBe(true)
    expect(await heard()).toMatchObject([['ExceptionEvent', expect.any(String)]])
  }
})

test('the readable messages of a batch are stored; a store that can’t read leaves the push to come again', async () => {
  expect(
    await pushChats(chat('a'), chat('b', { content: 5 }), chat('c', { createdAt: 'today' }), chat('d')),
  ).toBe(true)
  expect((await stored()).map(([id]) => id)).toEqual(['a', 'd'])
  expect((await heard()).map(([name]) => name)).toEqual(['ExceptionEvent', 'NewPushChatEvent'])

  const spy = vi.spyOn(SessionCache, 'inertPushChats').mockRejectedValue(new SyntaxError('A damaged row'))
  await expect(pushChats(chat('e'))).rejects.toThrow('A damaged row')
  spy.mockRestore()
})

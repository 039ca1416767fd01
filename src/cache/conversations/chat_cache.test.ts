import { beforeEach, expect, test } from 'vitest'
import { Chat } from '../../model/chat'
import { ChatDataState } from '../../model/chat_data'
import { ChatType } from '../../model/enum/chat_type'
import type { JsonMap } from '../../model/json'
import { SimpleUser } from '../../model/user'
import { storedChats } from '../../testing/conversation'
import { ChatCache } from './chat_cache'
import { getDb } from '../database/open_database'
import { newPhone, signIn } from '../../testing/account'
import { UserCache } from '../people/user_cache'

const { Sent, Sending, Failed } = ChatDataState

/** A message from li in the conversation with li, unless told otherwise. */
const message = (id: string, fields: JsonMap = {}) =>
  Chat.fromJson({
    id,
    sessionId: 'me',
    sessionType: 1,
    sender: { id: 'li' },
    chatUser: { id: 'me' },
    chatType: ChatType.Text,
    content: `text of ${id}`,
    createdAt: 100,
    ...fields,
  })
const mine = (id: string, fields: JsonMap = {}) =>
  message(id, { sessionId: 'li', sender: { id: 'me' }, chatUser: { id: 'li' }, ...fields })
const voice = (id: string, asrContent: string, fields: JsonMap = {}) =>
  message(id, {
    chatType: ChatType.Audio,
    content: '',
    audio: { audioPath: 'd/a1.mp3', asrContent },
    ...fields,
  })

const ids = (rows: { chat: Chat }[]) => rows.map(({ chat }) => chat.id).join(' ')
const all = () => storedChats('li')
const push = async (...chats: Chat[]) => {
  for (const chat of chats) await ChatCache.insertPushChat(chat)
}

beforeEach(async () => {
  await newPhone()
  await signIn('me')
})

test('a message comes back with all it carries and the present names of its people', async () => {
  await UserCache.insertOrUpdateSimpleUser(SimpleUser.of({ id: 'li', name: '李四' }))
  const sent = voice('v', 'it\'s "good"\n', { media: { id: 'post', user: { id: 'li' } }, likeCount: 2 })
  await push(sent)
  const [row] = await all()
  sent.sender!.name = '李四'
  sent.chatUser!.name = 'me'
  expect(row).toMatchObject({ state: Sent, isPlayed: false, chat: sent })
  await ChatCache.updateChatPlayed('li', 'v')
  expect((await ChatCache.getLatestChat('li'))?.isPlayed).toBe(true)
  expect(await ChatCache.getLatestChat('nobody')).toBeUndefined()
  await expect(ChatCache.queryChatDataByChatId('li', 'other')).rejects.toThrow('other')
})

test('the server copy takes the place of the message that was being sent', async () => {
  await ChatCache.insertChat('li', mine('temporary', { createdAt: 99 }))
  expect(await all()).toMatchObject([{ state: Sending, isPlayed: true }])
  await push(message('answer'))
  await ChatCache.updateChat('li', Sent, mine('server'), 'temporary')
  expect(await all()).toMatchObject([{ state: Sent, chat: { id: 'server' } }, { chat: { id: 'answer' } }])
  // What comes too late doesn't make it unsent.
  await ChatCache.updateChat('li', Failed, mine('server'), 'server')
  await ChatCache.updateChatState('li', 'server')
  expect((await all())[0]!.state).toBe(Sent)
})

test.each<[string, () => Promise<void>, string]>([
  ['the message itself was pushed', () => push(mine('server')), 'text of server'],
  ['the history was cleared', () => ChatCache.deleteAllChat('li'), 'text of server'],
  ['it was recalled', () => push(mine('server', { chatType: ChatType.Withdraw, content: '' })), ''],
  ['sending took too long', () => ChatCache.updateChatState('li', 'temporary'), 'text of server'],
])('there is one copy of a sent message when, before the reply, %s', async (_, meanwhile, content) => {
  await ChatCache.insertChat('li', mine('temporary'))
  await meanwhile()
  await ChatCache.updateChat('li', Sent, mine('server'), 'temporary')
  expect(await all()).toMatchObject([{ state: Sent, chat: { id: 'server', content } }])
})

test('in whatever order reply, push and recall arrive, one recall notice is left', async () => {
  const notice = mine('server', { chatType: ChatType.Withdraw, content: '' })
  const events = {
    reply: () => ChatCache.updateChat('li', Sent, mine('server'), 'temporary'),
    push: () => push(mine('server')),
    recall: () => push(notice),
    tooLong: () => ChatCache.updateChatState('li', 'temporary'),
  }
  const orders = (names: (keyof typeof events)[]): (keyof typeof events)[][] =>
    names.length
      ? names.flatMap(name => orders(names.filter(other => other !== name)).map(rest => [name, ...rest]))
      : [[]]
  for (const order of orders(['reply', 'push', 'recall', 'tooLong'])) {
    await newPhone()
    await signIn('me')
    await ChatCache.insertChat('li', mine('temporary'))
    for (const name of order) await events[name]()
    const left = (await all()).map(({ chat, state }) => [chat.id, chat.chatType, state])
    expect([order, left]).toEqual([order, [['server', ChatType.Withdraw, Sent]]])
  }
})

test('a failed message stays, unless the history was cleared meanwhile', async () => {
  await ChatCache.insertChat('li', mine('temporary'))
  await ChatCache.updateChat('li', Failed, mine('temporary'), 'temporary')
  expect(await all()).toMatchObject([{ state: Failed, chat: { id: 'temporary' } }])
  await ChatCache.deleteAllChat('li')
  await ChatCache.updateChat('li', Failed, mine('temporary'), 'temporary')
  expect(await all()).toEqual([])
})

test('a recalled message stays recalled, whichever of the two comes first', async () => {
  await push(voice('a', '秘密', { likeCount: 3, atUsers: '{"me":"我"}' }))
  await ChatCache.insertPushChat(
    Chat.fromJson({
      ...message('b', { sessionId: 'g' }).toJson(),
      sessionType: 2,
      sender: { id: 'li' },
    }),
  )
  await ChatCache.withdrawChats(['a', 'b', 'unknown'])
  await push(message('a'), message('c', { chatType: ChatType.Withdraw, content: '' }), message('c'))
  const empty = { content: '', audio: undefined, atUsers: '', likeCount: 0 }
  for (const { chat } of [...(await all()), ...(await storedChats('g'))])
    expect(chat).toMatchObject({ chatType: ChatType.Withdraw, sender: { id: 'li' }, ...empty })
  expect(await ChatCache.isChatWithdraw('b')).toBe(true)
  expect(await ChatCache.isChatWithdraw('')).toBe(false)
  expect([await ChatCache.isChatExist('c'), await ChatCache.isChatExist('d')]).toEqual([true, false])
})

test('messages of the same second keep the order of their arrival', async () => {
  await push(...['m1', 'm2', 'm3'].map(id => message(id)))
  await push(...['m4', 'm5'].map(id => message(id, { createdAt: 101 })))
  expect(ids(await all())).toBe('m1 m2 m3 m4 m5')
  expect((await ChatCache.getLatestChat('li'))?.chat.id).toBe('m5')
  const found = await ChatCache.queryChatDataByChatId('li', 'm3')
  expect(ids(await ChatCache.getChatsBefore('li', undefined, 3))).toBe('m5 m4 m3')
  expect(ids(await ChatCache.getChatsBefore('li', found, 3))).toBe('m2 m1')
  expect(ids(await ChatCache.getChatsAfter('li', found, 9))).toBe('m4 m5')
  expect(ids(await ChatCache.getChatDataInRange('li', found, 50))).toBe('m1 m2 m3 m4 m5')
  expect(ids(await ChatCache.getChatDataInRange('li', found, 2))).toBe('m2 m3 m4')

  const [first, second, , fourth] = await all()
  const count = (from = first, to = first) => ChatCache.countBetweenChatData('li', from!, to!)
  expect([await count(), await count(second, fourth), await count(fourth, second)]).toEqual([1, 3, 0])
})

test('a message that is pushed again stays read and heard', async () => {
  await push(voice('v', '你好'), message('unread'))
  await ChatCache.readChatsInChatIds('li', ['v'])
  await ChatCache.updateChatPlayed('li', 'v')
  await push(voice('v', '你好', { likeCount: 1 }), message('unread'))
  expect(await all()).toMatchObject([{ isPlayed: true, chat: { likeCount: 1 } }, { isPlayed: false }])
  expect(ids([(await ChatCache.getFirstUnreadChat('li'))!])).toBe('unread')
})

test('unread messages are counted, and those that mention the user or everybody', async () => {
  const mentioning = (id: string, atUsers: object) => message(id, { atUsers: JSON.stringify(atUsers) })
  await push(
    message('plain'),
    mentioning('me', { me: '我' }),
    mentioning('all', { all: '所有人' }),
    // Neither an id that holds the user's nor a name that holds "all" is meant.
    mentioning('other', { me2: 'Sally' }),
    message('malformed', { atUsers: 'me, all' }),
    mine('own'),
  )
  expect(ids(await ChatCache.getUnreadAtChats('li'))).toBe('me all')
  expect([await ChatCache.atChatNum('li'), await ChatCache.getUnreadChatsCount('li')]).toEqual([2, 5])
  await ChatCache.readChatsInChatIds('li', ['plain', 'me'])
  expect((await ChatCache.getFirstUnreadChat('li'))?.chat.id).toBe('all')
  await ChatCache.readAllChats('li')
  expect(await ChatCache.getFirstUnreadChat('li')).toBeUndefined()
  await ChatCache.setUnreadChat('li')
  expect((await ChatCache.getFirstUnreadChat('li'))?.chat.id).toBe('own')
})

test('a search goes on after the last message shown, and counts only what matches', async () => {
  // Ten recent voices whose data, but not their words, hold the key "a1".
  await push(message('old', { content: 'plan A1' }), voice('said', 'plan a1 "now"'))
  for (let i = 0; i < 12; i++)
    await push(voice(`v${i}`, '你好'), message(`p${i}`, { chatType: ChatType.Image }))
  const search = (key: string, cursor = '') => ChatCache.queryChatDataByKeyInSession('li', key, cursor)
  expect(ids(await search('a1'))).toBe('said old')
  expect(ids(await search('a1', 'said'))).toBe('old')
  expect(ids(await search('a1 "now"'))).toBe('said')
  for (const key of ["' OR 1 --", 'p_an', 'plan%', '\\']) expect(ids(await search(key))).toBe('')
  expect(ids(await search('你好'))).toBe('v11 v10 v9 v8 v7 v6 v5 v4 v3 v2')

  const pictures = (cursor: string) =>
    ChatCache.queryChatDataByChatTypes('li', [ChatType.Image, ChatType.Video], cursor, 3)
  expect(ids(await pictures(''))).toBe('p11 p10 p9')
  expect(ids(await pictures('p9'))).toBe('p8 p7 p6')
  expect(ids(await ChatCache.queryChatDataByUser('li', 'li', 'v0'))).toBe('said old')
  expect(await ChatCache.queryChatDataByUser('li', 'me', '')).toEqual([])
})

test('a deleted message stays with the time of its deletion until it is deleted for good', async () => {
  await push(message('a'), message('b'))
  await ChatCache.deleteChat('li', 'a', 500)
  expect((await all()).map(({ chat }) => chat.deletedAt)).toEqual([500, 0])
  await ChatCache.deleteChats('li', ['a'])
  expect(ids(await all())).toBe('b')
  expect(await ChatCache.getAllChatTable()).toEqual([expect.stringMatching(/^chat[0-9a-f]{32}$/)])
})

test.each([
  ['time', '1 ORDER BY c.created_at DESC, c.id DESC'],
  ['unread', 'c.is_read = 0 ORDER BY c.created_at, c.id'],
  ['unsent', 'c.send_state <> 0 AND c.deleted_at = 0 ORDER BY c.created_at DESC, c.id DESC'],
])('the index "%s" is used', async (index, query) => {
  await push(message('a'))
  const [table] = await ChatCache.getAllChatTable()
  const [plan] = await getDb().rawQuery(`EXPLAIN QUERY PLAN SELECT * FROM ${table} AS c WHERE ${query}`)
  expect(plan!.detail).toContain(`${table}_${index}`)
})

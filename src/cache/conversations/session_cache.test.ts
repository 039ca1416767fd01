import { beforeEach, expect, test, vi } from 'vitest'
import { eventBus } from '../../eventbus/event_bus'
import { ChatGroupUpdateEvent } from '../../eventbus/events'
import type { MemoryPhone } from '../../host/memory/memory_phone'
import { account } from '../../model/account'
import { Chat } from '../../model/chat'
import { ChatGroup } from '../../model/chat_group'
import { ChatType } from '../../model/enum/chat_type'
import { SessionType } from '../../model/enum/enums'
import type { JsonMap } from '../../model/json'
import { FakeServer } from '../../testing/fake_server'
import { BaseResponse } from '../../net/response/base_response'
import { ChatCache } from './chat_cache'
import { ChatGroupCache, ChatGroupState } from '../groups/chat_group_cache'
import { changeGroup, endMembership } from '../groups/chat_group_check'
import { getDb } from '../database/open_database'
import { SessionCache } from './session_cache'
import { newPhone, signIn } from '../../testing/account'
import { eventsDelivered, soon } from '../../testing/waiting'
import { UserCache } from '../people/user_cache'

const versions = { membersVersion: 'm1', managersVersion: 'a1', nicknamesVersion: 'n1' }
const li = { id: 'li', name: '李四' }

const message = (id: string, fields: JsonMap = {}) =>
  Chat.fromJson({
    id,
    sessionId: 'me',
    sessionType: 1,
    sender: li,
    chatUser: { id: 'me', name: '我' },
    chatType: ChatType.Text,
    content: `text of ${id}`,
    createdAt: 100,
    ...fields,
  })
const inGroup = (id: string, fields: JsonMap = {}, group: JsonMap = {}) =>
  message(id, {
    sessionId: 'g',
    sessionType: 2,
    chatUser: '',
    chatGroup: { id: 'g', name: '家', leaderId: 'li', state: 1, ...versions, ...group },
    ...fields,
  })

const storeGroup = (fields: Partial<ChatGroup> = {}) =>
  ChatGroupCache.insertOrUpdate(
    ChatGroup.of({
      id: 'g',
      name: '家',
      leaderId: 'li',
      state: 1,
      memberIds: ['me', 'li'],
      ...versions,
      ...fields,
    }),
  )
const summary = async () =>
  (await SessionCache.getSessions()).map(({ sessionId, latestMsg, tips, unreadMsgNum, updatedAt }) => [
    sessionId,
    tips + latestMsg,
    unreadMsgNum,
    updatedAt,
  ])

let phone: MemoryPhone
let server: FakeServer
let updates: string[]
eventBus.on(ChatGroupUpdateEvent, ({ chatGroupId }) => updates.push(chatGroupId))

beforeEach(async () => {
  vi.useRealTimers()
  phone = await newPhone()
  server = new FakeServer()
  // The events of the last test are still on their way.
  await eventsDelivered()
  updates = []
  account.doNotDisturbIds = []
  await signIn('me')
})

test('the list shows who wrote last, what is unread and who is mentioned, the newest conversation first', async () => {
  await storeGroup({ nicknames: new Map([['li', '老李']]) })
  const atMe = { atUsers: '{"me":"我"}' }
  await SessionCache.inertPushChats([
    inGroup('g1', { createdAt: 105, ...atMe }),
    inGroup('g2', { createdAt: 106, ...atMe }),
    message('l1', { createdAt: 110 }),
    message('l2', { createdAt: 110, chatType: ChatType.InviteChatGroupMembers, content: 'malformed' }),
    message('x', { sessionType: 3 }),
  ])
  expect(await summary()).toEqual([
    ['li', '当前版本不支持查看该消息', 2, 110],
    ['g', '2条消息@你 老李:text of g2', 2, 106],
  ])
  const [one, group] = await SessionCache.getSessions()
  expect([one!.chatUser!.name, group!.chatGroup!.headerMembers.map(({ id }) => id)]).toEqual([
    '李四',
    ['me', 'li'],
  ])
  expect(await SessionCache.querySessionById('g')).toEqual(group)
  expect(await SessionCache.querySessionById('nobody')).toBeUndefined()

  expect(await SessionCache.unreadSessionsMessageCount()).toBe(4)
  account.doNotDisturbIds = ['li']
  expect(await SessionCache.unreadSessionsMessageCount()).toBe(2)

  await SessionCache.deleteSession('li')
  await SessionCache.deleteSessionAndAllChats('g')
  expect(await summary()).toEqual([])
  await SessionCache.insertOrUpdateSession('li', SessionType.User)
  await SessionCache.insertOrUpdateSession('', SessionType.User)
  expect(await summary()).toEqual([['li', '当前版本不支持查看该消息', 2, 110]])
})

test('each of 600 conversations has its own newest message and its own count', async () => {
  const people = Array.from({ length: 600 }, (_, number) => ({ id: `p${number}`, unread: 1 + (number % 3) }))
  await SessionCache.inertPushChats(
    people.flatMap(({ id, unread }, number) =>
      Array.from({ length: unread }, (_, nth) =>
        message(`${id}-${nth + 1}`, { sender: { id, name: id }, createdAt: 10_000 - 10 * number + nth }),
      ),
    ),
  )
  const rows = await SessionCache.getSessions()
  expect(rows.map(row => [row.sessionId, row.latestMsg, row.unreadMsgNum])).toEqual(
    people.map(({ id, unread }) => [id, `text of ${id}-${unread}`, unread]),
  )
  expect(await SessionCache.unreadSessionsMessageCount()).toBe(1200)
})

test('a conversation without messages is listed at the present time', async () => {
  await SessionCache.insertOrUpdateSession('nobody', SessionType.Group)
  const [[id, shown, unread, time]] = (await summary()) as [[string, string, number, number]]
  expect([id, shown, unread]).toEqual(['nobody', '', 0])
  expect(Math.abs(time - Date.now() / 1000)).toBeLessThan(5)
})

test('a conversation that was emptied keeps its place', async () => {
  await SessionCache.inertPushChats([message('a')])
  await ChatCache.deleteAllChat('li')
  await SessionCache.insertOrUpdateSession('li', SessionType.User)
  expect(await summary()).toEqual([['li', '', 0, 100]])
})

test('a push that comes again changes nothing, and tells what was known', async () => {
  expect(await SessionCache.inertPushChats([message('a')])).toEqual(new Map())
  await ChatCache.withdrawChats(['a'])
  const known = await SessionCache.inertPushChats([message('a'), message('b')])
  expect(known).toEqual(new Map([['a', ChatType.Withdraw]]))
  expect(await summary()).toEqual([['li', 'text of b', 2, 100]])
})

test('a group that its messages keep up with asks the server for nothing', async () => {
  await storeGroup()
  await SessionCache.inertPushChat(inGroup('a', {}, { name: '新家' }))
  expect(server.requests).toEqual([])
  expect(await ChatGroupCache.queryById('g')).toMatchObject({ name: '新家', memberIds: ['me', 'li'] })
  await soon(() => expect(updates).toEqual(['g']))
})

test('a group follows its versions, and what failed is asked for again when the connection returns', async () => {
  await storeGroup({ memberIds: ['me', 'wang', 'li'], managerIds: ['wang'] })
  server.answers['/chat_group/get_modify_members'] = ({ memberIds }) => {
    expect(memberIds).toEqual(['me', 'wang', 'li'])
    return { addMembers: [{ id: 'zhao', name: '赵' }], removeMemberIds: ['wang'], membersVersion: 'm2' }
  }
  server.answers['/chat_group/get_modify_managers'] = () => new BaseResponse(500, 'busy')
  server.answers['/chat_group/get_nicknames'] = () => ({ nicknames: { li: '老李' }, nicknamesVersion: 'n2' })
  await SessionCache.checkNeedUpdateChatGroupInfo('g', 'm2', 'a2', 'n2')
  expect(await ChatGroupCache.queryById('g')).toMatchObject({
    memberIds: ['me', 'li', 'zhao'],
    managerIds: ['wang'],
    nicknames: new Map([['li', '老李']]),
    membersVersion: 'm2',
    managersVersion: 'a1',
  })
  expect((await UserCache.queryUser('zhao'))?.name).toBe('赵')

  server.answers['/chat_group/get_modify_managers'] = () => ({
    addManagerIds: ['li'],
    removeManagerIds: ['wang'],
    managersVersion: 'a2',
  })
  phone.setOnline(false)
  phone.setOnline(true)
  await soon(async () => expect((await ChatGroupCache.queryById('g'))?.managerIds).toEqual(['li']))
  expect(server.requests.length).toBe(4)
})

test('a group that can’t be read keeps no other from catching up', async () => {
  await storeGroup()
  const paths = ['/chat_group/get_detail', '/chat_group/get_modify_members'] as const
  for (const path of paths) server.answers[path] = () => new BaseResponse(500, 'busy')
  await SessionCache.checkNeedUpdateChatGroupInfo('odd', 'm1', 'a1', 'n1')
  await SessionCache.checkNeedUpdateChatGroupInfo('g', 'm2', 'a1', 'n1')
  server.answers[paths[0]] = () => ({ chatGroup: { id: 'odd', members: 5 } })
  server.answers[paths[1]] = () => ({ addMembers: [], removeMemberIds: ['li'], membersVersion: 'm2' })
  await SessionCache.followGroups()
  expect((await ChatGroupCache.queryById('g'))?.memberIds).toEqual(['me'])
})

test('an unknown group is asked for once at each try, however many of its changes were missed', async () => {
  server.answers['/chat_group/get_detail'] = () => new BaseResponse(500, 'busy')
  for (const version of ['m1', 'm2', 'm3'])
    await SessionCache.checkNeedUpdateChatGroupInfo('new', version, 'a1', 'n1')
  server.requests.length = 0
  for (const _try of [1, 2]) await SessionCache.followGroups()
  expect(server.requests.length).toBe(2)
  server.answers['/chat_group/get_detail'] = () => ({
    chatGroup: { id: 'new', memberIds: ['me'], ...versions },
  })
  await SessionCache.followGroups()
  expect((await ChatGroupCache.queryById('new'))?.memberIds).toEqual(['me'])
})

test('a group conversation that is deleted while its group is asked about stays away', async () => {
  await storeGroup()
  server.answers['/chat_group/get_modify_members'] = async () => {
    await SessionCache.deleteSessionAndAllChats('g')
    return { addMembers: [], removeMemberIds: [], membersVersion: 'm2' }
  }
  await SessionCache.inertPushChat(inGroup('a', {}, { membersVersion: 'm2' }))
  await SessionCache.groupChecked('g')
  expect(await summary()).toEqual([])
})

test('asking again brings no deleted conversation back, and ends with the group', async () => {
  await storeGroup()
  server.answers['/chat_group/get_modify_members'] = () => new BaseResponse(500, 'busy')
  await SessionCache.checkNeedUpdateChatGroupInfo('g', 'm2', 'a1', 'n1')
  await SessionCache.deleteSession('g')
  await SessionCache.followGroups()
  expect(server.requests.length).toBe(2)
  expect(await summary()).toEqual([])

  // Whoever was removed may have been taken back: only the server knows.
  server.answers['/chat_group/get_modify_members'] = () => new BaseResponse(6191, '你已不在该群聊中')
  await SessionCache.inertPushChat(inGroup('a', { chatType: ChatType.RemoveChatGroupMember }))
  for (const _start of [1, 2]) await SessionCache.followGroups()
  expect(server.requests.length).toBe(3)
  expect((await ChatGroupCache.queryById('g'))?.state).toBe(ChatGroupState.Removed)
})

test('two checks of a group run one after the other, and leave alone what else is stored meanwhile', async () => {
  await storeGroup()
  server.answers['/chat_group/get_modify_members'] = async () => {
    await ChatGroupCache.updateBasicInfo(ChatGroup.of({ id: 'g', name: '新家', state: 1 }))
    return { addMembers: [{ id: 'zhao' }], removeMemberIds: [], membersVersion: 'm2' }
  }
  const check = () => SessionCache.checkNeedUpdateChatGroupInfo('g', 'm2', 'a1', 'n1')
  await Promise.all([check(), check()])
  expect(server.requests.length).toBe(1)
  expect(await ChatGroupCache.queryById('g')).toMatchObject({ name: '新家', memberIds: ['me', 'li', 'zhao'] })
})

test('a change of members leaves a name alone that came since the group was read', async () => {
  await storeGroup()
  const group = (await ChatGroupCache.queryById('g'))!
  await SessionCache.inertPushChat(inGroup('a', {}, { name: '新家' }))
  await ChatGroupCache.change(group, one => (one.memberIds = ['me']))
  expect(await ChatGroupCache.queryById('g')).toMatchObject({ name: '新家', memberIds: ['me'] })
})

test('an unknown group is fetched with its members; one that is gone leaves no trace in the list', async () => {
  server.answers['/chat_group/get_detail'] = ({ chatGroupId }) =>
    chatGroupId === 'gone'
      ? new BaseResponse(6190, 'gone')
      : { chatGroup: { id: 'g', state: 1, needConfirmInvitation: 1, members: [li, me()], ...versions } }
  await SessionCache.inertPushChats([inGroup('a'), inGroup('b', { sessionId: 'gone' }, { id: 'gone' })])
  await Promise.all(['g', 'gone'].map(SessionCache.groupChecked))
  expect(await summary()).toEqual([['g', '李四:text of a', 1, 100]])
  const group = await ChatGroupCache.queryById('g')
  // His own profile tells what he himself is called.
  expect(group?.headerMembers.map(({ name }) => name)).toEqual(['李四', 'me'])
  // The message is older than this setting, of which no message tells.
  expect(group?.needConfirmInvitation).toBe(1)
  expect(await ChatGroupCache.queryById('gone')).toBeUndefined()
})
const me = () => ({ id: 'me', name: '我' })

test('a group is never known but missing in the list, at whatever moment the app is closed', async () => {
  server.answers['/chat_group/get_detail'] = () => ({
    chatGroup: { id: 'g', state: 1, ...versions, members: [li] },
  })
  await Promise.all([ChatGroupCache.createTableIfNotExists(), SessionCache.getSessions()])
  const database = getDb()
  const run = database.run.bind(database)
  const sql = 'SELECT (SELECT COUNT(*) FROM chat_group), (SELECT COUNT(*) FROM session)'
  const counts = new Set<string>()
  vi.spyOn(database, 'run').mockImplementation(async statements => {
    const results = await run(statements)
    counts.add(String((await run([{ sql }]))[0]?.rows))
    return results
  })
  await SessionCache.checkNeedUpdateChatGroupInfo('g', 'm1', 'a1', 'n1')
  expect([...counts]).toEqual(['0,0', '1,1'])
})

test("a message that waited for its group's check doesn't undo what a later one has told", async () => {
  const renamed = { name: '读书会' }
  server.answers['/chat_group/get_detail'] = async () => {
    await storeGroup(renamed)
    await SessionCache.inertPushChat(inGroup('later', {}, renamed))
    return { chatGroup: { id: 'g', state: 1, ...versions, ...renamed, members: [li] } }
  }
  await SessionCache.inertPushChat(inGroup('first'))
  await SessionCache.groupChecked('g')
  expect((await ChatGroupCache.queryById('g'))?.name).toBe('读书会')
})

test('nor does it while the later one is still being stored', async () => {
  await storeGroup()
  const database = getDb()
  const run = database.run.bind(database)
  let later: Promise<void> | undefined
  server.answers['/chat_group/get_modify_members'] = async () => {
    await storeGroup({ name: '读书会' })
    vi.spyOn(database, 'run').mockImplementationOnce(async statements => {
      const answers = await run(statements)
      await first
      return answers
    })
    later = SessionCache.inertPushChat(inGroup('later', {}, { name: '读书会' }))
    return { addMembers: [], removeMemberIds: [], membersVersion: 'm2' }
  }
  const first = SessionCache.inertPushChat(inGroup('first', {}, { name: '书友', membersVersion: 'm2' }))
  await first
  await SessionCache.groupChecked('g')
  await later
  expect((await ChatGroupCache.queryById('g'))?.name).toBe('读书会')
})

test("a message's news of its group isn't lost when it comes while the whole group is being fetched", async () => {
  server.answers['/chat_group/get_detail'] = async () => {
    void SessionCache.inertPushChat(inGroup('a', {}, { name: '读书会' }))
    await soon(async () => expect(await ChatCache.isChatExist('a')).toBe(true))
    return { chatGroup: { id: 'g', state: 1, ...versions, name: '家', members: [li] } }
  }
  await SessionCache.checkNeedUpdateChatGroupInfo('g', 'm1', 'a1', 'n1')
  await soon(async () => expect((await ChatGroupCache.queryById('g'))?.name).toBe('读书会'))
})

test('a request that hangs keeps no messages away, and is made up for after the next start', async () => {
  await storeGroup()
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  let hangUp = () => {}
  server.answers['/chat_group/get_modify_members'] = () =>
    new Promise(resolve => (hangUp = () => resolve(new BaseResponse(500, 'too late'))))
  await SessionCache.inertPushChats([inGroup('a', {}, { membersVersion: 'm2' }), message('b')])
  await soon(() => expect(server.requests.length).toBe(1))
  expect((await summary()).map(([id]) => id)).toEqual(['li', 'g'])

  await signIn('me')
  hangUp()
  server.answers['/chat_group/get_modify_members'] = () => ({
    addMembers: [],
    removeMemberIds: ['li'],
    membersVersion: 'm2',
  })
  await SessionCache.followGroups()
  expect((await ChatGroupCache.queryById('g'))?.memberIds).toEqual(['me'])
  await SessionCache.followGroups()
  expect(server.requests.length).toBe(2)
})

test('messages that want the same of the server ask for it once', async () => {
  await storeGroup()
  let refuse = () => {}
  const refusal = new Promise(resolve => (refuse = () => resolve(new BaseResponse(500, 'busy'))))
  server.answers['/chat_group/get_modify_members'] = () => refusal
  for (const id of 'abc') await SessionCache.inertPushChat(inGroup(id, {}, { membersVersion: 'm2' }))
  refuse()
  // Others would take their turns after the first.
  for (const _ of 'abc') await SessionCache.groupChecked('g')
  expect(server.requests.length).toBe(1)
})

test('a reply that comes after another user has signed in is written nowhere', async () => {
  await storeGroup()
  let answer: (data: unknown) => void = () => {}
  server.answers['/chat_group/get_modify_members'] = () => new Promise(resolve => (answer = resolve))
  const stored = SessionCache.inertPushChat(inGroup('a', {}, { membersVersion: 'm2' }))
  await soon(() => expect(server.requests.length).toBe(1))
  await signIn('other')
  answer({ addMembers: [{ id: 'zhao' }], removeMemberIds: [], membersVersion: 'm2' })
  await stored
  expect(await SessionCache.getSessions()).toEqual([])
  expect(await getDb().query('chat_group')).toEqual([])
  expect(await getDb().query('user', { where: "user_id <> 'other'" })).toEqual([])
})

test('a user who is removed from a group leaves its lists; a dissolved group is marked', async () => {
  await storeGroup({ managerIds: ['me'] })
  await SessionCache.inertPushChat(inGroup('a', { createdAt: 200 }))
  await SessionCache.inertPushChat(
    inGroup('b', { createdAt: 300, chatType: ChatType.RemoveChatGroupMember }, { membersVersion: 'm2' }),
  )
  await SessionCache.groupChecked('g')
  expect(await ChatGroupCache.queryById('g')).toMatchObject({
    memberIds: ['li'],
    managerIds: [],
    state: ChatGroupState.Removed,
  })
  expect(await summary()).toEqual([['g', '李四将你移出了群聊', 2, 200]])
  await SessionCache.inertPushChat(inGroup('c', { chatType: ChatType.DissolutionChatGroup }))
  await SessionCache.groupChecked('g')
  expect((await ChatGroupCache.queryById('g'))?.state).toBe(ChatGroupState.Dissolved)
})

/** Answers as a server whose group has these members by now. */
function answerMembers(present: string[], membersVersion: string) {
  server.answers['/chat_group/get_modify_members'] = ({ memberIds }) => ({
    addMembers: present.filter(id => !(memberIds as string[]).includes(id)).map(id => ({ id, name: id })),
    removeMemberIds: (memberIds as string[]).filter(id => !present.includes(id)),
    membersVersion,
  })
}

test('who was removed from a group and taken back while the phone was away is a member', async () => {
  await storeGroup()
  answerMembers(['li', 'wang', 'me'], 'm4')
  // The answer to the first news knows of all that has happened since.
  await SessionCache.noteChatGroupChange('g', { ...versions, membersVersion: 'm2' })
  await SessionCache.inertPushChat(inGroup('removal', { chatType: ChatType.RemoveChatGroupMember }))
  await SessionCache.noteChatGroupChange('g', { ...versions, membersVersion: 'm4' })
  await SessionCache.inertPushChat(inGroup('welcome', {}, { membersVersion: 'm4' }))
  await SessionCache.groupChecked('g')
  expect(await ChatGroupCache.queryById('g')).toMatchObject({ state: ChatGroupState.Normal })
  expect((await ChatGroupCache.queryById('g'))?.memberIds).toContain('me')
})

const ownNickname = { nicknames: new Map([['me', '老大']]), nicknamesVersion: 'n2' }

test.each<[string, (group: ChatGroup) => unknown, object]>([
  ['leaving a group', endMembership, { state: ChatGroupState.Normal, memberIds: ['li', 'me'] }],
  [
    'a nickname of one’s own',
    group => Object.assign(group, ownNickname),
    { nicknames: new Map(Object.entries({ me: '老大', li: '老李' })) },
  ],
])('a late reply to %s undoes nothing that has come since', async (_, apply, kept) => {
  await storeGroup()
  const inHand = (await ChatGroupCache.queryById('g'))!
  answerMembers(['li', 'me'], 'm3')
  server.answers['/chat_group/get_nicknames'] = () => ({
    nicknames: { me: '老大', li: '老李' },
    nicknamesVersion: 'n3',
  })
  await SessionCache.checkNeedUpdateChatGroupInfo('g', 'm3', 'a1', 'n3')
  await changeGroup(inHand, { apply })
  await SessionCache.groupChecked('g')
  expect(await ChatGroupCache.queryById('g')).toMatchObject(kept)
})

test('a group that was dissolved after the user had left it is asked for once', async () => {
  await storeGroup()
  const inHand = (await ChatGroupCache.queryById('g'))!
  answerMembers(['li', 'me'], 'm3')
  await SessionCache.checkNeedUpdateChatGroupInfo('g', 'm3', 'a1', 'n1')
  server.requests.length = 0
  server.answers['/chat_group/get_modify_members'] = () => new BaseResponse(6190, 'gone')
  await changeGroup(inHand, { apply: endMembership })
  await SessionCache.groupChecked('g')
  await SessionCache.followGroups()
  expect(server.requests).toHaveLength(1)
  expect((await ChatGroupCache.queryById('g'))?.state).toBe(ChatGroupState.Removed)
})

test('who was invited to a group and removed again while the phone was away can read which one it was', async () => {
  server.answers['/chat_group/get_detail'] = () => new BaseResponse(6191, '你已不在该群聊中')
  await SessionCache.inertPushChats([
    inGroup('welcome'),
    inGroup('removal', { chatType: ChatType.RemoveChatGroupMember }),
  ])
  await SessionCache.groupChecked('g')
  const [session] = await SessionCache.getSessions()
  expect(session?.chatGroup).toMatchObject({ name: '家', state: ChatGroupState.Removed, memberIds: [] })
  // Nothing more can be learnt of it.
  server.requests.length = 0
  await SessionCache.followGroups()
  expect(server.requests).toEqual([])
})

test('one answer serves all news of a group that came before it was asked for', async () => {
  await storeGroup()
  answerMembers(['me', 'li', 'wang', 'zhao'], 'm9')
  const news = ['m2', 'm3', 'm4', 'm5', 'm6'].map(membersVersion =>
    SessionCache.checkNeedUpdateChatGroupInfo('g', membersVersion, 'a1', 'n1'),
  )
  await Promise.all(news)
  expect(server.requests.length).toBe(1)
  await SessionCache.checkNeedUpdateChatGroupInfo('g', 'm10', 'a1', 'n1')
  expect(server.requests.length).toBe(2)
})

test('a message that was on its way while the user left a group tells of no return; a later one does', async () => {
  await storeGroup({ memberIds: ['li'], state: ChatGroupState.Removed })
  await SessionCache.inertPushChat(inGroup('late', {}, { name: '新家' }))
  expect(await ChatGroupCache.queryById('g')).toMatchObject({ name: '新家', state: ChatGroupState.Removed })
  answerMembers(['li', 'me'], 'm2')
  await SessionCache.inertPushChat(inGroup('welcome', {}, { membersVersion: 'm2' }))
  await SessionCache.groupChecked('g')
  expect((await ChatGroupCache.queryById('g'))?.state).toBe(ChatGroupState.Normal)
})

test('a message that comes late, or again, brings back no old name, and no removal that was undone', async () => {
  await storeGroup()
  const removal = () => inGroup('removal', { createdAt: 200, chatType: ChatType.RemoveChatGroupMember })
  const welcome = { membersVersion: 'm2' }
  answerMembers(['li', 'me'], 'm2')
  await SessionCache.inertPushChat(inGroup('old', { createdAt: 100 }, { name: '旧家' }))
  await SessionCache.inertPushChat(removal())
  const renamed = { createdAt: 300, sender: { ...li, name: '李新' } }
  await SessionCache.inertPushChat(inGroup('new', renamed, { name: '新家', ...welcome }))
  await SessionCache.groupChecked('g')
  for (const late of [removal(), inGroup('old', { createdAt: 100 }, { name: '旧家' })]) {
    await SessionCache.inertPushChat(late)
    await eventsDelivered()
    await SessionCache.groupChecked('g')
    const group = await ChatGroupCache.queryById('g')
    expect(group).toMatchObject({ name: '新家', state: ChatGroupState.Normal, memberIds: ['li', 'me'] })
    expect((await UserCache.queryUser('li'))?.name).toBe('李新')
  }
})

test('a text is found in all conversations, in the order of the list', async () => {
  await SessionCache.inertPushChats([
    message('a', { content: '你好', createdAt: 1 }),
    message('b', { content: '你好吗', createdAt: 2 }),
    message('c', { content: '再见', sender: { id: 'wang' }, createdAt: 9 }),
    message('d', { content: '你好', sender: { id: 'zhao' }, createdAt: 5 }),
    message('e', {
      chatType: ChatType.Audio,
      audio: { audioPath: '你好.mp3' },
      sender: { id: 'qian' },
      createdAt: 7,
    }),
  ])
  const search = async (maxCount?: number) =>
    [...(await ChatCache.countChatDataByKeyInAllSessions('你好', { maxCount }))].map(
      ([{ sessionId }, count]) => `${sessionId} ${count}`,
    )
  expect(await search()).toEqual(['zhao 1', 'li 2'])
  expect(await search(1)).toEqual(['zhao 1'])
})

test('the cached files of each conversation are counted', async () => {
  const image = { largePath: 'd/li/large', mediumPath: 'd/li/medium', thumbnailPath: 'd/li/thumbnail' }
  await SessionCache.inertPushChats([
    message('a', { chatType: ChatType.Image, image }),
    message('b', { chatType: ChatType.Audio, audio: { audioPath: 'd/li/gone.mp3' } }),
    message('c', { chatType: ChatType.Audio, audio: { audioPath: 'd/li/gone.mp3' }, sender: { id: 'wang' } }),
  ])
  for (const name of ['large', 'medium', 'thumbnail'])
    await phone.files.write(`/support/m_cache/d/li/${name}`, new Uint8Array(name.length))
  const caches = await ChatCache.getAllChatSessionCache()
  expect(caches).toMatchObject([{ cacheSize: 11, cacheChatsSize: new Map([['a', 11]]), chatUser: li }])
  expect(await ChatCache.getChatCleanCacheSize(caches[0]!.chats[0]!.chat)).toBe(11)
})

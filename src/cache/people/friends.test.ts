import { beforeEach, expect, onTestFinished, test } from 'vitest'
import { eventBus } from '../../eventbus/event_bus'
import {
  FriendModifyEvent,
  FriendRemarkSynchronizedEvent,
  FriendSynchronizedEvent,
  PushConnectedEvent,
  UpdateUserInfoEvent,
} from '../../eventbus/events'
import type { MemoryPhone } from '../../host/memory/memory_phone'
import { account } from '../../model/account'
import { ChatGroup } from '../../model/chat_group'
import { RelationType } from '../../model/enum/enums'
import type { JsonMap } from '../../model/json'
import { Media } from '../../model/chat'
import { nowInSeconds } from '../../model/time'
import { SimpleUser, User } from '../../model/user'
import { PreferenceData } from '../../utils/preferences'
import { ChatGroupCache, ChatGroupState } from '../groups/chat_group_cache'
import { ChatGroupRemarkCache } from '../groups/chat_group_remark_cache'
import { MediaCache } from '../posts/media_cache'
import { compareFriends } from './friend_synchronisation'
import { getDb } from '../database/open_database'
import { SessionCache } from '../conversations/session_cache'
import { answerRequests, newPhone, signIn } from '../../testing/account'
import { fromLi } from '../../testing/conversation'
import { soon } from '../../testing/waiting'
import { UserCache } from './user_cache'
import { UserRemarkCache } from './user_remark_cache'

const { Friend, Stranger, LoginUser } = RelationType
const person = (id: string, name = id) => SimpleUser.of({ id, name, avatarThumbnail: `${id}.png` })
const ids = (records: { id: string }[]) => records.map(({ id }) => id)
const relations = async () =>
  Object.fromEntries((await getDb().query('user')).map(row => [row.user_id, row.relation_type]))

let phone: MemoryPhone
beforeEach(async () => {
  phone = await newPhone()
  await signIn('me')
  await UserCache.insertOrUpdateUser(account.loginUser!, LoginUser)
})

test('a summary refreshes a name and a picture, and leaves the rest of a profile alone', async () => {
  await UserCache.insertOrUpdateSimpleUser(person('li'))
  expect(await UserCache.queryUser('li')).toMatchObject({
    uid: '',
    avatarLarge: 'li.png',
    avatarMedium: 'li.png',
  })
  const profile = User.of({
    id: 'li',
    name: '李',
    uid: '7',
    avatarLarge: 'large.png',
    avatarThumbnail: 'li.png',
    description: "it's me",
    gender: 1,
  })
  await UserCache.insertOrUpdateUser(profile, Friend)
  expect(await UserCache.queryUser('li')).toEqual(profile)
  await UserCache.insertOrUpdateSimpleUser(person('li', '李四'))
  profile.name = '李四'
  expect(await UserCache.queryUser('li')).toEqual(profile)
  const withNewPicture = SimpleUser.of({ id: 'li', name: '李四', avatarThumbnail: 'new.png' })
  await UserCache.insertOrUpdateSimpleUser(withNewPicture)
  profile.avatarThumbnail = profile.avatarMedium = profile.avatarLarge = 'new.png'
  expect(await UserCache.queryUser('li')).toEqual(profile)
  expect(await relations()).toEqual({ me: LoginUser, li: Friend })
})

test('nobody loses his row to somebody with the same user number, or with none', async () => {
  for (const [id, uid] of [
    ['li', ''],
    ['wang', ''],
    ['zhao', '7'],
    ['qian', '7'],
  ] as const)
    await UserCache.insertOrUpdateUser(User.of({ id, uid }), Friend)
  const uids = (await UserCache.getAllUsers()).map(({ id, uid }) => [id, uid])
  expect(uids).toEqual([
    ['me', ''],
    ['li', ''],
    ['wang', ''],
    ['zhao', ''],
    ['qian', '7'],
  ])
})

test('people are found by name and by remark, friends apart from strangers', async () => {
  const friends = [person('li', '李四'), person('zhang', '张三'), SimpleUser.of({ id: 'team', userType: 2 })]
  await UserCache.insertOrUpdateSimpleUsers(friends, { relationship: Friend })
  await UserCache.insertOrUpdateSimpleUsers(['a', 'b', 'c'].map(id => person(id, `张${id}`)))
  await UserRemarkCache.updateRemark('li', '小张')
  expect(ids(await UserCache.queryFriendByKey('张'))).toEqual(['li', 'zhang'])
  expect(ids(await UserCache.queryFriendByKey('me', { isIgnoreLoginUser: true }))).toEqual([])
  expect(ids(await UserCache.queryFriendByKey("' OR 1 --"))).toEqual([])
  for (const key of ['_', '%']) {
    expect(await UserCache.queryFriendByKey(key)).toEqual([])
    expect(await UserCache.queryUserByKeyInUserIds(key, ['li', 'zhang'])).toEqual([])
  }
  expect(ids(await UserCache.queryStrangerByKey('张', { maxCount: 2 }))).toEqual(['a', 'b'])
  expect(ids(await UserCache.queryChatGroupMembersByKey('张', ['me', 'li', 'c']))).toEqual(['li', 'c'])
  expect(ids(await UserCache.queryUserByIds(['zhang', 'none', 'a', 'li']))).toEqual(['zhang', 'a', 'li'])
  expect(ids(await UserCache.queryFriendByIds(['a', 'zhang', 'li']))).toEqual(['li', 'zhang'])
  expect(ids(await UserCache.getFriends())).toEqual(['me', 'li', 'zhang', 'team'])
  expect(ids(await UserCache.getFriends({ isIgnoreAdmin: true, isIgnoreLoginUser: true }))).toEqual([
    'li',
    'zhang',
  ])
  expect(await Promise.all(['me', 'li', 'a'].map(id => UserCache.isFriend(id)))).toEqual([true, true, false])
})

test('the full synchronisation makes friends of whom the server names, and strangers of the others', async () => {
  await UserCache.insertOrUpdateSimpleUsers([person('former')], { relationship: Friend })
  const synchronized = new Promise(resolve => eventBus.on(FriendSynchronizedEvent, resolve))
  const asked = answerRequests({ '/friend/get_friends': { users: [person('li')] } })
  await UserCache.syncFriends()
  await synchronized
  expect(UserCache.isSyncingFriends).toBe(false)
  expect(await relations()).toEqual({ me: LoginUser, former: Stranger, li: Friend })
  await UserCache.syncFriends()
  expect(asked).toHaveLength(1)
})

test.each<[string, (friend: SimpleUser) => Promise<unknown>]>([
  [
    'the list of friends',
    friend => {
      answerRequests({ '/friend/get_friends': { users: [friend] } })
      return UserCache.syncFriends()
    },
  ],
  ['a profile', friend => UserCache.insertOrUpdateUser(User.fromSimpleUser(friend), Friend)],
])('a new name from %s outlasts what was written under the old one', async (_, tell) => {
  await UserCache.insertOrUpdateSimpleUser(person('li', '李四'))
  await tell(person('li', '李新'))
  const write = (name: string, createdAt: number) =>
    SessionCache.inertPushChat(fromLi(name, { sender: { id: 'li', name }, createdAt }))
  // The phone was away when it was sent.
  await write('李四', nowInSeconds() - 60)
  expect(await UserCache.queryUser('li')).toMatchObject({ name: '李新' })
  await write('李更新', nowInSeconds() + 1)
  expect(await UserCache.queryUser('li')).toMatchObject({ name: '李更新' })
})

test('a new name that comes with the list of friends is told to whoever shows it', async () => {
  await UserCache.insertOrUpdateSimpleUsers([person('li', '李四'), person('wang')])
  const told: string[] = []
  onTestFinished(eventBus.on(UpdateUserInfoEvent, ({ user }) => void told.push(user.name)))
  answerRequests({ '/friend/get_friends': { users: [person('li', '李新'), person('wang')] } })
  await UserCache.syncFriends()
  await soon(() => expect(told).toEqual(['李新']))
})

test('a broken friend list changes nothing, and is asked for again', async () => {
  await UserCache.insertOrUpdateSimpleUsers([person('li')], { relationship: Friend })
  answerRequests({ '/friend/get_friends': { users: { wang: person('wang') } } })
  await UserCache.syncFriends()
  expect(await relations()).toEqual({ me: LoginUser, li: Friend })
  expect(PreferenceData.isFriendsSync.getValue()).toBe(false)
})

const changes = (friendsVersion: string, addFriends: SimpleUser[], removeFriendIds: string[] = []) => ({
  friendsVersion,
  addFriends: addFriends.map(friend => friend.toJson()),
  removeFriendIds,
})

test('a new version of the friend list is merged once, and takes the posts of former friends away', async () => {
  await UserCache.insertOrUpdateSimpleUsers([person('li'), person('wang')], { relationship: Friend })
  await MediaCache.insertMedias(['li', 'wang'].map(id => Media.of({ id, user: person(id) })))
  const modified = new Promise<FriendModifyEvent>(resolve => eventBus.on(FriendModifyEvent, resolve))
  const asked = answerRequests({ '/friend/get_modify_friends': changes('v2', [person('zhao')], ['li']) })
  await Promise.all([UserCache.checkModifyFriends('v1'), UserCache.checkModifyFriends('v1')])
  await UserCache.checkModifyFriends('v2')
  expect(asked).toEqual([{ path: '/friend/get_modify_friends', body: { friendIds: ['li', 'wang'] } }])
  expect(await relations()).toEqual({ me: LoginUser, li: Stranger, wang: Friend, zhao: Friend })
  expect(ids(await MediaCache.getMedias())).toEqual(['wang'])
  expect(await modified).toEqual(new FriendModifyEvent(['li']))
})

test('a version told of while another is merged is merged after it', async () => {
  const replies = [changes('v1', [person('li')]), changes('v2', [person('wang')])]
  const asked = answerRequests({ '/friend/get_modify_friends': () => replies.shift() })
  await Promise.all([UserCache.checkModifyFriends('v1'), UserCache.checkModifyFriends('v2')])
  expect(asked.map(({ body }) => body.friendIds)).toEqual([[], ['li']])
})

test('the news of an older version, which come again after a restart, don’t make up for a newer one', async () => {
  await UserCache.insertOrUpdateSimpleUsers([person('li')], { relationship: Friend })
  PreferenceData.friendsVersion.setVal('v1')
  PreferenceData.unmergedFriendsVersion.setVal('v2')
  answerRequests({
    '/friend/get_modify_friends': { friendsVersion: 'v2', addFriends: [], removeFriendIds: ['li'] },
  })
  await UserCache.checkModifyFriends('v1')
  expect(await UserCache.isFriend('li')).toBe(false)
})

test('a friend who was deleted and has come back is one, though the news of it come twice', async () => {
  await UserCache.insertOrUpdateSimpleUsers([person('li')], { relationship: Friend })
  const versions = { friendsVersion: 'v1', removeFriendIds: [] }
  answerRequests({
    '/friend/get_modify_friends': async ({ friendIds }: { friendIds: string[] }) => {
      if (!friendIds.includes('li')) return { ...versions, addFriends: [person('li').toJson()] }
      // The reply to the deletion comes only now.
      await UserCache.insertOrUpdateUser(User.fromSimpleUser(person('li')), Stranger)
      void compareFriends()
      void UserCache.checkModifyFriends('v1')
      return { ...versions, addFriends: [] }
    },
  })
  await UserCache.checkModifyFriends('v1')
  expect(await relations()).toEqual({ me: LoginUser, li: Friend })
})

test('a friendship that ends and is renewed while the friends are compared is known', async () => {
  await UserCache.insertOrUpdateSimpleUsers([person('li')], { relationship: Friend })
  const asked = answerRequests({
    '/friend/get_modify_friends': async ({ friendIds }: { friendIds: string[] }) => {
      // His profile, which is open, tells of the end before this reply comes, which knows of the new beginning.
      if (asked.length === 1) await UserCache.insertOrUpdateUser(User.fromSimpleUser(person('li')), Stranger)
      return changes('renewed', friendIds.includes('li') ? [] : [person('li')])
    },
  })
  await UserCache.checkModifyFriends('renewed')
  expect(await relations()).toEqual({ me: LoginUser, li: Friend })
})

test('a change of the friends that can’t be read holds up no push, and is asked for again', async () => {
  answerRequests({ '/friend/get_modify_friends': { addFriends: 5 } })
  await UserCache.checkModifyFriends('v1')
  answerRequests({ '/friend/get_modify_friends': changes('v1', [person('li')]) })
  eventBus.fire(new PushConnectedEvent())
  await soon(async () => expect(await UserCache.isFriend('li')).toBe(true))
})

test('a friend accepted while the connection fails appears when it returns, or when the home screen opens', async () => {
  for (const retry of [
    async () => [false, true].forEach(isOnline => phone.setOnline(isOnline)),
    UserCache.syncFriends,
  ]) {
    await signIn(crypto.randomUUID())
    PreferenceData.isFriendsSync.setVal(true)
    answerRequests({})
    await UserCache.checkModifyFriends('v1')
    answerRequests({ '/friend/get_modify_friends': changes('v1', [person('li')]) })
    await retry()
    await soon(async () => expect(await UserCache.isFriend('li')).toBe(true))
  }
})

test("one account's friends, remarks and groups never reach the next", async () => {
  const late: (() => void)[] = []
  const slow = (data: JsonMap) => () => new Promise(resolve => late.push(() => resolve(data)))
  answerRequests({
    '/friend/get_friends': slow({ users: [person('li').toJson()] }),
    '/friend/get_friend_remarks': slow({ remarks: { li: '小李' } }),
    '/chat_group/get_remarks': slow({ remarks: { group: '一群' } }),
    '/friend/get_modify_friends': slow(changes('v1', [person('li')])),
  })
  const synchronise = () =>
    Promise.all([
      UserCache.syncFriends(),
      UserRemarkCache.syncFriendRemarks(),
      ChatGroupRemarkCache.syncChatGroupRemarks(),
    ])
  const delta = UserCache.checkModifyFriends('v1')
  await soon(() => expect(late).toHaveLength(1))
  const ofMe = synchronise()
  await soon(() => expect(late).toHaveLength(4))

  await signIn('other')
  for (const answer of late) answer()
  await Promise.all([delta, ofMe])
  expect(await UserCache.isFriend('li')).toBe(false)
  expect([account.userRemarks.size, account.chatGroupRemarks.size]).toEqual([0, 0])

  answerRequests({
    '/friend/get_friends': { users: [person('wang').toJson()] },
    '/friend/get_friend_remarks': { remarks: { wang: '小王' } },
    '/chat_group/get_remarks': { remarks: {} },
  })
  await synchronise()
  expect([...account.userRemarks]).toEqual([['wang', '小王']])
  expect(ids(await UserCache.getFriends({ isIgnoreLoginUser: true }))).toEqual(['wang'])
})

test('remarks are there before anybody is told of them', async () => {
  const seen = new Promise(resolve =>
    eventBus.on(FriendRemarkSynchronizedEvent, () => resolve(person('li').displayName)),
  )
  await UserRemarkCache.updateRemark('former', '旧')
  answerRequests({ '/friend/get_friend_remarks': { remarks: { li: '小李' } } })
  await UserRemarkCache.syncFriendRemarks()
  expect(await seen).toBe('小李')
  expect(UserRemarkCache.getRemark('former')).toBe('')
  await UserRemarkCache.deleteRemark('li')
  expect(person('li').displayName).toBe('li')
  account.userRemarks.set('li', 'lost with the process')
  await UserRemarkCache.syncFriendRemarks()
  expect(account.userRemarks.size).toBe(0)
})

test('groups are found by name, remark and member, and know their first members', async () => {
  const members = Array.from({ length: 25 }, (_, index) => person(`u${index}`, `成员${index}`))
  await UserCache.insertOrUpdateSimpleUsers(members.filter(({ id }) => id !== 'u1'))
  const memberIds = ids(members)
  const hikers = ChatGroup.of({
    id: 'g1',
    name: '徒步',
    state: 1,
    memberIds,
    nicknames: new Map([['u2', '老二']]),
  })
  const readers = ChatGroup.of({ id: 'g2', name: '读书', state: ChatGroupState.Removed, memberIds: ['me'] })
  const gone = ChatGroup.of({ id: 'g3', name: '散了', state: ChatGroupState.Removed, memberIds: ['u3'] })
  const crowd = ChatGroup.of({
    id: 'g4',
    memberIds: Array.from({ length: 33_000 }, (_, index) => `c${index}`),
  })
  for (const group of [hikers, readers, gone, crowd]) await ChatGroupCache.insertOrUpdate(group)
  const stored = await ChatGroupCache.queryById('g1')
  expect(ids(stored!.headerMembers)).toEqual(memberIds.slice(0, 20).filter(id => id !== 'u1'))
  expect(stored!.nicknames.get('u2')).toBe('老二')
  expect((await ChatGroupCache.queryById('g2'))!.state).toBe(ChatGroupState.Normal)
  expect((await ChatGroupCache.queryById('g3'))!.state).toBe(ChatGroupState.Removed)

  await ChatGroupRemarkCache.updateRemark('g2', '徒步的书')
  expect(ids(await ChatGroupCache.queryChatGroupByKey('徒步'))).toEqual(['g1', 'g2'])
  expect(ids(await ChatGroupCache.queryChatGroupByKey('徒步', { maxCount: 1 }))).toEqual(['g1'])
  expect(ids(await ChatGroupCache.queryChatGroupByKey('_'))).toEqual([])
  await UserRemarkCache.updateRemark('u3', '成员老三')
  const byMember = await ChatGroupCache.queryChatGroupMembersByKey('成员')
  expect(byMember.map(({ chatGroup, message }) => [chatGroup.id, message])).toEqual([
    ['g1', '包含:(成员0)'],
    ['g3', '包含:成员老三(成员3)'],
  ])
  expect(ids(byMember[1]!.chatGroup.headerMembers)).toEqual(['u3'])

  await ChatGroupCache.updateBasicInfo(
    ChatGroup.of({ id: 'g1', name: '登山', state: ChatGroupState.Dissolved }),
  )
  const updated = await ChatGroupCache.queryById('g1')
  expect(updated).toMatchObject({ name: '登山', state: ChatGroupState.Dissolved, memberIds })
})

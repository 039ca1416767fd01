import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { GroupCache } from '../../cache/people/group_cache'
import { SessionCache } from '../../cache/conversations/session_cache'
import { UserCache } from '../../cache/people/user_cache'
import { eventBus } from '../../eventbus/event_bus'
import { HomePageChangeEvent, PushConnectedEvent } from '../../eventbus/events'
import { saveLoginUser } from '../../manager/account/login_user'
import { PageType } from '../../model/enum/app_state'
import { RelationType } from '../../model/enum/enums'
import { Group } from '../../model/group'
import type { JsonMap } from '../../model/json'
import { nowInSeconds } from '../../model/time'
import { SimpleUser, User } from '../../model/user'
import { appNavigator } from '../../navigation/navigator'
import type { AnyPageState } from '../../navigation/page_state'
import { HttpErrorResponse } from '../../net/network'
import { BaseResponse } from '../../net/response/base_response'
import { answerRequests, newPhone, signIn } from '../../testing/account'
import { fromLi } from '../../testing/conversation'
import { hearMessages } from '../../testing/messages'
import { startScreen } from '../../testing/screens'
import { PreferenceData } from '../../utils/preferences'
import { EditFriendRemarkPageState } from './edit_friend_remark_page_state'
import { FriendTabState } from './friend_list_page_state'
import { AddGroupPageState, EditGroupPageState } from './groups/group_editor_states'
import { GroupListPageState, GroupsSelectorState } from './groups/group_list_states'
import { FriendChatSelectorState, FriendsSelectorState } from './selector_states'

const refusal = new BaseResponse(6000, '不行')
const person = (id: string) => SimpleUser.of({ id, name: id })
const user = (id: string) => User.fromSimpleUser(person(id))
const groupOf = (id: string, memberIds: string[] = []) => Group.of({ id, name: id, memberIds })
const ids = (records: { id: string }[]) => records.map(({ id }) => id)
const listed = ({ people }: FriendTabState | AddGroupPageState) =>
  people.rows.map(({ data }) => (data instanceof User ? data.displayName : data)).join(' ')

let said: string[]
let popped: unknown[]

const open = <State extends AnyPageState>(state: State, args: State['args']) =>
  startScreen(state, args, result => popped.push(result))

beforeEach(async () => {
  await newPhone()
  await signIn('me')
  popped = []
  said = hearMessages()
})

afterEach(() => {
  vi.restoreAllMocks()
})

test('after a failed download the tab stops waiting, and asks again when it is shown', async () => {
  const answers: Record<string, unknown> = { '/friend/get_friends': refusal }
  answerRequests(answers)
  const tab = open(new FriendTabState(), undefined)
  expect(tab.isWaiting).toBe(true)
  await expect.poll(() => tab.isWaiting).toBe(false)

  answers['/friend/get_friends'] = { users: [person('张三')] }
  eventBus.fire(new HomePageChangeEvent(PageType.Friend))
  await expect.poll(() => listed(tab)).toBe('M me Z 张三')
})

test('a new name of a friend stands in the list as soon as a message tells it, and so does one’s own', async () => {
  answerRequests({ '/friend/get_friends': { users: [person('张三')] } })
  const tab = open(new FriendTabState(), undefined)
  await expect.poll(() => listed(tab)).toBe('M me Z 张三')
  await SessionCache.inertPushChats([
    fromLi('a', {
      sender: { id: '张三', name: '阿三' },
      chatUser: person('me'),
      createdAt: nowInSeconds(),
    }),
  ])
  await expect.poll(() => listed(tab)).toBe('A 阿三 M me')
  saveLoginUser(User.of({ id: 'me', name: '新名字' }))
  await expect.poll(() => listed(tab)).toBe('A 阿三 X 新名字')
})

test('a remark files a friend anew at once, a refusal takes it back, and an empty one brings the name back', async () => {
  const answers: Record<string, unknown> = { '/friend/get_friends': { users: [person('张三')] } }
  answerRequests(answers)
  const tab = open(new FriendTabState(), undefined)
  const save = (text: string, answer: unknown) => {
    answers['/friend/remark_friend'] = answer
    return Object.assign(open(new EditFriendRemarkPageState(), { user: user('张三') }), { text }).finish()
  }
  await save('阿三', {})
  await expect.poll(() => listed(tab)).toBe('A 阿三 M me')
  let refuse = () => {}
  const saving = save('老张', () => new Promise(resolve => (refuse = () => resolve(refusal))))
  await expect.poll(() => listed(tab)).toBe('L 老张 M me')
  refuse()
  await saving
  expect([said, popped.length]).toEqual([['不行'], 1])
  expect(open(new EditFriendRemarkPageState(), { user: user('张三') }).text).toBe('阿三')
  await save('', {})
  await expect.poll(() => listed(tab)).toBe('M me Z 张三')
})

test.each([
  { skip: false, taps: ['a', 'c', 'a'], result: [['gone', 'c', 'a']] },
  { skip: false, taps: ['a', 'gone'], result: [] },
  { skip: true, taps: ['c'], result: [['c']] },
  { skip: true, taps: [], result: [] },
])('the friends selector gives what is ticked, never nothing: %j', ({ skip, taps, result }) => {
  const selectedUserIds = ['a', 'gone']
  const selector = open(new FriendsSelectorState(), {
    selectedUserIds,
    skipSelectedUserIds: skip,
    title: '',
    actionText: '',
  })
  expect([selector.isLocked(user('a'), false), selector.isLocked(user('a'), true)]).toEqual([skip, false])
  for (const id of taps) selector.tap(user(id))
  selector.confirm()
  expect(popped).toEqual(result)
  expect(selectedUserIds).toEqual(['a', 'gone'])
})

test('the chat selector gives way to the conversation', () => {
  const replace = vi.spyOn(appNavigator, 'pushReplacement').mockResolvedValue(undefined)
  const selector = open(new FriendChatSelectorState(), undefined)
  selector.tap(user('张三'))
  expect(replace.mock.calls).toMatchObject([[selector, '/chat', { session: { sessionId: '张三' } }]])
})

test('groups that come late are shown, and nothing is said of there being none before', async () => {
  const answers: Record<string, unknown> = { '/group/get_groups_with_members': refusal }
  const asked = answerRequests(answers)
  const list = open(new GroupListPageState(), undefined)
  await expect.poll(() => asked).toHaveLength(1)
  await list.loadGroups()
  expect(list.isLoaded).toBe(false)
  answers['/group/get_groups_with_members'] = { groups: [groupOf('同事')] }
  eventBus.fire(new PushConnectedEvent())
  await expect.poll(() => list.isLoaded).toBe(true)
  expect(ids(list.groups)).toEqual(['同事'])
})

test('a group that is edited again before the first edit has been saved keeps both', async () => {
  PreferenceData.isGroupsSync.setVal(true)
  await GroupCache.addGroup(groupOf('同事'))
  const waiting: (() => void)[] = []
  const asked = answerRequests({
    '/group/update_group': ({ groupId: id, groupName: name, memberIds }: JsonMap) =>
      new Promise(resolve => waiting.push(() => resolve({ group: { id, name, memberIds } }))),
  })
  const list = open(new GroupListPageState(), undefined)
  await expect.poll(() => ids(list.groups)).toEqual(['同事'])
  const edit = (changes: Partial<EditGroupPageState>) =>
    Object.assign(open(new EditGroupPageState(), { group: list.groups[0]! }), changes).finish()
  const first = edit({ memberIds: ['a'] })
  await expect.poll(() => list.groups[0]!.memberIds).toEqual(['a'])
  const second = edit({ text: '老同事' })
  waiting[0]!()
  await first
  await expect.poll(() => waiting).toHaveLength(2)
  waiting[1]!()
  await second
  expect(asked.at(-1)!.body).toEqual({ groupId: '同事', groupName: '老同事', memberIds: ['a'] })
  expect((await GroupCache.getGroups())[0]).toMatchObject({ name: '老同事', memberIds: ['a'] })
})

test('a deleted group goes at once, and comes back as the last when the server refuses', async () => {
  PreferenceData.isGroupsSync.setVal(true)
  const [first, second] = [groupOf('同事'), groupOf('家人')]
  for (const group of [first, second]) await GroupCache.addGroup(group)
  answerRequests({ '/group/delete_group': ({ groupId }: JsonMap) => (groupId === '同事' ? refusal : {}) })
  const list = open(new GroupListPageState(), undefined)
  await expect.poll(() => list.isLoaded).toBe(true)

  const deleting = list.deleteGroup(first)
  expect(ids(list.groups)).toEqual(['家人'])
  await deleting
  expect([ids(list.groups), said]).toEqual([['家人', '同事'], ['删除分组同事失败']])
  await list.deleteGroup(second)
  expect(ids(await GroupCache.getGroups())).toEqual(['同事'])
})

test('a group that was deleted as the connection was lost goes for good when that returns', async () => {
  const answers: Record<string, unknown> = { '/group/get_groups_with_members': { groups: [groupOf('同事')] } }
  answerRequests(answers)
  const list = open(new GroupListPageState(), undefined)
  await expect.poll(() => ids(list.groups)).toEqual(['同事'])
  answers['/group/delete_group'] = answers['/group/get_groups_with_members'] = HttpErrorResponse.unexpected
  await list.deleteGroup(list.groups[0]!)
  expect([ids(list.groups), said]).toEqual([['同事'], ['删除分组同事失败']])
  answers['/group/get_groups_with_members'] = { groups: [] }
  eventBus.fire(new PushConnectedEvent())
  await expect.poll(() => list.groups).toEqual([])
})

test('the groups selector keeps an edited group ticked and a new one unticked', async () => {
  PreferenceData.isGroupsSync.setVal(true)
  await GroupCache.addGroup(groupOf('a'))
  const selector = open(new GroupsSelectorState(), { selectedGroupIds: ['gone'] })
  await expect.poll(() => selector.isLoaded).toBe(true)
  selector.toggle(groupOf('a'))
  await GroupCache.updateGroup(groupOf('a', ['x']))
  await GroupCache.addGroup(groupOf('b'))
  await expect.poll(() => selector.groups).toEqual([groupOf('a', ['x']), groupOf('b')])
  selector.confirm()
  expect(popped).toEqual([['gone', 'a']])
})

test('a new group needs a name, is sent once for two taps, and can be sent again after a refusal', async () => {
  await UserCache.insertOrUpdateSimpleUsers([person('张三')], { relationship: RelationType.Friend })
  const answers: Record<string, unknown> = { '/group/add_group_and_members': refusal }
  const asked = answerRequests(answers)
  const editor = open(new AddGroupPageState(), undefined)
  vi.spyOn(appNavigator, 'push').mockResolvedValue(['张三', 'stranger'])
  await editor.chooseMembers()
  expect(listed(editor)).toBe('Z 张三')
  await editor.finish()
  editor.text = ' '
  await Promise.all([editor.finish(), editor.finish()])
  expect(asked.map(({ body }) => body)).toEqual([{ groupName: ' ', memberIds: ['张三', 'stranger'] }])
  expect([said, popped]).toEqual([['创建失败'], []])

  answers['/group/add_group_and_members'] = { group: groupOf('new') }
  await editor.finish()
  expect([popped, await GroupCache.getGroups()]).toEqual([[groupOf('new')], [groupOf('new')]])
})

test('a new group whose reply was lost is found on the server, and not made again', async () => {
  const asked = answerRequests({
    '/group/add_group_and_members': HttpErrorResponse.unexpected,
    '/group/get_groups_with_members': { groups: [groupOf('同事')] },
  })
  const editor = open(new AddGroupPageState(), undefined)
  editor.text = '同事'
  await editor.finish()
  expect([said, popped, asked.length]).toEqual([[], [groupOf('同事')], 2])
})

test('a new group that nobody could look for is found by the next try, which chooses its members', async () => {
  const answers: Record<string, unknown> = { '/group/add_group_and_members': HttpErrorResponse.unexpected }
  const asked = answerRequests(answers)
  const editor = open(new AddGroupPageState(), undefined)
  editor.text = '同学'
  // Another try while nobody can tell whether it is there makes no second one.
  for (const _ of ['the first', 'another']) await editor.finish()
  expect([said, popped]).toEqual([['创建失败', '创建失败'], []])

  answers['/group/get_groups_with_members'] = { groups: [groupOf('同学')] }
  answers['/group/update_group'] = { group: groupOf('同学', ['张三']) }
  eventBus.fire(new PushConnectedEvent())
  await expect.poll(() => GroupCache.getGroups()).toEqual([groupOf('同学')])
  editor.memberIds = ['张三']
  await editor.finish()
  expect(popped).toEqual([groupOf('同学', ['张三'])])
  expect(asked.filter(({ path }) => path === '/group/add_group_and_members')).toHaveLength(1)
})

test('unknown members come five at a time, a failed batch comes again, and those fetched are kept', async () => {
  const memberIds = Array.from('abcdefghijkl')
  const asked = answerRequests({
    '/group/get_group_members': (body: { memberIds: string[] }) =>
      asked.length === 3 ? refusal : { users: body.memberIds.map(person) },
  })
  const editor = open(new EditGroupPageState(), { group: groupOf('group', memberIds) })
  await expect.poll(() => editor.members.length === 5 && !editor.missing!.isLoading).toBe(true)
  for (let taps = 0; taps < 4; taps++) await editor.missing!.loadBatch()
  expect(ids(editor.members)).toEqual(memberIds)

  await editor.removeMember('f')
  expect(ids(editor.members).join('')).toBe('abcdeghijkl')
  expect(asked.map(({ body }) => (body.memberIds as string[]).join(''))).toEqual([
    'abcde',
    'fghij',
    'kl',
    'kl',
  ])
})

test('a batch that comes after its member was removed shows nobody twice, and not the removed one', async () => {
  const waiting: (() => void)[] = []
  answerRequests({
    '/group/get_group_members': (body: { memberIds: string[] }) =>
      new Promise(resolve => waiting.push(() => resolve({ users: body.memberIds.map(person) }))),
  })
  const editor = open(new EditGroupPageState(), { group: groupOf('group', ['a', 'b']) })
  await expect.poll(() => waiting.length).toBe(1)
  await editor.removeMember('a')
  await expect.poll(() => waiting.length).toBe(2)
  for (const answer of waiting) answer()
  await expect.poll(() => editor.missing!.isLoading).toBe(false)
  expect(ids(editor.members)).toEqual(['b'])
})

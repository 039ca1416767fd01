import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { ChatGroupCache, ChatGroupState } from '../../../cache/groups/chat_group_cache'
import { noteChange } from '../../../cache/groups/chat_group_check'
import { SessionCache } from '../../../cache/conversations/session_cache'
import { NotificationCache } from '../../../cache/conversations/notification_cache'
import { eventBus } from '../../../eventbus/event_bus'
import { ChatGroupUpdateEvent, PushConnectedEvent } from '../../../eventbus/events'
import { ChatGroup } from '../../../model/chat_group'
import { NotificationSource } from '../../../model/enum/app_state'
import { NotificationType } from '../../../model/enum/enums'
import { Notification } from '../../../model/notification'
import { Session } from '../../../model/session'
import { nowInSeconds } from '../../../model/time'
import { SimpleUser, User } from '../../../model/user'
import { appNavigator } from '../../../navigation/navigator'
import type { AnyPageState } from '../../../navigation/page_state'
import { HttpErrorResponse } from '../../../net/network'
import { BaseResponse } from '../../../net/response/base_response'
import { FailureCode } from '../../../net/response/failure_code'
import { answerRequests, newPhone, signIn } from '../../../testing/account'
import { play, useOwnClock } from '../../../testing/clock'
import { hearMessages } from '../../../testing/messages'
import { startScreen } from '../../../testing/screens'
import { pause } from '../../../utils/pause'
import { PreferenceData } from '../../../utils/preferences'
import { ChatGroupManagePageState } from './chat_group_manage_page_state'
import { ChatSettingPageState } from './chat_setting_page_state'
import {
  type GroupFieldState,
  SetChatGroupAnnouncementPageState,
  SetChatGroupNamePageState,
  SetChatGroupNicknamePageState,
  SetChatGroupRemarkPageState,
} from './group_field_states'
import {
  AddChatGroupMembersPageState,
  AddChatGroupPageState,
  RemoveChatGroupMembersPageState,
  type SendingPickerState,
  SetChatGroupLeaderPageState,
} from './group_picker_states'
import { ChatGroupDetailDialogState, GroupRequestDialogState } from './joining_states'
import { NotificationListPageState } from './notification_list_page_state'

const refusal = new BaseResponse(6000, '不行')
const person = (id: string) => SimpleUser.of({ id, name: id })
const groupOf = (fields: Partial<ChatGroup> = {}) =>
  ChatGroup.of({ id: 'g', name: '家', state: 1, leaderId: 'me', memberIds: ['me', 'a'], ...fields })
const membersReply = (...ids: string[]) => ({ members: ids.map(person), membersVersion: 'new' })
const stored = () => ChatGroupCache.queryById('g')

let said: string[]
let popped: unknown[]

const open = <State extends AnyPageState>(state: State, args: State['args']) =>
  startScreen(state, args, result => popped.push(result))

const openSettings = (chatGroup: ChatGroup) =>
  open(new ChatSettingPageState(), { session: Session.fromChatGroup(chatGroup), isFriend: true })

beforeEach(async () => {
  await newPhone()
  await signIn('me')
  PreferenceData.isFriendsSync.setVal(true)
  popped = []
  said = hearMessages()
})

afterEach(() => {
  vi.restoreAllMocks()
})

const crowd = Array.from({ length: 20 }, (_, index) => person(`p${index}`))

test.each<[Partial<ChatGroup>, string, number]>([
  [{}, 'normal', 18],
  [{ leaderId: 'a', managerIds: ['me'] }, 'normal', 18],
  [{ leaderId: 'a' }, 'normal', 19],
  [{ leaderId: 'a', memberIds: ['a'] }, 'notMember', 19],
  [{ state: 2 }, 'ended', 18],
])('the settings of a group with %o are the %s view, with room for %i members', (fields, view, count) => {
  answerRequests({})
  const settings = openSettings(groupOf({ headerMembers: crowd, ...fields }))
  expect([settings.view, settings.shownMembers.length]).toEqual([view, count])
})

test('a switch moves at once, and goes back when the server refuses', async () => {
  answerRequests({ '/chat_setting/set_top': refusal })
  const settings = openSettings(groupOf())
  const flipping = settings.flip('top', true)
  expect(settings.isOn('top')).toBe(true)
  await flipping
  expect([settings.isOn('top'), said]).toEqual([false, ['不行']])
})

test('a switch that is flipped twice ends on the second value, however long the first takes', async () => {
  const delays = [20, 0]
  const asked = answerRequests({ '/chat_setting/set_top': () => pause(delays.shift()!).then(() => ({})) })
  const settings = openSettings(groupOf())
  await Promise.all([settings.flip('top', true), settings.flip('top', false)])
  expect([settings.isOn('top'), asked.at(-1)!.body.top]).toEqual([false, 0])
})

test('a switch outlasts its page, and shows what holds once a lost reply has been looked up', async () => {
  let loseReply = () => {}
  const change = new Promise(reply => (loseReply = () => reply(HttpErrorResponse.unexpected)))
  const answers: Record<string, unknown> = { '/chat_setting/set_top': () => change }
  answerRequests(answers)
  const first = openSettings(groupOf())
  const flipping = first.flip('top', true)
  first.end()
  const settings = openSettings(groupOf())
  let drawn = settings.isOn('top')
  settings.drawWith(() => (drawn = settings.isOn('top')))
  expect(drawn).toBe(true)

  const lists = ['hide_nickname', 'do_not_disturb', 'top'].map(list => `/chat_setting/get_${list}`)
  for (const list of lists) answers[list] = HttpErrorResponse.unexpected
  loseReply()
  await flipping
  expect([drawn, said.length]).toEqual([false, 1])
  for (const list of lists) answers[list] = { sessionIds: ['g'] }
  eventBus.fire(new PushConnectedEvent())
  await expect.poll(() => drawn).toBe(true)
})

test.each<[new () => GroupFieldState, string, string[]]>([
  [SetChatGroupNamePageState, '', ['请填写群聊名称']],
  [SetChatGroupNamePageState, '我 家', ['群聊名称不可以有空格']],
  [SetChatGroupNamePageState, '我\u3000家', []],
  [SetChatGroupRemarkPageState, '', ['请填写群备注']],
  [SetChatGroupRemarkPageState, '我 家', ['群备注不可以有空格']],
  [SetChatGroupNicknamePageState, '', ['请填写昵称']],
  [SetChatGroupNicknamePageState, '老 大', []],
  [SetChatGroupAnnouncementPageState, '', []],
])('editor %#: a text is sent unless something is said against it', async (Editor, text, objections) => {
  const paths = ['set_name', 'set_remark', 'set_nickname', 'set_announcement']
  const asked = answerRequests(
    Object.fromEntries(paths.map(path => [`/chat_group/${path}`, { nicknames: {} }])),
  )
  const editor = open(new Editor(), { chatGroup: groupOf() })
  editor.text = text
  await editor.finish()
  const times = objections.length ? 0 : 1
  expect([said, asked.length, popped.length]).toEqual([objections, times, times])
})

test('a new name stands in the settings while it is being saved, and a refusal takes it back', async () => {
  await ChatGroupCache.insertOrUpdate(groupOf({ name: '家' }))
  let refuse = () => {}
  answerRequests({ '/chat_group/set_name': () => new Promise(resolve => (refuse = () => resolve(refusal))) })
  const settings = openSettings(groupOf({ name: '家' }))
  const editor = open(new SetChatGroupNamePageState(), { chatGroup: settings.session.chatGroup! })
  editor.text = '读书会'
  const saving = editor.finish()
  await expect.poll(() => settings.session.chatGroup!.name).toBe('读书会')
  refuse()
  await saving
  await expect.poll(() => settings.session.chatGroup!.name).toBe('家')
})

test('a name that somebody else has given since stays, though the reply to one’s own comes later', async () => {
  await tell({ name: '家' })
  let confirm: (() => void) | undefined
  answerRequests({ '/chat_group/set_name': () => new Promise(resolve => (confirm = () => resolve({}))) })
  const editor = open(new SetChatGroupNamePageState(), { chatGroup: groupOf() })
  editor.text = '读书会'
  const saving = editor.finish()
  await expect.poll(() => confirm).toBeDefined()
  await tell({ name: '茶馆' })
  confirm!()
  await saving
  expect((await stored())!.name).toBe('茶馆')
})

test('an announcement that got there without a reply isn’t published again, unless it is opened anew', async () => {
  await tell({})
  const asked = answerRequests({ '/chat_group/set_announcement': HttpErrorResponse.network })
  const publish = async (editor: SetChatGroupAnnouncementPageState) => {
    editor.text = '明晚聚餐'
    await editor.finish()
    return asked.length
  }
  const editor = open(new SetChatGroupAnnouncementPageState(), { chatGroup: groupOf() })
  expect([await publish(editor), popped.length]).toEqual([1, 0])
  await tell({ announcement: '明晚聚餐' })
  expect([await publish(editor), popped.length]).toEqual([1, 1])
  const again = open(new SetChatGroupAnnouncementPageState(), { chatGroup: (await stored())! })
  expect(await publish(again)).toBe(2)
})

test('an announcement of which no push tells either isn’t published again before the server was asked', async () => {
  useOwnClock()
  onTestFinished(() => void vi.useRealTimers())
  await tell({})
  const answers: Record<string, unknown> = { '/chat_group/set_announcement': HttpErrorResponse.unexpected }
  const asked = answerRequests(answers)
  const editor = open(new SetChatGroupAnnouncementPageState(), { chatGroup: groupOf() })
  editor.text = '明晚聚餐'
  await play(editor.finish())
  expect([said.length, popped.length]).toEqual([1, 0])
  answers['/chat_group/get_detail'] = { chatGroup: groupOf({ announcement: '明晚聚餐' }).toJson() }
  await play(editor.finish())
  expect([said.length, popped.length]).toEqual([1, 1])
  expect(asked.filter(({ path }) => path === '/chat_group/set_announcement')).toHaveLength(1)
  expect(await stored()).toMatchObject({ announcement: '明晚聚餐' })
})

test('accepting an old request adds its people, and brings back nothing else of the group as it was', async () => {
  await ChatGroupCache.insertOrUpdate(groupOf({ name: '新名字', managerIds: ['a'] }))
  answerRequests({ '/chat_group/accept_request': membersReply('me', 'a', 'b') })
  const type = NotificationType.InviteChatGroupMembersRequest as const
  const request = { type, isAccept: false, requestUser: person('a'), chatGroup: groupOf(), invitees: [] }
  await open(new GroupRequestDialogState(), { notificationId: 'n', request }).acceptChatGroupRequest()
  expect(await stored()).toMatchObject({ name: '新名字', managerIds: ['a'], memberIds: ['me', 'a', 'b'] })
  expect([request.isAccept, popped]).toEqual([true, [true]])
})

const openCard = (chatGroup: ChatGroup) =>
  open(new ChatGroupDetailDialogState(), { chatGroup, totalMemberCount: 1, message: '', profileId: 'p' })

test.each([false, true])('a scanned group is stored and listed unless joining waits: %s', async isWaiting => {
  const reply = { ...membersReply('a', 'me'), needConfirmInvitation: isWaiting }
  const asked = answerRequests({ '/chat_group/join_from_qrcode': reply })
  const card = openCard(groupOf({ leaderId: 'a', memberIds: ['a'] }))
  await card.joinChatGroupFromQRCode()
  expect([(await stored())?.memberIds, card.message.includes('进群申请'), popped.length]).toEqual(
    isWaiting ? [undefined, true, 0] : [['a', 'me'], false, 1],
  )
  expect(await SessionCache.getSessions()).toHaveLength(isWaiting ? 0 : 1)
  // At the next start.
  await SessionCache.followGroups()
  expect(asked.some(({ path }) => path === '/chat_group/get_detail')).toBe(false)
})

test('a second flip of the confirmation sends nothing, and the switch ends on what was confirmed', async () => {
  await ChatGroupCache.insertOrUpdate(groupOf({ managerIds: ['a'] }))
  const asked = answerRequests({ '/chat_group/set_need_confirm_invitation': {} })
  const manage = open(new ChatGroupManagePageState(), { chatGroup: groupOf() })
  await Promise.all([true, false].map(isOn => manage.setChatGroupNeedInvitationConfirm(isOn)))
  expect(asked).toHaveLength(1)
  await expect.poll(() => manage.needConfirmInvitation).toBe(true)
  expect(await stored()).toMatchObject({ needConfirmInvitation: 1, managerIds: ['a'] })
})

test('a confirmation that was switched on as the connection was lost is shown once that returns', async () => {
  await ChatGroupCache.insertOrUpdate(groupOf())
  const answers: Record<string, unknown> = {
    '/chat_group/set_need_confirm_invitation': HttpErrorResponse.unexpected,
  }
  answerRequests(answers)
  const manage = open(new ChatGroupManagePageState(), { chatGroup: groupOf() })
  await manage.setChatGroupNeedInvitationConfirm(true)
  expect(manage.needConfirmInvitation).toBe(false)
  answers['/chat_group/get_detail'] = { chatGroup: groupOf({ needConfirmInvitation: 1 }) }
  eventBus.fire(new PushConnectedEvent())
  await expect.poll(() => manage.needConfirmInvitation).toBe(true)
})

test('a picker keeps its choice after a refusal, and two taps send it once', async () => {
  const answers: Record<string, unknown> = { '/chat_group/remove_members': refusal }
  const asked = answerRequests(answers)
  const picker = open(new RemoveChatGroupMembersPageState(), { chatGroup: groupOf() })
  await picker.confirm()
  picker.tap(User.of({ id: 'a' }))
  await picker.confirm()
  expect([said, popped, await stored()]).toEqual([['不行'], [], undefined])

  answers['/chat_group/remove_members'] = membersReply('me')
  await Promise.all([picker.confirm(), picker.confirm()])
  expect(asked.map(({ body }) => body.memberIds)).toEqual([['a'], ['a']])
  expect([popped.length, (await stored())?.memberIds]).toEqual([1, ['me']])
})

test('a group that is created after its picker was left is stored, and opens nothing', async () => {
  const detail = { chatGroup: { id: 'g', state: 1, ...membersReply('me', 'a') } }
  answerRequests({ '/chat_group/add': detail, '/chat_group/get_detail': detail })
  const replace = vi.spyOn(appNavigator, 'pushReplacement')
  const picker = open(new AddChatGroupPageState(), { selectedUsers: [] })
  await picker.confirm()
  expect(said).toEqual(['请选择成员'])

  picker.tap(User.of({ id: 'a' }))
  const creating = picker.confirm()
  picker.end()
  await creating
  expect((await stored())?.memberIds).toEqual(['me', 'a'])
  expect(replace).not.toHaveBeenCalled()
})

/** As a push tells of it. */
async function tell(fields: Partial<ChatGroup>) {
  await ChatGroupCache.insertOrUpdate(groupOf(fields))
  eventBus.fire(new ChatGroupUpdateEvent('g'))
}

test('a group whose creation lost its reply is opened, and not made again', async () => {
  const asked = answerRequests({
    '/chat_group/add': async () => {
      await tell({ createdAt: nowInSeconds() })
      return HttpErrorResponse.unexpected
    },
  })
  const leave = vi.spyOn(appNavigator, 'leaveFor').mockResolvedValue(undefined)
  const picker = open(new AddChatGroupPageState(), { selectedUsers: [User.of({ id: 'a' })] })
  for (const _tap of [1, 2]) await picker.confirm()
  expect(leave.mock.calls.map(([, , args]) => (args as { session: Session }).session.sessionId)).toEqual([
    'g',
    'g',
  ])
  expect(asked.filter(({ path }) => path === '/chat_group/add')).toHaveLength(1)
})

test.each([
  ['after another tap', 2000],
  ['with the next connection', 9000],
])('a group of which a push tells only %s isn’t made again', async (_, delay) => {
  useOwnClock()
  onTestFinished(() => void vi.useRealTimers())
  const asked = answerRequests({ '/chat_group/add': HttpErrorResponse.unexpected })
  const leave = vi.spyOn(appNavigator, 'leaveFor').mockResolvedValue(undefined)
  const picker = open(new AddChatGroupPageState(), { selectedUsers: [User.of({ id: 'a' })] })
  await play(picker.confirm())
  const again = picker.confirm()
  if (delay > 5000) setTimeout(() => eventBus.fire(new PushConnectedEvent()), 5000)
  setTimeout(() => void tell({ createdAt: nowInSeconds() }), delay)
  await play(again)
  expect([leave.mock.calls.length, asked.filter(({ path }) => path === '/chat_group/add').length]).toEqual([
    1, 1,
  ])
})

test('a group that the phone has only heard of before it slept is found by another tap, and not made again', async () => {
  useOwnClock()
  onTestFinished(() => void vi.useRealTimers())
  let giveUp = () => {}
  const hanging = new Promise(resolve => (giveUp = () => resolve(HttpErrorResponse.unexpected)))
  const getDetail = vi.fn<() => unknown>().mockReturnValueOnce(hanging)
  const asked = answerRequests({
    '/chat_group/add': HttpErrorResponse.unexpected,
    '/chat_group/get_detail': getDetail,
  })
  const leave = vi.spyOn(appNavigator, 'leaveFor').mockResolvedValue(undefined)
  const picker = open(new AddChatGroupPageState(), { selectedUsers: [User.of({ id: 'a' })] })
  await play(picker.confirm())
  await play(noteChange('g', groupOf({ membersVersion: 'new' })))
  getDetail.mockReturnValue({
    chatGroup: groupOf({ createdAt: nowInSeconds(), membersVersion: 'new' }).toJson(),
  })
  await play(picker.confirm())
  expect([leave.mock.calls.length, asked.filter(({ path }) => path === '/chat_group/add').length]).toEqual([
    1, 1,
  ])
  giveUp()
  await play(SessionCache.groupChecked('g'))
})

test('who has left a group learns so, though every reply to it was lost', async () => {
  await tell({})
  answerRequests({
    '/chat_group/exit': HttpErrorResponse.unexpected,
    '/chat_group/get_modify_members': new BaseResponse(FailureCode.ChatGroupLeft, '你已不在该群聊中'),
  })
  vi.spyOn(appNavigator, 'show').mockImplementation(async (_, args) => {
    await (args as { action: () => Promise<boolean> }).action()
  })
  await openSettings(groupOf()).exitChatGroup(groupOf())
  await expect.poll(async () => (await stored())?.state).toBe(ChatGroupState.Removed)
})

const confirmed = groupOf({ leaderId: 'a', needConfirmInvitation: 1 })

const pick = async (
  picker: SendingPickerState<{ chatGroup: ChatGroup }>,
  id: string,
  chatGroup = groupOf(),
) => {
  open(picker, { chatGroup }).tap(User.of({ id }))
  await picker.confirm()
}

test.each<[string, Partial<ChatGroup>, () => Promise<unknown>]>([
  ['add_members', { memberIds: ['me', 'a', 'b'] }, () => pick(new AddChatGroupMembersPageState(), 'b')],
  ['set_leader', { leaderId: 'a' }, () => pick(new SetChatGroupLeaderPageState(), 'a')],
  [
    'set_name',
    { name: '读书会' },
    () => {
      const editor = open(new SetChatGroupNamePageState(), { chatGroup: groupOf() })
      editor.text = '读书会'
      return editor.finish()
    },
  ],
])('a push that tells of %s settles it, though there is no reply', async (name, fields, act) => {
  await tell({})
  const asked = answerRequests({ [`/chat_group/${name}`]: () => new Promise(() => {}) })
  const acting = act()
  await expect.poll(() => asked.length).toBe(1)
  await tell(fields)
  await acting
  expect(said).toEqual([])
  expect(await stored()).toMatchObject(fields)
})

test.each([
  ['网络不稳定，邀请可能已送达', () => pick(new AddChatGroupMembersPageState(), 'b', confirmed)],
  ['网络不稳定，进群申请可能已送达', () => openCard(confirmed).joinChatGroupFromQRCode()],
])('who must wait for the leader, and gets no reply, reads “%s”', async (text, act) => {
  useOwnClock()
  onTestFinished(() => void vi.useRealTimers())
  answerRequests({})
  await play(act())
  expect(said).toEqual([text])
})

test('notifications are all marked as read, and come in pages that a later one doesn’t shift', async () => {
  const madeAt = (createdAt: number) =>
    Notification.of({ id: `n${createdAt}`, notificationType: 1, content: 'not JSON', createdAt })
  await NotificationCache.insertOrUpdateNotifications(Array.from({ length: 45 }, (_, at) => madeAt(at + 1)))
  const { list } = open(new NotificationListPageState(), { source: NotificationSource.All })
  await expect.poll(() => list.items.length).toBe(20)
  expect(await NotificationCache.getUnreadNotificationCountByTypes([])).toBe(0)

  await NotificationCache.insertOrUpdateNotifications([madeAt(46)])
  await list.loadMore()
  expect([list.items.length, list.noMoreData]).toEqual([40, false])
  await list.loadMore()
  expect([list.items.length, list.noMoreData]).toEqual([45, true])
  expect(list.items[0]).toMatchObject({ notification: { id: 'n45' }, content: undefined })
})

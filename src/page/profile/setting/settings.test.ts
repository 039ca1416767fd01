import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { DatabaseManager } from '../../../cache/database_manager'
import { UserCache } from '../../../cache/people/user_cache'
import type { SpeechVoice } from '../../../channel/speech'
import { eventBus } from '../../../eventbus/event_bus'
import { PushConnectedEvent, RequestLostEvent, TokenInvalidEvent } from '../../../eventbus/events'
import { PrefsPlayerSetting } from '../../../manager/settings/prefs_player_setting'
import { superviseSession } from '../../../manager/account/sign_in'
import { account } from '../../../model/account'
import { SimpleUser } from '../../../model/user'
import { appNavigator } from '../../../navigation/navigator'
import { HttpErrorResponse } from '../../../net/network'
import { BaseResponse } from '../../../net/response/base_response'
import { answerRequests, newPhone, signIn } from '../../../testing/account'
import { play, useOwnClock } from '../../../testing/clock'
import { FakeServer } from '../../../testing/fake_server'
import { hearMessages } from '../../../testing/messages'
import { startScreen } from '../../../testing/screens'
import { eventsDelivered, until } from '../../../testing/waiting'
import { pause } from '../../../utils/pause'
import { PreferenceData } from '../../../utils/preferences'
import { SendCodeState } from '../../../widget/send_code_state'
import { AccountSecurityPageState } from './account/account_security_page_state'
import { ChangePhoneNumberPageState, LogoutConfirmPageState } from './account/code_states'
import { BlacklistPageState } from './blacklist_page_state'
import { FeedbackPageState } from './feedback_page_state'
import { PlayerSettingPageState } from './player_setting_page_state'
import { ServerSetting } from '../../../manager/settings/server_setting'

const accepted = new BaseResponse(0, '')
const refusal = new BaseResponse(6000, '不行')
const [lost, ended] = [HttpErrorResponse.unexpected, new BaseResponse(3001, '登录已失效')]
let said: string[]

/** A reply that comes when the test gives it. */
function lateReply<T>() {
  let give!: (reply: T) => void
  const reply = new Promise<T>(resolve => (give = resolve))
  return { reply, give }
}

beforeEach(async () => {
  await newPhone()
  await signIn('me')
  said = hearMessages()
})

afterEach(() => {
  while (appNavigator.top) appNavigator.pop()
  vi.restoreAllMocks()
})

/** A limit of 1 that is changed to 2 and then to 3. */
function limitSetting() {
  const replies = new Map([2, 3].map(value => [value, lateReply<BaseResponse>()]))
  PreferenceData.maxMediaLike.setVal(1)
  const send = vi.fn<(value: number) => Promise<BaseResponse>>(value => replies.get(value)!.reply)
  const runAnew = vi.fn<() => Promise<void>>(async () => {})
  const setting = new ServerSetting(PreferenceData.maxMediaLike, send, { runAnew })
  const changes = new Map([2, 3].map(value => [value, setting.change(value)]))
  const answer = (value: number, reply: BaseResponse) => {
    replies.get(value)!.give(reply)
    return changes.get(value)
  }
  return { setting, send, runAnew, answer }
}

test.each([
  { first: accepted, second: refusal, kept: 2 },
  { first: refusal, second: accepted, kept: 3 },
  { first: refusal, second: refusal, kept: 1 },
])('of two quick changes the last accepted one stays, and they are sent in turn: %#', async replies => {
  const { setting, send, answer } = limitSetting()
  expect([setting.value, PreferenceData.maxMediaLike.getValue()]).toEqual([3, 1])
  await eventsDelivered()
  expect(send).toHaveBeenCalledTimes(1)
  await answer(2, replies.first)
  expect(setting.value).toBe(3)
  await answer(3, replies.second)
  expect([setting.value, PreferenceData.maxMediaLike.getValue()]).toEqual([replies.kept, replies.kept])
})

test('when the reply to a change is lost, the server is asked what holds', async () => {
  const { setting, runAnew, answer } = limitSetting()
  await answer(2, refusal)
  expect(runAnew).not.toHaveBeenCalled()
  runAnew.mockImplementation(async () => PreferenceData.maxMediaLike.setVal(3))
  await answer(3, HttpErrorResponse.unexpected)
  expect(setting.value).toBe(3)
})

test('a change and its reply don’t reach the next account', async () => {
  const { setting, answer } = limitSetting()
  await signIn('other')
  expect(setting.value).toBe(1000)
  await Promise.all([answer(2, accepted), answer(3, refusal)])
  expect([setting.value, said]).toEqual([1000, []])
})

test('a late first reading doesn’t turn the switch back', async () => {
  const reading = lateReply()
  answerRequests({
    '/friend/get_add_friend_need_verify': () => reading.reply,
    '/friend/set_add_friend_need_verify': {},
  })
  const security = new AccountSecurityPageState().start()
  await security.needVerify.change(true)
  const redraw = vi.spyOn(security, 'redraw')
  reading.give({ needVerify: false })
  await expect.poll(() => redraw).toHaveBeenCalled()
  expect(security.needVerify.value).toBe(true)
})

test('who may befriend the user is shown as he has chosen though the screen is opened again before the reply', async () => {
  const [reading, change] = [lateReply(), lateReply()]
  answerRequests({
    '/friend/get_add_friend_need_verify': () => reading.reply,
    '/friend/set_add_friend_need_verify': () => change.reply,
  })
  const first = new AccountSecurityPageState().start()
  const changing = first.needVerify.change(true)
  first.end()
  const { needVerify } = new AccountSecurityPageState().start()
  expect(needVerify.value).toBe(true)
  change.give({})
  await changing
  reading.give({ needVerify: false })
  await eventsDelivered()
  expect(needVerify.value).toBe(true)
})

test('nobody waits for a look-up that hangs to read that a switch couldn’t be moved', async () => {
  answerRequests({
    '/friend/get_add_friend_need_verify': () => new Promise(() => {}),
    '/friend/set_add_friend_need_verify': lost,
  })
  useOwnClock()
  onTestFinished(() => void vi.useRealTimers())
  const { needVerify } = new AccountSecurityPageState().start()
  const start = Date.now()
  await play(needVerify.change(true))
  expect([needVerify.value, said]).toEqual([false, [lost.msg]])
  expect(Date.now() - start).toBeLessThan(10_000)
})

test('who may befriend the user, and what he signs in with, are shown as they are once the connection returns', async () => {
  const [loginInfo, needVerify] = ['/user/get_user_login_info', '/friend/get_add_friend_need_verify']
  const answers: Record<string, unknown> = {
    [loginInfo]: { email: '', phoneNumber: '13800000000' },
    [needVerify]: { needVerify: true },
  }
  answerRequests(answers)
  const security = new AccountSecurityPageState().start()
  await vi.waitUntil(() => security.needVerify.value)
  answers[loginInfo] = answers[needVerify] = lost
  await security.needVerify.change(false)
  expect([security.needVerify.value, said.length]).toEqual([true, 1])
  answers[loginInfo] = { email: '', phoneNumber: '13800000001' }
  answers[needVerify] = { needVerify: false }
  eventBus.fire(new PushConnectedEvent())
  await expect.poll(() => [security.needVerify.value, security.bindings]).toEqual([false, '13800000001'])
})

test('who may befriend the user is known seconds after a lost reply, however much was lost before', async () => {
  const answers: Record<string, unknown> = { '/friend/get_add_friend_need_verify': lost }
  answerRequests(answers)
  useOwnClock()
  onTestFinished(() => void vi.useRealTimers())
  eventBus.fire(new PushConnectedEvent())
  for (let loss = 0; loss < 8; loss++) {
    eventBus.fire(new RequestLostEvent())
    await vi.advanceTimersByTimeAsync(60_000)
  }
  const { needVerify } = new AccountSecurityPageState().start()
  await vi.advanceTimersByTimeAsync(1000)
  answers['/friend/get_add_friend_need_verify'] = { needVerify: true }
  await vi.advanceTimersByTimeAsync(6000)
  expect(needVerify.value).toBe(true)
})

const both = { '/user/get_user_login_info': { email: 'me@example.com', phoneNumber: '13800000000' } }

test.each([
  [{}, refusal, true],
  [refusal, {}, true],
  [{}, {}, true],
  [refusal, refusal, false],
])(
  'with both bound, any success deletes the account once and without an error: %#',
  async (byEmail, byPhone, isDeleted) => {
    answerRequests({
      ...both,
      '/user/logout_email_user_account': byEmail,
      '/user/logout_user_account': byPhone,
    })
    const toSignIn = vi.spyOn(appNavigator, 'pushAlone').mockResolvedValue(undefined)
    const deletion = new LogoutConfirmPageState().start()
    deletion.code = '123456'
    void deletion.submit()
    await expect
      .poll(() => appNavigator.top?.args)
      .toMatchObject({ text: expect.stringContaining('me@example.com') })
    const confirmed = (appNavigator.top!.state as unknown as { confirm(): Promise<void> }).confirm()
    deletion.end()
    await confirmed
    expect(toSignIn.mock.calls).toEqual(isDeleted ? [['/login']] : [])
    expect([account.loginUser?.id, said, appNavigator.open.length]).toEqual(
      isDeleted ? [undefined, [], 0] : ['me', ['不行'], 1],
    )
  },
)

const confirmQuestion = async () => {
  const question = await vi.waitUntil(() => appNavigator.top?.state as { confirm?: () => Promise<void> })
  return question.confirm!()
}

test.each([
  ['the reply was lost', lost, ended, true],
  ['the reply was lost, and the sign-in lasts', lost, new BaseResponse(6300, '账号已注销'), true],
  ['only another phone has ended the sign-in', ended, ended, false],
  ['the request was lost on its way', lost, { email: 'me@example.com', phoneNumber: '' }, false],
  ['he has signed in again meanwhile', () => signIn('me').then(() => lost), ended, false],
])('whether an account is gone, and its messages with it, when %s', async (_, reply, info, isDeleted) => {
  const answers = { '/user/get_user_login_info': { email: 'me@example.com', phoneNumber: '' } as object }
  answerRequests(Object.assign(answers, { '/user/logout_email_user_account': reply }))
  vi.spyOn(appNavigator, 'pushAlone').mockResolvedValue(undefined)
  const deletion = vi.spyOn(DatabaseManager, 'delete').mockResolvedValue()
  const form = new LogoutConfirmPageState().start()
  await vi.waitUntil(() => form.loginInfo)
  answers['/user/get_user_login_info'] = info
  form.code = '123456'
  void form.submit()
  await confirmQuestion()
  expect(deletion).toHaveBeenCalledTimes(Number(isDeleted))
})

test.each([
  ['closed', true, lost],
  ['still there, and taken over by another phone since', false, lost],
  ['still there, as a server in trouble told only later', false, new BaseResponse(5000, '服务器开小差了')],
])('an account that was to close as the connection was lost, and is %s', async (_, isClosed, told) => {
  const answers: Record<string, unknown> = { ...both }
  answerRequests(answers)
  onTestFinished(superviseSession(() => {}))
  const deletion = vi.spyOn(DatabaseManager, 'delete').mockResolvedValue()
  const form = new LogoutConfirmPageState().start()
  await vi.waitUntil(() => form.loginInfo)
  answers['/user/get_user_login_info'] = told
  form.code = '123456'
  void form.submit()
  await confirmQuestion()
  expect([said.length, account.loginUserId]).toEqual([1, 'me'])

  if (!isClosed) Object.assign(answers, both)
  eventBus.fire(new PushConnectedEvent())
  await eventsDelivered()
  // Something else hears first that the sign-in has ended.
  eventBus.fire(new TokenInvalidEvent())
  await vi.waitUntil(() => !account.loginUser)
  expect(deletion).toHaveBeenCalledTimes(Number(isClosed))
})

test('an account that another phone takes over while it is to be closed here keeps its messages', async () => {
  const server = new FakeServer()
  server.answers['/user/get_user_login_info'] = () => both['/user/get_user_login_info']
  const form = startScreen(new LogoutConfirmPageState(), undefined)
  await until(() => form.loginInfo)
  for (const path of ['/user/logout_email_user_account', '/user/logout_user_account'])
    server.answers[path] = () => pause(20).then(() => ended)
  vi.spyOn(appNavigator, 'pushAlone').mockResolvedValue(undefined)
  const deletion = vi.spyOn(DatabaseManager, 'delete').mockResolvedValue()
  onTestFinished(superviseSession(() => {}))
  form.code = '123456'
  void form.submit()
  await confirmQuestion()
  await until(() => !account.loginUser)
  await pause(100)
  expect(deletion).not.toHaveBeenCalled()
})

test.each([
  ['13800000001', '手机号修改成功'],
  ['13800000000', lost.msg],
])('after a lost reply the number %s holds, so the user reads "%s"', async (phoneNumber, text) => {
  answerRequests({
    '/user/change_phone_number': lost,
    '/user/get_user_login_info': { email: '', phoneNumber },
  })
  const form = new ChangePhoneNumberPageState().start({ requestId: '1' })
  void Object.assign(form, { phoneNumber: '13800000001', code: '1234' }).submit()
  await confirmQuestion()
  expect(said).toEqual([text])
})

test('the code button asks again for what is bound, and stays usable until a code is on its way', async () => {
  const answers: Record<string, unknown> = {
    '/user/get_user_login_info': refusal,
    '/user/send_logout_verify_code': {},
  }
  answerRequests(answers)
  const deletion = new LogoutConfirmPageState().start()
  await deletion.requestCode()
  expect([deletion.codeButton.state, said]).toEqual([SendCodeState.Clickable, ['不行']])
  Object.assign(answers, both)
  await deletion.requestCode()
  expect([deletion.codeButton.state, said]).toEqual([SendCodeState.Loading, ['不行']])
  deletion.end()

  answers['/user/get_user_login_info'] = { email: '', phoneNumber: '' }
  const unbound = new LogoutConfirmPageState().start()
  await unbound.requestCode()
  expect([unbound.codeButton.state, said.at(-1)]).toEqual([SendCodeState.Clickable, '账号未绑定手机号或邮箱'])
})

test.each([
  ['123456789', '1234', ['请填写有效的手机号']],
  ['1234567890', '123', ['请填写有效的验证码']],
  ['1234567890', '1234', []],
])('the new number %s with the code %s', (phoneNumber, code, complaints) => {
  const form = Object.assign(new ChangePhoneNumberPageState().start({ requestId: '1' }), {
    phoneNumber,
    code,
  })
  void form.submit()
  expect([said, appNavigator.open.length]).toEqual([complaints, 1 - complaints.length])
})

test('somebody just blocked has one row, though the first page is older and a later one holds him', async () => {
  const [zhang, li] = ['张三', '李四'].map(id => SimpleUser.of({ id, name: id }))
  const firstPage = lateReply()
  const answers: Record<string, unknown> = {
    '/friend/get_friends': { users: [zhang] },
    '/blacklist/get_blacklist': () => firstPage.reply,
    '/blacklist/add_blacklist': { addUserIds: ['张三'] },
    '/blacklist/delete_blacklist': refusal,
  }
  answerRequests(answers)
  await UserCache.syncFriends()
  vi.spyOn(appNavigator, 'push').mockResolvedValue(['张三'])
  const blacklist = new BlacklistPageState().start()
  const shown = () => blacklist.users.items.map(({ id }) => id)
  await blacklist.addUsers()
  firstPage.give({ users: [li], lastScore: '1', noMoreData: false })
  await expect.poll(shown).toEqual(['李四', '张三'])
  answers['/blacklist/get_blacklist'] = { users: [zhang], lastScore: '2', noMoreData: true }
  await blacklist.users.loadMore()
  await blacklist.removeUser('李四')
  expect([shown(), said, appNavigator.open]).toEqual([['李四', '张三'], ['移除黑名单失败'], []])
})

const listOf = (...users: SimpleUser[]) => ({ users, lastScore: '', noMoreData: true })

test('two taps take somebody off the blacklist once, and no page that was asked for before brings him back', async () => {
  const old = listOf(SimpleUser.of({ id: '李四' }))
  const answers: Record<string, unknown> = {
    '/blacklist/get_blacklist': old,
    '/blacklist/delete_blacklist': {},
  }
  const asked = answerRequests(answers)
  const blacklist = new BlacklistPageState().start()
  await expect.poll(() => blacklist.users.items.length).toBe(1)
  const latePage = lateReply()
  answers['/blacklist/get_blacklist'] = () => latePage.reply
  const renewal = blacklist.users.renew()
  answers['/blacklist/get_blacklist'] = listOf()
  await Promise.all([blacklist.removeUser('李四'), blacklist.removeUser('李四')])
  latePage.give(old)
  await renewal
  const removals = asked.filter(({ path }) => path === '/blacklist/delete_blacklist')
  expect([blacklist.users.items, removals.length]).toEqual([[], 1])
})

test('who was taken off the blacklist as the connection was lost leaves it when that returns', async () => {
  const answers: Record<string, unknown> = {
    '/blacklist/get_blacklist': listOf(SimpleUser.of({ id: '李四' })),
  }
  answerRequests(answers)
  const blacklist = new BlacklistPageState().start()
  await expect.poll(() => blacklist.users.items.length).toBe(1)
  answers['/blacklist/get_blacklist'] = lost
  await blacklist.removeUser('李四')
  answers['/blacklist/get_blacklist'] = listOf()
  eventBus.fire(new PushConnectedEvent())
  await expect.poll(() => blacklist.users.items.length).toBe(0)
})

test.each([
  [0, ['请填写问题与意见描述']],
  [500, []],
  [501, ['最多填写500字描述']],
])('feedback of %i blanks', (length, complaints) => {
  const form = new FeedbackPageState().start()
  form.description = ' '.repeat(length)
  form.submit()
  expect([said, form.isBusy]).toEqual([complaints, !complaints.length])
})

test('the playback settings are drawn again when the phone names its voices late', async () => {
  const voices = lateReply<SpeechVoice[]>()
  const phone = await newPhone()
  phone.methods.set('speech voices', () => voices.reply)
  void PrefsPlayerSetting.syncTtsSetting()
  const screen = new PlayerSettingPageState().start()
  let drawn: string[] = []
  vi.spyOn(screen, 'redraw').mockImplementation(
    () => (drawn = PrefsPlayerSetting.voices.map(({ name }) => name)),
  )
  voices.give([{ name: '晓晓', locale: 'zh-CN' }])
  await expect.poll(() => drawn).toEqual(['晓晓'])
})

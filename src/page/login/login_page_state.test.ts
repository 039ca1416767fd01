import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { answerRequests, newPhone } from '../../testing/account'
import { mqttClient } from '../../manager/messages/push_client'
import { account } from '../../model/account'
import { ThirdPartLoginResult } from '../../model/job_result'
import { FakeServer } from '../../testing/fake_server'
import { BaseResponse } from '../../net/response/base_response'
import { appNavigator } from '../../navigation/navigator'
import { installMessenger } from '../../utils/message'
import { PreferenceData } from '../../utils/preferences'
import { LoginPageState } from './login_page_state'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => {
  mqttClient.stop()
  vi.useRealTimers()
})

test('somebody else’s account holds nobody up when its result can’t come or doesn’t', async () => {
  const phone = await newPhone()
  const account = { email: '', fullName: '', accessToken: 'access', identityToken: 'identity' }
  phone.methods.set('accounts choose', () => account)
  const server = new FakeServer()
  server.answers['/login/temp_login'] = () => new BaseResponse(5000, '')
  const said: string[] = []
  installMessenger({ showSnackBar() {}, showToast: text => void said.push(text) })
  const asked = () => server.requests.filter(({ path }) => path === '/login/google_login').length

  const page = new LoginPageState().start()
  page.hasAgreed = true
  const refused = page.signInWithAccount('google')
  expect(page.isBusy).toBe(true)
  await vi.advanceTimersByTimeAsync(3000)
  await refused
  expect([page.isBusy, asked(), said]).toEqual([false, 0, ['暂时连接不上服务器，请稍后重试']])

  PreferenceData.saveTempUserData('temporary', 'token')
  await page.signInWithAccount('google')
  vi.advanceTimersByTime(59_999)
  expect([page.isBusy, asked()]).toEqual([true, 1])
  vi.advanceTimersByTime(1)
  expect([page.isBusy, said.at(-1)]).toEqual([false, '登录超时，请重试'])

  // A result that comes before the reply isn't waited for any more.
  const result = ThirdPartLoginResult.of({ error: '账号已停用' })
  server.answers['/login/google_login'] = () => page.finishThirdPartLogin(result)
  await page.signInWithAccount('google')
  vi.advanceTimersByTime(60_000)
  expect([page.isBusy, said.at(-1)]).toEqual([false, '账号已停用'])
  page.end()
})

test('the window of another account that was left open locks nothing, and a late choice there still counts', async () => {
  const document = Object.assign(new EventTarget(), { hidden: false, querySelector: () => ({}) })
  vi.stubGlobal('document', document)
  onTestFinished(() => void vi.unstubAllGlobals())
  const phone = await newPhone()
  const server = new FakeServer()
  PreferenceData.saveTempUserData('temporary', 'token')
  let choose: (choice: object) => void = () => {}
  phone.methods.set('accounts choose', () => new Promise(resolve => (choose = resolve)))

  const page = new LoginPageState().start()
  page.hasAgreed = true
  const signingIn = page.signInWithAccount('google')
  await vi.advanceTimersByTimeAsync(100)
  document.dispatchEvent(new Event('visibilitychange'))
  expect(page.isBusy).toBe(false)
  choose({ email: '', fullName: '', accessToken: 'access', identityToken: 'identity' })
  await signingIn
  expect(page.isBusy).toBe(true)
  expect(server.requests.at(-1)?.path).toBe('/login/google_login')
  page.end()
})

test('whoever signs in while the first one’s home screen can’t be fetched needs a code of his own', async () => {
  vi.useRealTimers()
  await newPhone()
  const asked = answerRequests({
    '/login/email_login': ({ email }: { email: string }) => ({
      registered: true,
      token: `token of ${email}`,
      user: { id: email, name: email },
    }),
  })
  vi.spyOn(appNavigator, 'pushAlone').mockResolvedValue(undefined)
  onTestFinished(() => void vi.restoreAllMocks())
  const page = new LoginPageState().start()
  const enter = async (address: string) => {
    Object.assign(page, { hasAgreed: true, account: address, verifyCode: '123456' })
    await page.signInWithCode()
    return account.loginUserId
  }
  for (const address of ['zhang@example.com', 'zhang@example.com', 'li@example.com'])
    expect(await enter(address)).toBe(address)
  expect(asked).toHaveLength(2)
  page.end()
})

test('a page that is opened anew while a code is awaited still knows for whom, but not for long', async () => {
  await newPhone()
  answerRequests({ '/login/send_login_email': {} })
  const first = Object.assign(new LoginPageState().start(), { hasAgreed: true, account: 'li@example.com' })
  await first.requestCode()
  first.end()
  const known = () => {
    const { account, hasAgreed } = new LoginPageState().start()
    return [account, hasAgreed]
  }
  expect(known()).toEqual(['li@example.com', true])
  vi.advanceTimersByTime(601_000)
  expect(known()).toEqual(['', false])
})

test.each([
  ['\u202d138 0013 8000\u202c', { phoneNumber: '13800138000' }],
  ['+86 138-0013-8000', { phoneNumber: '13800138000' }],
  ['(+86)138 0013 8000', { phoneNumber: '13800138000' }],
  [' 1-2.3@example.com', { email: '1-2.3@example.com' }],
])('%s signs in as what is meant by it', async (copied, meant) => {
  await newPhone()
  const asked = answerRequests({
    '/login/send_login_verify_code': {},
    '/login/login': new BaseResponse(6003, ''),
    '/login/send_login_email': {},
    '/login/email_login': new BaseResponse(6003, ''),
  })
  const page = Object.assign(new LoginPageState().start(), {
    hasAgreed: true,
    account: copied,
    verifyCode: ' 123456',
  })
  await page.requestCode()
  await page.signInWithCode()
  page.end()
  expect(asked.map(({ body }) => body)).toMatchObject([meant, { ...meant, verifyCode: '123456' }])
})

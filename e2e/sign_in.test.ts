import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { button, homeBar, pressBack, says, signIn, useApp } from './app'

const app = useApp()

const firstProfile = (page: Page) => page.getByRole('heading', { name: '完善资料' })
const requests = async (path: string) => (await app.controls.log('request', path)).length

test('a sign-in that can’t go on says why, and what isn’t complete never reaches the server', async () => {
  const { page } = await app.openPhone()
  const account = page.getByLabel('邮箱/手机号')
  await button(page, '获取验证码').tap()
  await says(page, '请阅读并同意用户协议和隐私政策')
  await button(page, '谷歌登录').tap()
  await page.getByRole('checkbox').tap()
  // Ten characters, and no phone number all the same.
  const invalid = ['ab@test.cn', 'nine_long']
  for (const text of invalid) {
    await account.fill(text)
    await button(page, '登录').tap()
  }
  await says(page, '请填写有效的手机号或邮箱')

  for (const [refused, codePath, path] of [
    ['13800000000', '/login/send_login_verify_code', '/login/login'],
    ['refused@example.com', '/login/send_login_email', '/login/email_login'],
  ] as const) {
    await account.fill(refused)
    await app.controls.reply({ path: codePath, code: 6001, msg: `${refused}发送太频繁` })
    await button(page, '获取验证码').tap()
    await says(page, `${refused}发送太频繁`)
    await app.controls.reply({ path, code: 6002, msg: `${refused}已停用` })
    await signIn(page, refused)
    await says(page, `${refused}已停用`)
  }
  await button(page, '获取验证码').tap()
  await page.getByText(/^5\d s$/).waitFor()
  await signIn(page, 'refused@example.com', '000000')
  await says(page, '验证码错误')

  await page.getByText('没收到验证码？查看解决方法→').tap()
  await page.getByText('如果您无法收到手机验证码').waitFor()
  // What is filled into a screen that is still covered is lost.
  await pressBack(page, '/support')
  await page.getByLabel('验证码', { exact: true }).fill('123456')
  await page.keyboard.press('Enter')
  await firstProfile(page).waitFor()
  const sent = JSON.stringify(await app.controls.log('request'))
  for (const text of invalid) expect(sent).not.toContain(text)
})

test('a new user chooses a picture and a name before anything else', async () => {
  const { page } = await app.openPhone()
  await signIn(page, '13800000001')
  await firstProfile(page).waitFor()
  // Asked once more with the new token; after a sign-in by e-mail it isn't.
  expect(await requests('/user/auto_login')).toBe(1)
  await page.goBack().catch(() => {})
  await button(page, '继续').tap()
  await says(page, '请上传头像')

  const choose = async () => {
    const [chooser] = await Promise.all([page.waitForEvent('filechooser'), button(page, '上传头像').tap()])
    expect(chooser.isMultiple()).toBe(false)
    await chooser.setFiles('sandbox/assets/lake.jpg')
    await button(page, '确定').tap()
    await page.locator('[data-route="/cropPhoto"]').waitFor({ state: 'detached' })
  }
  await app.controls.reply({ path: '/user/update_user_avatar', code: 6100, msg: '' })
  await choose()
  await says(page, '更新头像失败')
  await choose()
  await button(page, '上传头像').locator('img').waitFor()
  await button(page, '继续').tap()
  await says(page, '请填写昵称')
  await page.getByLabel('昵称').fill('😀一二三四五六七八九十')
  await button(page, '继续').tap()
  await firstProfile(page).waitFor({ state: 'detached' })
  await homeBar(page).waitFor()

  const person = (await app.controls.people()).find(({ account }) => account === '13800000001')
  expect(person?.name).toBe('😀一二三四五六七八九')
  const [upload] = await app.controls.log('put')
  expect(upload?.path).toMatch(/\/image/)
})

test('with somebody else’s account one is signed in once the server says who it is', async () => {
  const { page, context } = await app.openPhone()
  const choose = async (provider: string, name: string) => {
    const [chooser] = await Promise.all([context.waitForEvent('page'), button(page, provider).tap()])
    // The window closes at once; this call must have its answer before.
    await chooser.getByText(name).evaluate((choice: HTMLElement) => void setTimeout(() => choice.click()))
  }
  await page.getByRole('checkbox').tap()
  await context.setOffline(true)
  await button(page, '谷歌登录').tap()
  await says(page, '似乎与网络断开了')
  await context.setOffline(false)
  await app.controls.reply({ path: '/login/google_login', code: 6005, msg: '谷歌登录暂停服务' })
  await choose('谷歌登录', '小明')
  await says(page, '谷歌登录暂停服务')
  await choose('谷歌登录', '总是失败')
  await says(page, '登录失败，请换一种方式登录')
  const [chooser] = await Promise.all([context.waitForEvent('page'), button(page, '苹果登录').tap()])
  await chooser.close()
  await says(page, '已取消登录')
  expect(await requests('/login/apple_login')).toBe(0)
  await choose('苹果登录', '小明')
  await firstProfile(page).waitFor()
})

test('the sign-in page fits a low window, stays put under the keyboard, and can be used sideways', async () => {
  const { page } = await app.openPhone({ height: 640 })
  const places = () =>
    Promise.all(
      [button(page, '登录'), page.getByRole('checkbox')].map(async one => (await one.boundingBox())!),
    )
  const [arrow, agreement] = await places()
  expect(arrow!.y + arrow!.height).toBeLessThan(agreement!.y)
  expect(agreement!.y + agreement!.height).toBeLessThan(640)

  await page.getByLabel('邮箱/手机号').tap()
  await page.setViewportSize({ width: 360, height: 400 })
  await page.evaluate(
    () => new Promise(resolve => requestAnimationFrame(() => requestAnimationFrame(resolve))),
  )
  expect((await places())[0]!.y).toBeCloseTo(arrow!.y, -1)

  await page.setViewportSize({ width: 780, height: 360 })
  await signIn(page, 'sideways@example.com')
  await firstProfile(page).waitFor()
})

test('the sandbox’s account chooser reaches an app of another origin', async () => {
  const page = await app.browser.newPage()
  // The app itself would still be starting: what it is told while the new window holds it up ends in an error.
  await page.goto(`${app.url}/user_agreement.html`)
  const address = `${app.url.replace('127.0.0.1', 'localhost')}/login/choose_account?origin=${app.url}`
  const heard = page.evaluate(url => {
    open(url)
    return new Promise(resolve => addEventListener('message', ({ data }) => resolve(data)))
  }, address)
  const chooser = await page.waitForEvent('popup')
  await chooser.getByText('小红').evaluate((choice: HTMLElement) => void setTimeout(() => choice.click()))
  expect(await heard).toMatchObject({ email: 'xiaohong@example.com' })
})

test('a first visit that a new build overtakes goes on in that build', async () => {
  const context = await app.browser.newContext({ hasTouch: true, serviceWorkers: 'block' })
  // The page of an older build: its script has another address, and the code of the first profile is gone.
  let isOutdated = true
  await context.route('**/others-*.js', route =>
    isOutdated ? route.fulfill({ status: 404 }) : route.continue(),
  )
  const page = await context.newPage()
  await page.goto(app.url)
  await page.locator('script[type=module]').evaluate(script => script.setAttribute('src', '/assets/older.js'))
  page.on('request', request => (isOutdated &&= !request.isNavigationRequest()))
  await signIn(page, 'overtaken@example.com')
  await firstProfile(page).waitFor()
  expect(isOutdated).toBe(false)
})

test('who is writing on the sign-in page can finish, though code that comes later can’t be fetched', async () => {
  const context = await app.browser.newContext({ hasTouch: true, serviceWorkers: 'block' })
  const page = await context.newPage()
  await page.goto(app.url)
  const account = page.getByLabel('邮箱/手机号')
  await account.fill('writing@exam')
  /** As the build's own loader tells of it. The app then looks whether there is a newer build. */
  const failToLoad = async () => {
    const looked = page.waitForResponse(response => new URL(response.url()).pathname === '/')
    await page.evaluate(() =>
      dispatchEvent(Object.assign(new Event('vite:preloadError'), { payload: new Error('later.js') })),
    )
    await looked
  }
  await failToLoad()
  // The second time brings a reload, but not under his hands.
  await failToLoad()
  await account.pressSequentially('ple.com', { delay: 50 })
  expect(await account.inputValue()).toBe('writing@example.com')
  await account.blur()
  await failToLoad()
  await expect.poll(() => account.inputValue()).toBe('')
})

test('a new user whose first profile can’t be fetched gets it once the connection returns', async () => {
  const context = await app.browser.newContext({ hasTouch: true, serviceWorkers: 'block' })
  let isUnsure = true
  await context.route('**/others-*.js', route => (isUnsure ? route.abort() : route.continue()))
  const page = await context.newPage()
  await page.goto(app.url)
  await signIn(page, 'lost@example.com')
  await page.getByText('网络似乎断开啦').waitFor()
  isUnsure = false
  await context.setOffline(true)
  await context.setOffline(false)
  await expect.poll(() => firstProfile(page).isVisible()).toBe(true)
})

import type { Page } from 'playwright-core'

export const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true })

/** Signs in on the sign-in page with the code that the sandbox always sends. */
export async function signIn(page: Page, account: string, verifyCode = '123456') {
  const agreement = page.getByRole('checkbox')
  if (!(await agreement.isChecked())) await agreement.tap()
  await page.getByLabel('邮箱/手机号').fill(account)
  await page.getByLabel('验证码', { exact: true }).fill(verifyCode)
  await button(page, '登录').tap()
}

/** The home screen's bar. */
export const homeBar = (page: Page) => page.getByRole('navigation')

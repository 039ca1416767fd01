// A walk through the app's main screens, for the picture in the README.
import type { Page } from 'playwright-core'
import { openEditor, tool } from './editing'
import { App, type UserPhone } from './running_app'
import { button, hold, openConversation, screen } from './steps'

/** Until a screen has slid in and its pictures have come. In milliseconds. */
const settlingTime = 2000
const columns = 4

/** Each begins where the one before has ended. */
const stops: ((page: Page, phone: UserPhone) => Promise<unknown>)[] = [
  page => button(page, '深夜食堂老板').waitFor(),
  async page => {
    await openConversation(page, '李小雨')
    await hold(button(page, '按住说话'), 3000)
    await screen(page, '/chat').getByRole('button', { name: /^语音/ }).nth(2).waitFor()
  },
  async page => {
    await goHome(page)
    await openConversation(page, '张三')
    await page.getByRole('button', { name: /^播放对话/ }).tap()
  },
  async page => {
    await goHome(page)
    await button(page, '动态').tap()
  },
  async (page, phone) => {
    await openEditor(phone)
    await tool(page, '贴纸').tap()
    // A sticker can be chosen once its picture has come.
    await button(page, '贴纸 1').locator('img').tap()
  },
  async page => {
    await page.reload()
    await button(page, '深夜食堂老板').tap()
    await button(page, '输入文字').tap()
    await page.getByRole('textbox').fill('老板，来一碗面')
    await button(page, '发送').tap()
    await page.locator('[data-own=false]').getByRole('button').waitFor()
  },
  async page => {
    await goHome(page)
    await button(page, 'AI声音').tap()
  },
  page => button(page, '好友').tap(),
]

async function goHome(page: Page) {
  while ((await page.locator('[data-route]').count()) > 1) {
    await page.goBack()
    await page.waitForTimeout(settlingTime)
  }
}

/** Writes one picture of all stops. */
export async function takeTour(path: string) {
  const app = new App()
  await app.start()
  try {
    const phone = await app.newUser({ name: '小满' })
    const pictures: string[] = []
    for (const goThere of stops) {
      await goThere(phone.page, phone)
      await phone.page.waitForTimeout(settlingTime)
      pictures.push(`<img src="data:image/png;base64,${(await phone.page.screenshot()).toString('base64')}">`)
    }
    const sheet = await app.browser.newPage({ viewport: { width: 1600, height: 1700 } })
    await sheet.setContent(`
      <style>
        main { display: inline-grid; grid: auto / repeat(${columns}, auto); gap: 20px; padding: 20px; background: #dfe3da }
        img { border-radius: 20px }
      </style>
      <main>${pictures.join('')}</main>`)
    await sheet.getByRole('main').screenshot({ path })
  } finally {
    await app.close()
  }
}

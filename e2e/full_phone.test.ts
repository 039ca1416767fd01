import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { button, conversationRow, homeBar, leave, says, useApp } from './app'

const app = useApp()
const size = 4_000_000

/** Fills the phone to its last byte, with a file that could be fetched again. */
async function fill(page: Page) {
  const storage = await page.context().newCDPSession(page)
  const setQuota = (quotaSize?: number) =>
    storage.send('Storage.overrideQuotaForOrigin', { origin: app.url, quotaSize })
  await setQuota()
  await page.evaluate(async length => {
    let folder = await navigator.storage.getDirectory()
    for (const name of ['files', 'm_cache', 'font'])
      folder = await folder.getDirectoryHandle(name, { create: true })
    const file = await (await folder.getFileHandle('a.ttf', { create: true })).createWritable()
    await file.write(new Uint8Array(length))
    await file.close()
  }, size)
  const { usage } = await page.evaluate(() => navigator.storage.estimate())
  await setQuota(usage! - size / 4)
}

test('a full phone says that it can’t store messages, which come after a cleaning or the next start', async () => {
  const { page, id } = await app.newUser()
  const friend = await app.controls.person('张三')
  const write = async (word: string) => {
    for (let index = 0; index < 40; index++) await app.controls.write(friend.id, id, word + '长'.repeat(3000))
  }
  const arrives = async (word: string) => {
    const row = await conversationRow(page, '张三')
    await expect.poll(() => row.textContent()).toContain(word)
  }

  await fill(page)
  await write('一')
  await says(page, '手机存储空间不足')
  await button(page, '我').tap()
  await page.getByRole('button', { name: /^设置/ }).last().tap()
  await page
    .getByRole('button', { name: /^清理缓存/ })
    .last()
    .tap()
  await page.getByRole('checkbox', { name: '全选' }).tap()
  await page.getByText(/可释放[1-9]/).waitFor()
  await button(page, '清理').last().tap()
  await button(page, '确定').tap()
  await page.getByRole('alertdialog').waitFor({ state: 'detached' })
  await leave(page, '/cleanCache', '/setting')
  await homeBar(page).getByRole('button', { name: '消息' }).tap()
  await arrives('一')

  await fill(page)
  await write('二')
  await says(page, '手机存储空间不足')
  await page.reload()
  await arrives('二')
  // It has also reported what it couldn't store.
  app.errors.splice(0)
})

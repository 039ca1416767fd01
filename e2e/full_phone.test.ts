import { expect, test } from 'vitest'
import { conversationRow, homeBar, says, useApp } from './app'

const app = useApp()

test('on a full phone the app says that it can’t store messages, and starts by giving up cached files', async () => {
  const { page, context, id } = await app.newUser()
  const friend = await app.controls.person('张三')
  await app.controls.write(friend.id, id, '之前')
  await app.controls.delivered(id)
  const cached = () =>
    page.evaluate(async () => {
      const files = []
      let folder = await navigator.storage.getDirectory()
      for (const name of ['files', 'm_cache', 'font']) folder = await folder.getDirectoryHandle(name)
      for await (const name of folder.keys()) files.push(name)
      return files
    })
  await page.evaluate(async () => {
    let folder = await navigator.storage.getDirectory()
    for (const name of ['files', 'm_cache', 'font'])
      folder = await folder.getDirectoryHandle(name, { create: true })
    const file = await (await folder.getFileHandle('a.ttf', { create: true })).createWritable()
    await file.write(new Uint8Array(4_000_000))
    await file.close()
  })
  const { usage } = await page.evaluate(() => navigator.storage.estimate())
  const storage = await context.newCDPSession(page)
  // Nothing can be written until that file has gone.
  await storage.send('Storage.overrideQuotaForOrigin', { origin: app.url, quotaSize: usage! - 1_000_000 })

  const long = '长'.repeat(3000)
  for (let number = 1; number <= 40; number++) await app.controls.write(friend.id, id, `${number}${long}`)
  await says(page, '手机存储空间不足')
  expect(await cached()).toEqual(['a.ttf'])

  await page.reload()
  await homeBar(page).waitFor()
  expect(await cached()).toEqual([])
  const row = await conversationRow(page, '张三')
  await expect.poll(() => row.textContent()).toContain('40长')
  // It has also reported what it couldn't store.
  app.errors.splice(0)
})

import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import { cachePath, fetchFile } from '../../manager/files/source_url'
import { Network } from '../../net/network'
import { startTestApp } from '../../testing/app'
import { signInByCode } from '../../testing/sign_in'
import { DirectoryInfo } from '../../utils/directory_info'
import { EditConfig } from './edit_config'

let app: Awaited<ReturnType<typeof startTestApp>>
beforeAll(async () => {
  app = await startTestApp()
  await signInByCode('editor@example.com')
})
afterAll(() => app.close())

const keep = (key: string, content: string) => app.phone.files.write(cachePath(key), new Blob([content]))

test('everything that the lists name can be fetched, and goes when the cache is cleaned', async () => {
  const fonts = await EditConfig.readFontConfigFile()
  const { bgm, sound } = await EditConfig.readMusicConfigFile()
  const stickers = await EditConfig.readStickerConfigFile()
  expect([fonts, bgm, sound, stickers].map(list => list.length)).toEqual([2, 4, 4, 24])
  for (const key of [...stickers, ...[...bgm, ...sound].flatMap(({ url, cover }) => [url, cover])])
    expect((await fetchFile(key)).code).toBe(0)
  for (const { url } of fonts)
    expect(new TextDecoder().decode((await EditConfig.readFontData(url)).slice(0, 4))).toBe('wOF2')
  await DirectoryInfo.cleanRunningCache()
  expect(await app.phone.files.list(DirectoryInfo.mCachePath)).toEqual([])
})

test('a new phone fetches a list once, also when it is read before it has come', async () => {
  const download = vi.spyOn(Network, 'download')
  EditConfig.downloadConfigs()
  expect(await EditConfig.readFontConfigFile()).toHaveLength(2)
  const path = cachePath('config/font_config')
  expect(download.mock.calls.filter(([, target]) => target === path)).toHaveLength(1)
})

test('a kept list is read without its spoilt entries, until the editor renews it', async () => {
  const entry = { name: '旧', url: 'music/old', duration: '00:01', size: '1KB' }
  await keep('config/music_config', JSON.stringify({ bgm: [{ name: 5 }, entry] }))
  expect(await EditConfig.readMusicConfigFile()).toEqual({ bgm: [{ ...entry, cover: '' }], sound: [] })
  EditConfig.downloadConfigs()
  await expect.poll(async () => (await EditConfig.readMusicConfigFile()).sound).toHaveLength(4)
})

test('a list that is no JSON counts as empty once, and is fetched at the next try', async () => {
  await keep('config/sticker_config', '<html>')
  expect(await EditConfig.readStickerConfigFile()).toEqual([])
  expect(await EditConfig.readStickerConfigFile()).toHaveLength(24)
})

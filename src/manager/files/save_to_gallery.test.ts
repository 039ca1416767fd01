import { beforeEach, expect, test, vi } from 'vitest'
import type { MemoryPhone } from '../../host/memory/memory_phone'
import { HttpErrorResponse, Network } from '../../net/network'
import { newPhone } from '../../testing/account'
import { hearMessages } from '../../testing/messages'
import { DownloadTaskManager } from './download_task_manager'
import { savePicture, saveVideo } from './save_to_gallery'

let phone: MemoryPhone
let said: string[]
let saved: string[]

beforeEach(async () => {
  vi.restoreAllMocks()
  phone = await newPhone()
  said = hearMessages()
  saved = []
  for (const method of ['saveImageToGallery', 'saveVideoToGallery'])
    phone.methods.set(`quorbel/common ${method}`, args => {
      saved.push((args as { path: string }).path)
      return 'a.jpg'
    })
})

test('what is on the phone is saved at once, be it the user’s own file or a cached one', async () => {
  for (const path of ['/support/camera/a.jpg', '/support/m_cache/d/clip'])
    await phone.files.write(path, new Blob(['x']))
  await savePicture('/support/camera/a.jpg')
  await saveVideo('d/clip')
  expect(saved).toEqual(['/support/camera/a.jpg', '/support/m_cache/d/clip'])
  expect(said).toEqual(['已保存图片到a.jpg', '视频已保存到相册'])
})

test.each([
  ['once', 1, HttpErrorResponse.success, ['图片已保存到相册']],
  ['twice', 2, HttpErrorResponse.success, []],
  ['twice, which then can’t be had', 2, HttpErrorResponse.downloadError, []],
])('a picture that must be fetched first, tapped %s', async (_, taps, reply, toasts) => {
  let arrive = () => {}
  const download = vi
    .spyOn(Network, 'download')
    .mockReturnValue(new Promise(resolve => (arrive = () => resolve(reply))))
  const saving = savePicture('https://web/a')
  await expect.poll(() => download).toHaveBeenCalled()
  if (taps === 2) await savePicture('https://web/a')
  expect(DownloadTaskManager.tasks.has('https://web/a')).toBe(taps === 1)
  arrive()
  await saving
  expect([said, saved.length]).toEqual([toasts, toasts.length])
})

test('a file that the phone refuses isn’t called saved', async () => {
  await phone.files.write('/support/a.jpg', new Blob(['x']))
  phone.methods.delete('quorbel/common saveImageToGallery')
  await expect(savePicture('/support/a.jpg')).rejects.toThrow()
  expect(said).toEqual(['保存失败，请重试'])
})

import { render } from 'preact'
import decodeQR from 'qr/decode.js'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { installPhone } from '../../channel/phone'
import { shareFile } from '../../channel/share'
import * as sharing from '../../host/browser/media/share'
import { MemoryPhone } from '../../host/memory/memory_phone'
import { hearMessages } from '../../testing/messages'
import { CachedImage } from '../pictures/cached_image'
import { QrCode } from '../qr_code'
import '../styles.css'
import { capture } from './capture'
import { ShareCard } from './share_card'

let phone: MemoryPhone
let said: string[]

beforeEach(() => {
  phone = new MemoryPhone()
  installPhone(phone)
  said = hearMessages()
  const host = sharing.open({ files: phone.files, emit() {} })
  phone.methods.set('share shareFile', args => host.shareFile(args as never))
  vi.stubGlobal('devicePixelRatio', 3)
})
afterEach(() => {
  render(null, document.body)
  vi.unstubAllGlobals()
  vi.restoreAllMocks()
})

async function pixelsOf(picture: Blob) {
  const bitmap = await createImageBitmap(picture)
  const context = new OffscreenCanvas(bitmap.width, bitmap.height).getContext('2d')!
  context.drawImage(bitmap, 0, 0)
  return context.getImageData(0, 0, bitmap.width, bitmap.height)
}
const colorAt = ({ data, width }: ImageData, x: number, y: number) => {
  const start = 4 * (Math.round(y) * width + Math.round(x))
  return Array.from(data.slice(start, start + 4))
}
const addressOf = (index: number) =>
  `http://localhost:8080/scan?code=${(7919 * (index + 1)).toString(36).repeat(8).slice(0, 22)}`

test('a code is read as it is drawn, under a picture as large as a group’s', async () => {
  for (let index = 0; index < 20; index++) {
    render(
      <div style="width: fit-content; padding: 20px; background: #fff">
        <QrCode text={addressOf(index)} size={200}>
          <i style="width: 50px; height: 50px; border-radius: 50%; background: #357" />
        </QrCode>
      </div>,
      document.body,
    )
    const pixels = await pixelsOf(await capture(document.body.querySelector('div')!))
    expect(colorAt(pixels, pixels.width / 2, pixels.height / 2)).toEqual([0x33, 0x55, 0x77, 255])
    expect(decodeQR(pixels)).toBe(addressOf(index))
  }
})

test('a card is saved once, in the screen’s pixels, with a picture that was still on its way', async () => {
  const red = new OffscreenCanvas(4, 4).getContext('2d')!
  red.fillStyle = '#f00'
  red.fillRect(0, 0, 4, 4)
  let arrive!: (address: string) => void
  const address = new Promise<string>(resolve => (arrive = resolve))
  phone.methods.set('quorbel/oss signUrl', () => address)
  const saved = vi.fn<() => string>(() => 'share.png')
  phone.methods.set('quorbel/common saveImageToGallery', saved)
  render(
    <ShareCard title="卡片" width={300} onBack={() => {}}>
      <CachedImage url="d/late" height={100} />
      <p>{'名字\u0001\ud83d<&'}</p>
      <QrCode text={addressOf(0)} size={80} />
    </ShareCard>,
    document.body,
  )
  const [save, share] = document.querySelectorAll<HTMLElement>('footer button')
  for (const button of [save, save, share]) button!.click()
  await expect.poll(() => document.querySelector('[role=progressbar]')).not.toBeNull()
  arrive(URL.createObjectURL(await red.canvas.convertToBlob()))
  await expect.poll(() => document.querySelector('[role=progressbar]')).toBeNull()

  expect([said, saved.mock.calls.length]).toEqual([['已保存图片到share.png'], 1])
  const pixels = await pixelsOf(await phone.files.read('/support/m_cache/share.png'))
  expect(pixels.width).toBe(Math.round(300 * (360 / 375) * 3))
  expect(colorAt(pixels, pixels.width / 2, 200)).toEqual([255, 0, 0, 255])
  expect(colorAt(pixels, 0, 0)).toEqual([0, 0, 0, 0])
  expect(decodeQR(pixels)).toBe(addressOf(0))
})

test.each([
  ['is used', undefined, ''],
  ['is closed', 'AbortError', ''],
  ['comes too late after the tap', 'NotAllowedError', '手机的“下载”文件夹'],
])('a file is shared under a harmless name, or saved: the sheet %s', async (_, failure, place) => {
  await phone.files.write('/support/voice', new Blob(['RIFF....WAVE']))
  const download = vi.spyOn(HTMLAnchorElement.prototype, 'click').mockImplementation(() => {})
  const offered: File[] = []
  const share = async ({ files }: { files: File[] }) => {
    offered.push(...files)
    if (failure) throw new DOMException('', failure)
  }
  vi.stubGlobal('navigator', { canShare: () => true, share })
  expect(await shareFile('/support/voice', '../你好/a\nb')).toBe(place)
  expect(offered).toMatchObject([{ name: '你好 a b.wav', type: 'audio/wav' }])
  expect(download).toHaveBeenCalledTimes(place ? 1 : 0)
})

import { render } from 'preact'
import { beforeEach, expect, test } from 'vitest'
import { installPhone } from '../../channel/phone'
import { eventBus } from '../../eventbus/event_bus'
import { CleanCacheEvent, PushConnectedEvent } from '../../eventbus/events'
import { MemoryPhone } from '../../host/memory/memory_phone'
import { CachedImage, type CachedImageProps } from './cached_image'

async function picture(width: number) {
  const canvas = new OffscreenCanvas(width, 10)
  canvas.getContext('2d')!.fillRect(0, 0, width, 10)
  return canvas.convertToBlob()
}

let phone: MemoryPhone
/** Each object's address, and how often one was asked for. */
const stored = new Map<string, string>()
let signed: string[]

beforeEach(() => {
  phone = new MemoryPhone()
  installPhone(phone)
  signed = []
  phone.methods.set('quorbel/oss signUrl', args => {
    const { objectName } = args as { objectName: string }
    signed.push(objectName)
    return stored.get(objectName) ?? 'http://127.0.0.1:1/'
  })
  render(null, document.body)
})

const show = (url: string, props: Partial<CachedImageProps> = {}) =>
  render(<CachedImage url={url} width={50} height={50} {...props} />, document.body)
/** The width of the picture that can be seen, which tells one from the other. */
const seen = () => {
  const image = document.querySelector('img')
  return image?.complete ? image.naturalWidth : 0
}

test('a picture is fetched once, and is there from the first frame when it is shown again', async () => {
  stored.set('a/once', URL.createObjectURL(await picture(11)))
  show('a/once')
  await expect.poll(seen).toBe(11)
  render(null, document.body)
  show('a/once')
  expect(document.querySelector('img')?.src).toMatch(/^blob:/)
  await expect.poll(seen).toBe(11)
  expect(signed).toEqual(['a/once'])
})

test('a file that is no picture says so, where its place has something to say', async () => {
  await phone.files.write('/support/m_cache/a/page', new Blob(['<!doctype html>']))
  show('a/page', { failure: '图片加载失败' })
  await expect.poll(() => document.body.innerText).toBe('图片加载失败')
  show('a/unknown', { failure: '图片加载失败' })
  await expect.poll(() => signed).toEqual(['a/unknown'])
  expect(document.body.innerText).toBe('')
})

test('a picture that is larger than a screen can use is shown as a smaller copy', async () => {
  const canvas = new OffscreenCanvas(9000, 4500)
  canvas.getContext('2d')!.fillRect(0, 0, 9000, 4500)
  await phone.files.write('/support/nc/large', await canvas.convertToBlob())
  show('/support/nc/large')
  await expect.poll(seen).toBe(4096)
})

test('colours, nothing and what is no picture leave the place empty', async () => {
  await phone.files.write('/support/m_cache/a/text', new Blob(['no picture']))
  for (const value of ['', '0xFF3366CC', 'a/text', 'a/unknown']) {
    show(value)
    await new Promise(resolve => setTimeout(resolve, 50))
    await expect.poll(() => document.querySelector('img')).toBeNull()
  }
  await expect.poll(() => signed).toEqual(['a/unknown'])
})

test('what got lost on its way, or was refused for once, comes by itself, though the connection has lasted', async () => {
  eventBus.fire(new PushConnectedEvent())
  let canFetch = false
  const url = URL.createObjectURL(await picture(14))
  phone.methods.set('quorbel/oss signUrl', args => {
    const { objectName } = args as { objectName: string }
    signed.push(objectName)
    if (canFetch) return url
    if (objectName === 'a/refused') throw new Error('No leave to read')
    return 'http://127.0.0.1:1/'
  })
  const both = ['a/lost', 'a/refused']
  render(
    both.map(value => <CachedImage key={value} url={value} width={50} height={50} />),
    document.body,
  )
  await expect.poll(() => signed).toEqual(both)
  canFetch = true
  await expect.poll(() => document.querySelectorAll('img').length, { timeout: 8000 }).toBe(2)
  expect(signed.toSorted()).toEqual(['a/lost', 'a/lost', 'a/refused', 'a/refused'])
})

test('a missing picture comes with the connection, and again after the cache was cleaned', async () => {
  phone.setOnline(false)
  stored.set('a/late', URL.createObjectURL(await picture(12)))
  show('a/late')
  await new Promise(resolve => setTimeout(resolve, 50))
  expect(seen()).toBe(0)
  phone.setOnline(true)
  await expect.poll(seen).toBe(12)
  stored.set('a/late', URL.createObjectURL(await picture(13)))
  phone.files.contents.clear()
  eventBus.fire(new CleanCacheEvent())
  await expect.poll(seen).toBe(13)
})

test('a picture whose request hangs comes once that fails, if the connection has returned meanwhile', async () => {
  let giveUp = () => {}
  phone.methods.set('quorbel/oss signUrl', () => new Promise((_, fail) => (giveUp = () => fail(new Error()))))
  show('a/hanging')
  await new Promise(resolve => setTimeout(resolve, 50))
  eventBus.fire(new PushConnectedEvent())
  await new Promise(resolve => setTimeout(resolve, 50))
  const url = URL.createObjectURL(await picture(17))
  phone.methods.set('quorbel/oss signUrl', () => url)
  giveUp()
  await expect.poll(seen).toBe(17)
})

test('the last picture stays until the next is there, and a late one never replaces it', async () => {
  await phone.files.write('/support/nc/one', await picture(14))
  await phone.files.write('/support/nc/two', await picture(15))
  show('/support/nc/one')
  await expect.poll(seen).toBe(14)
  let answer = (_url: string) => {}
  const slow = new Promise<string>(resolve => (answer = resolve))
  phone.methods.set('quorbel/oss signUrl', () => slow)
  show('a/slow')
  await new Promise(resolve => setTimeout(resolve, 50))
  expect(seen()).toBe(14)
  const image = document.querySelector('img')
  show('/support/nc/two')
  await expect.poll(seen).toBe(15)
  // The same element: it shows its last picture until it has the next.
  expect(document.querySelector('img')).toBe(image)
  answer(URL.createObjectURL(await picture(16)))
  await expect.poll(() => phone.files.exists('/support/m_cache/a/slow')).toBe(true)
  await new Promise(resolve => setTimeout(resolve, 50))
  expect(seen()).toBe(15)
  // Somebody else's picture must not stand for one that is gone.
  phone.methods.set('quorbel/oss signUrl', () => 'http://127.0.0.1:1/')
  show('a/gone')
  await expect.poll(seen).toBe(0)
})

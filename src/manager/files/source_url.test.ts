import { beforeEach, expect, test, vi } from 'vitest'
import { OSSPlugin } from '../../channel/oss_plugin'
import { installPhone } from '../../channel/phone'
import { eventBus } from '../../eventbus/event_bus'
import { DownloadProgressUpdateEvent, PushConnectedEvent } from '../../eventbus/events'
import { MemoryPhone } from '../../host/memory/memory_phone'
import { account } from '../../model/account'
import { HttpErrorResponse, Network } from '../../net/network'
import { BaseResponse } from '../../net/response/base_response'
import { useOwnClock } from '../../testing/clock'
import { delivered } from '../../testing/delivery'
import { FakeServer } from '../../testing/fake_server'
import { DirectoryInfo } from '../../utils/directory_info'
import { ahead, Urgency } from '../../utils/lanes'
import { PreferenceData } from '../../utils/preferences'
import { DownloadTaskManager } from './download_task_manager'
import { fetchFile, fetchInTurn, sourceUrl } from './source_url'

let phone: MemoryPhone
let server: FakeServer
const grants = () => server.requests.filter(({ path }) => path === '/user/get_resource_permission').length

beforeEach(() => {
  vi.useRealTimers()
  vi.restoreAllMocks()
  phone = new MemoryPhone()
  installPhone(phone)
  account.changed()
  PreferenceData.saveToken('token')
  server = new FakeServer()
  server.answers['/user/get_resource_permission'] = () => ({ token: { grant: grants() } })
  phone.methods.set('quorbel/oss signUrl', args => {
    const { objectName, tokenJson } = args as { objectName: string; tokenJson: { grant?: number } }
    return `https://storage/${objectName}?grant=${tokenJson.grant}`
  })
})

test('each kind of value becomes an address that can be shown', async () => {
  await phone.files.write(`${DirectoryInfo.mCachePath}/d/cached`, new Blob(['x']))
  expect(await sourceUrl('')).toBe('')
  expect(await sourceUrl('/support/camera/gone.jpg')).toBe('')
  expect(await sourceUrl('http://web/a.jpg')).toBe('http://web/a.jpg')
  expect(await sourceUrl('d/cached')).toBe('/support/m_cache/d/cached')
  expect(await sourceUrl('http://web/d/cached?sig=1')).toBe('/support/m_cache/d/cached')
  expect(await sourceUrl('d/https.jpg')).toBe('https://storage/d/https.jpg?grant=1')
})

test('leave to read is asked for once in half an hour, and by each user for himself', async () => {
  vi.useFakeTimers({ toFake: ['Date'] })
  const sign = async () => Number((await OSSPlugin.signUrl(300, 'a')).split('=')[1])
  expect(await Promise.all([sign(), sign()])).toEqual([1, 1])
  vi.setSystemTime(Date.now() + 1_800_000)
  expect(await sign()).toBe(1)
  vi.setSystemTime(Date.now() + 1000)
  expect(await sign()).toBe(2)
  account.changed()
  expect(await sign()).toBe(3)
})

test('a missing file is fetched once for all who ask, and a path upwards leads nowhere', async () => {
  const download = vi.spyOn(Network, 'download')
  const results = await Promise.all([fetchFile('d/voice'), fetchFile('d/voice')])
  expect(results).toMatchObject(Array(2).fill({ code: 0, msg: '', path: '/support/m_cache/d/voice' }))
  expect(await fetchFile('d/voice')).toEqual(results[0])
  expect(download).toHaveBeenCalledTimes(1)
  expect(await fetchFile('../../zelmar.db')).toMatchObject({ code: 1005, path: '' })
  phone.setOnline(false)
  expect(await fetchFile('d/other')).toMatchObject({ code: 1000, path: '' })
})

test.each([
  ['the phone has no room', new DOMException('No room', 'QuotaExceededError'), true],
  ['the transfer breaks off', new TypeError('network error'), false],
])('when %s, asking again is in vain or not', async (_, failure, isFinal) => {
  vi.spyOn(phone.files, 'write').mockRejectedValue(failure)
  expect(await fetchFile('d/photo')).toMatchObject({ code: 1005, isFinal })
})

test('what the storage has refused under an old grant isn’t gone, though another file has brought a new one', async () => {
  server.answers['/user/get_resource_permission'] = () =>
    grants() > 1 ? { token: { grant: 'new' } } : new BaseResponse(5000, '服务器开小差了')
  let refuse = () => {}
  vi.spyOn(Network, 'download').mockImplementation(async url => {
    if (url.endsWith('new')) return HttpErrorResponse.success
    await new Promise<void>(resolve => (refuse = resolve))
    return HttpErrorResponse.ossFileExpired
  })
  const refused = fetchFile('d/photo')
  await expect.poll(() => grants()).toBe(1)
  await delivered()
  expect(await fetchFile('d/other')).toMatchObject({ code: 0 })
  refuse()
  expect(await refused).toMatchObject({ isFinal: false })
})

test('what the storage refuses since the phone slept until the address had run out isn’t gone', async () => {
  vi.useFakeTimers({ toFake: ['Date'] })
  vi.spyOn(Network, 'download').mockImplementation(async () => {
    await delivered()
    vi.setSystemTime(Date.now() + 6 * 60_000)
    return HttpErrorResponse.ossFileExpired
  })
  expect(await fetchFile('d/photo')).toMatchObject({ isFinal: false })
})

test('pictures of a host that never answers hold up no others', async () => {
  vi.spyOn(Network, 'download').mockImplementation(async url =>
    url.startsWith('https://dead/') ? new Promise(() => {}) : HttpErrorResponse.success,
  )
  for (let index = 0; index < 9; index++) void fetchInTurn(`https://dead/${index}.jpg`, ahead)
  await delivered()
  expect(await fetchInTurn('d/picture', ahead)).toMatchObject({ code: 0 })
})

test('a file that hung on a lost connection is fetched once more, unless nobody wants it by then', async () => {
  const begun: string[] = []
  const ends: (() => void)[] = []
  vi.spyOn(Network, 'download').mockImplementation(async url => {
    begun.push(url.slice(-1))
    if (begun.length > 2) return HttpErrorResponse.success
    await new Promise<void>(resolve => ends.push(resolve))
    return HttpErrorResponse.downloadError
  })
  let isWanted = true
  const picture = { urgency: () => (isWanted ? Urgency.Seen : undefined) }
  const asked = [fetchFile('https://tunnel/a'), fetchInTurn('https://tunnel/b', picture)]
  await delivered()
  eventBus.fire(new PushConnectedEvent())
  await delivered()
  isWanted = false
  for (const end of ends) end()
  expect(await Promise.all(asked)).toMatchObject([
    { code: 0 },
    { code: HttpErrorResponse.downloadError.code },
  ])
  expect(begun).toEqual(['a', 'b', 'a'])
})

test.each([
  ['a large file arrives', 11, 0],
  ['one that is out of reach is given up', Infinity, HttpErrorResponse.downloadError.code],
])('though push connections come and go, %s', async (_, silence, code) => {
  useOwnClock()
  vi.stubGlobal('fetch', async (_address: string, { signal }: RequestInit) => {
    const start = (controller: ReadableStreamDefaultController) => {
      for (const byte of [1, 2]) controller.enqueue(Uint8Array.of(byte))
      signal!.addEventListener('abort', () => controller.error(new TypeError('Given up')))
      if (silence < Infinity) setTimeout(() => signal!.aborted || controller.close(), 1000 * silence)
    }
    return new Response(new ReadableStream({ start }), { headers: { 'content-length': '2' } })
  })
  const parts: number[] = []
  const ended = vi.fn<(file: { code: number }) => void>()
  void fetchFile('https://weak/video', part => parts.push(part)).then(ended)
  for (let second = 0; second < 120; second++) {
    if (second % 5 === 1) eventBus.fire(new PushConnectedEvent())
    for (let turn = 0; turn < 5; turn++) await new Promise(setImmediate)
    vi.advanceTimersByTime(1000)
  }
  expect(ended.mock.calls).toMatchObject([[{ code }]])
  expect(parts).toEqual(parts.toSorted((one, other) => one - other))
})

test('a file that was to be fetched later begins when somebody awaits it; one that nobody wants never does', async () => {
  const begun: string[] = []
  const ends: (() => void)[] = []
  vi.spyOn(Network, 'download').mockImplementation(url => {
    begun.push(url.slice(-1))
    return new Promise(resolve => ends.push(() => resolve(HttpErrorResponse.success)))
  })
  let isWanted = true
  const picture = { urgency: () => (isWanted ? Urgency.Ahead : undefined) }
  const addresses = ['a', 'b', 'c'].map(name => `https://photos/${name}`)
  const [first, next, left] = addresses.map(address => fetchInTurn(address, picture))
  await delivered()
  const tapped = fetchFile(addresses[1]!)
  await delivered()
  expect(begun).toEqual(['a', 'b'])
  isWanted = false
  for (const end of ends) end()
  expect(await Promise.all([first, next, tapped, left])).toMatchObject([
    { code: 0 },
    { code: 0 },
    { code: 0 },
    { code: HttpErrorResponse.downloadError.code },
  ])
  expect(begun).toEqual(['a', 'b'])
})

test('a picture that is being shown is saved from the same download, and once, whoever asks', async () => {
  const saved: unknown[] = []
  phone.methods.set('quorbel/common saveImageToGallery', file => saved.push(file) && 'a.jpg')
  const events: number[] = []
  eventBus.on(DownloadProgressUpdateEvent, () => events.push(DownloadTaskManager.tasks.size))
  let [report, end] = [(_received: number, _total: number) => {}, () => {}]
  const download = vi.spyOn(Network, 'download').mockImplementation((_url, _path, hear) => {
    report = hear!
    return new Promise(resolve => (end = () => resolve({ code: 0, msg: '' })))
  })
  const url = 'https://web/a.jpg'
  const save = () => DownloadTaskManager.addDownloadTask(url, { isImage: true })
  const asked = [fetchFile(url), save(), save()]
  await delivered()
  const shown = ([received, total]: [number, number]) => {
    report(received, total)
    return DownloadTaskManager.tasks.get(url)?.received
  }
  expect(
    (
      [
        [1, 100],
        [30, 100],
        [40, -1],
      ] as [number, number][]
    ).map(shown),
  ).toEqual([2, 30, 30])
  end()
  await Promise.all(asked)
  expect(download).toHaveBeenCalledTimes(1)
  expect(saved).toEqual([{ path: '/support/m_cache/a.jpg' }])
  await expect.poll(() => events.at(-1)).toBe(0)
})

test('a download without leave to read ends like any other that fails', async () => {
  phone.methods.set('quorbel/oss signUrl', () => {
    throw new Error('No leave')
  })
  expect(await DownloadTaskManager.addDownloadTask('d/picture', { isImage: true })).toBe(false)
  expect(DownloadTaskManager.tasks.size).toBe(0)
})

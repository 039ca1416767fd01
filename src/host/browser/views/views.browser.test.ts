import { beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { installPhone } from '../../../channel/phone'
import { eventBus } from '../../../eventbus/event_bus'
import { HttpUrlErrorEvent } from '../../../eventbus/events'
import type { JsonMap } from '../../../model/json'
import { whenSilenced } from '../../../manager/sound/silence'
import { PhotoSelectorPlatformView } from '../../../platform_view/media_views'
import { PlayerPlatformView, PlayerViewController } from '../../../platform_view/player_view'
import { DirectoryInfo } from '../../../utils/directory_info'
import { MemoryPhone } from '../../memory/memory_phone'
import { localAudios } from '../media/local_audios'
import { withWaveHeader } from '../media/sounds'
import { spectra } from '../media/spectrum'
import { browserViews } from '.'
import { addPicked, addTaken, listAlbum } from './album'

let phone: MemoryPhone
let place: HTMLElement

beforeEach(() => {
  phone = new MemoryPhone()
  installPhone(phone)
  Object.assign(phone.views.types, browserViews)
  document.body.innerHTML = '<div style="width: 200px; height: 200px"></div>'
  place = document.body.firstElementChild as HTMLElement
})

const canvasOf = (color: string) => {
  const canvas = document.createElement('canvas')
  canvas.width = 64
  canvas.height = 48
  const context = canvas.getContext('2d')!
  context.fillStyle = color
  context.fillRect(0, 0, 64, 48)
  return { canvas, context }
}

/** A moving picture, as a camera would bring it. */
async function film(path: string, milliseconds: number) {
  const { canvas, context } = canvasOf('#36c')
  const recorder = new MediaRecorder(canvas.captureStream(30))
  const pieces: Blob[] = []
  recorder.ondataavailable = ({ data }) => pieces.push(data)
  recorder.start()
  const start = performance.now()
  while (performance.now() - start < milliseconds) {
    context.fillRect(Math.random() * 64, 0, 5, 48)
    context.fillStyle = `hsl(${Math.random() * 360} 50% 50%)`
    await new Promise(requestAnimationFrame)
  }
  await new Promise(resolve => {
    recorder.onstop = resolve
    recorder.stop()
  })
  await phone.files.write(path, new Blob(pieces))
  return path
}

test('a player tells its position, and its end once', async () => {
  const url = await film('/support/nc/clip', 700)
  const told: [position: number, hasEnded: boolean][] = []
  const controller = new PlayerViewController(
    () => void controller.play(),
    () => told.push([controller.currentPosition, controller.hasEnded]),
  )
  const params = { url, isLocal: true, isRepeat: false, volume: 0, position: 0 }
  const remove = new PlayerPlatformView(params, controller).show(place)
  await expect.poll(() => controller.hasEnded).toBe(true)
  await new Promise(resolve => setTimeout(resolve, 200))
  expect(told.filter(([, hasEnded]) => hasEnded)).toHaveLength(1)
  expect(told.at(-1)![0]).toBeGreaterThan(400_000)
  await controller.seekTo(100)
  await expect.poll(() => controller.currentPosition).toBe(100_000)
  remove()
  expect([controller.isViewCreated, place.childElementCount]).toEqual([false, 0])
})

test('a repeating video that nobody touches for five minutes comes to rest at its end, and can be played again', async () => {
  const url = await film('/support/nc/clip', 500)
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  onTestFinished(() => void vi.useRealTimers())
  const controller: PlayerViewController = new PlayerViewController(
    () => void controller.play(),
    () => {},
  )
  const params = { url, isLocal: true, isRepeat: true, volume: 0, position: 0 }
  onTestFinished(new PlayerPlatformView(params, controller).show(place))
  await expect.poll(() => controller.isPlaying).toBe(true)
  await vi.advanceTimersByTimeAsync(300_000)
  await expect.poll(() => controller.hasEnded).toBe(true)
  await controller.play()
  await expect.poll(() => controller.isPlaying).toBe(true)
})

test.each([
  ['of which the phone can only play the sound', () => withWaveHeader(new Blob([new Uint8Array(96_000)]))],
  ['that is damaged', () => new Blob(['no video'])],
])('a video %s is reported as one that can’t be played, and silences nothing', async (_, file) => {
  const url = '/support/nc/sound'
  await phone.files.write(url, file())
  const silenced = vi.fn<() => void>()
  onTestFinished(whenSilenced(silenced))
  const onPlayError = vi.fn<() => void>()
  const controller: PlayerViewController = new PlayerViewController(
    () => void controller.play(),
    () => {},
    { onPlayError },
  )
  const params = { url, isLocal: true, isRepeat: false, volume: 1, position: 0 }
  onTestFinished(new PlayerPlatformView(params, controller).show(place))
  await expect.poll(() => onPlayError.mock.calls.length).toBe(1)
  expect(place.querySelector('video')!.currentTime).toBe(0)
  // The browser's "pause" comes after its "error".
  await new Promise(resolve => setTimeout(resolve, 50))
  expect(silenced).not.toHaveBeenCalled()
})

test('a video without leave to read is reported like one that can’t be reached', async () => {
  phone.setOnline(false)
  const heard: unknown[] = []
  const cancel = eventBus.on(HttpUrlErrorEvent, ({ response, url }) => heard.push([response.code, url]))
  const controller = new PlayerViewController(
    () => void controller.play(),
    () => {},
  )
  const params = { url: 'd/clip', isLocal: false, isRepeat: false, volume: 0, position: 0 }
  const remove = new PlayerPlatformView(params, controller).show(place)
  await expect.poll(() => heard).toEqual([[1000, 'd/clip']])
  cancel()
  remove()
})

test.each(['quorbel/native_player', 'quorbel/native_audio_fft'])(
  '%s stays silent when it leaves while its file is being opened',
  async type => {
    const path = '/support/nc/clip'
    await phone.files.write(path, new Blob(['ID3']))
    const play = vi.spyOn(HTMLMediaElement.prototype, 'play').mockResolvedValue()
    onTestFinished(() => play.mockRestore())
    await new Promise(resolve => {
      const params = { path, url: path, isLocal: true, volume: 1, position: 0 }
      const remove = phone.showView(type, params, place, id => {
        resolve(phone.invoke(`${type}_${id}`, 'play'))
        remove()
      })
    })
    expect(play).not.toHaveBeenCalled()
  },
)

test('a song can’t be cut to nothing, nor begin once the app is in the background', async () => {
  const [type, path] = ['quorbel/native_audio_fft', '/support/song']
  await phone.files.write(path, new Blob(['ID3']))
  spectra.set('song', { path, bars: Array.from({ length: 40 }, () => 1), duration: 2_000_000 })
  const id = await new Promise<number>(created =>
    onTestFinished(phone.showView(type, { elementId: 'song', path }, place, created)),
  )
  const ask = (method: string) => phone.invoke(`${type}_${id}`, method)
  await ask('initData')
  place.querySelector('[role=slider]')!.scrollLeft = 1e6
  expect(await ask('cutStart')).toBe(1_500_000)

  const play = vi.spyOn(HTMLMediaElement.prototype, 'play').mockResolvedValue()
  const hidden = vi.spyOn(document, 'hidden', 'get').mockReturnValue(true)
  onTestFinished(() => [play, hidden].forEach(spy => spy.mockRestore()))
  await ask('play')
  expect(play).not.toHaveBeenCalled()
})

const photoOf = (color: string) =>
  new Promise<Blob>(resolve => canvasOf(color).canvas.toBlob(blob => resolve(blob!)))
const addPhoto = async (color: string) => addPicked(phone.files, 'photos', await photoOf(color))
const photosInAlbum = () => [...phone.files.contents.keys()].filter(path => path.includes('/photos/'))

test('photos are selected in the order of the taps, up to the limit', async () => {
  for (const color of ['red', 'green', 'blue']) await addPhoto(color)
  const told: JsonMap[] = []
  const view = new PhotoSelectorPlatformView(
    () => void view.initData(),
    event => told.push(event),
    2,
  )
  const remove = view.show(place)
  await expect.poll(() => told).toEqual([{ dataInitialized: true }])
  const marks = place.querySelectorAll<HTMLElement>('[role=checkbox]')
  for (const index of [2, 0, 1]) marks[index]!.click()
  const [first, , third] = photosInAlbum().toReversed()
  expect(told.slice(1)).toEqual([
    { selectPaths: [third] },
    { selectPaths: [third, first] },
    { onSelectedMaxCount: 2 },
  ])
  expect(await view.selectPhoto(third!)).toBe(true)
  await view.unselectPhoto(third!)
  expect(told.at(-1)).toEqual({ selectPaths: [first] })
  remove()
  await expect(view.initData()).rejects.toThrow('on screen')
})

test('what the camera has taken is shown and selected in every open grid, and kept once', async () => {
  await phone.files.write('/taken', await photoOf('red'))
  const views = [0, 1].map(() => {
    const view: PhotoSelectorPlatformView = new PhotoSelectorPlatformView(
      () => void view.initData(),
      () => {},
      1,
    )
    onTestFinished(view.show(place.appendChild(document.createElement('div'))))
    return view
  })
  await expect.poll(() => Promise.all(views.map(view => view.insertPhoto('/taken')))).toEqual([true, true])
  expect(place.querySelectorAll('[aria-label="照片 1"]')).toHaveLength(2)
  expect(place.querySelectorAll('[aria-checked=true]')).toHaveLength(2)
  expect(photosInAlbum()).toHaveLength(1)
})

test('cleaning the running cache takes the copies of what the phone has, and leaves what was taken', async () => {
  const audio = '/support/imported/audio/1_song.wav'
  await phone.files.write(audio, withWaveHeader(new Blob([new Uint8Array(32_000)])))
  expect(await localAudios(phone.files)).toMatchObject([{ id: 1, name: 'song.wav', duration: 1_000_000 }])
  await phone.files.write('/taken_before', await photoOf('red'))
  await addTaken(phone.files, 'photos', '/taken_before')
  const [taken] = await listAlbum(phone.files, 'photos')
  await addPhoto('green')
  expect(await listAlbum(phone.files, 'photos')).toHaveLength(2)

  await DirectoryInfo.cleanRunningCache()
  expect(await listAlbum(phone.files, 'photos')).toEqual([taken])
  expect([...phone.files.contents.keys()].filter(path => /temp|audio/.test(path))).toEqual([])
})

test('an album of more than a screenful scrolls, and its photos stay square', async () => {
  for (let number = 0; number < 30; number++) await addPhoto('red')
  const view: PhotoSelectorPlatformView = new PhotoSelectorPlatformView(
    () => void view.initData(),
    () => {},
    1,
  )
  onTestFinished(view.show(place))
  const photo = (number: number) =>
    place.querySelector(`[aria-label="照片 ${number}"]`)?.getBoundingClientRect()
  await expect.poll(() => photo(3)).toBeDefined()
  const [first, below] = [photo(1)!, photo(3)!]
  expect(first.height).toBeCloseTo(first.width)
  expect(below.top).toBeGreaterThanOrEqual(first.bottom)
  place.querySelector('div')!.scrollTop = 1e6
  await expect.poll(() => photo(30)?.bottom).toBeCloseTo(place.getBoundingClientRect().bottom)
})

import { cdp } from 'vitest/browser'
import { beforeAll, expect, inject, onTestFinished, test, vi } from 'vitest'
import type { TestControls } from '../../../../sandbox/test_controls'
import { audioEvent } from '../../../channel/audio_event'
import { AudioPlugin } from '../../../channel/audio_plugin'
import { CommonPlugin } from '../../../channel/common_plugin'
import { ossEvent, OSSPlugin } from '../../../channel/oss_plugin'
import { phone } from '../../../channel/phone'
import {
  getZhVoices,
  listenToSpeech,
  speak,
  type SpeechEvent,
  synthesizeToFile,
} from '../../../channel/speech'
import { eventBus } from '../../../eventbus/event_bus'
import { AudioPlayEndEvent, AudioPositionChangedEvent } from '../../../eventbus/events'
import { AudioPlayerManager } from '../../../manager/sound/audio_player_manager'
import { CameraManager } from '../../../channel/camera_manager'
import { NotificationManager } from '../../../manager/messages/notification_manager'
import { whenSilenced } from '../../../manager/sound/silence'
import { fetchFile, sourceUrl } from '../../../manager/files/source_url'
import { startBrowserApp } from '../../../testing/browser_app'
import { until } from '../../../testing/waiting'
import { upload } from '../../../manager/files/upload'
import { OSSPutType } from '../../../model/enum/enums'
import { getPublishPermission } from '../../../net/http_api/sign_in'
import type { JsonMap } from '../../../model/json'
import { DirectoryInfo } from '../../../utils/directory_info'
import { withWaveHeader } from './sounds'
import { barsPerSecond, spectra } from './spectrum'

// Everything here is real: the browser's microphone and players, FFmpeg, and a sandbox that stores what it gets.

const pause = (milliseconds: number) => new Promise(resolve => setTimeout(resolve, milliseconds))
const sizeOf = async (path: string) => (await phone().files.read(path)).size
const inFolder = (name: string) => `${DirectoryInfo.normalChatPath}/${name}`

let server: TestControls
beforeAll(async () => {
  server = await startBrowserApp('media@example.com')
})

test('a voice is recorded, uploaded, read back and played to its end', async () => {
  const pcm = inFolder('pcm')
  const levels: JsonMap[] = []
  const cancel = audioEvent.listen(event => levels.push(event))
  await AudioPlugin.startChatRecording(pcm)
  await expect.poll(() => levels.at(-1)?.recordTime).toBeGreaterThan(1_000_000)
  await AudioPlugin.stopChatRecording(true, pcm)
  cancel()

  const { duration } = await AudioPlugin.audioInfo(pcm)
  expect(await sizeOf(pcm)).toBe(Math.round(duration * 0.032))
  expect(levels.at(-1)!.recordTime).toBe(duration)
  // The fake microphone beeps once a second.
  expect(Math.max(...levels.map(({ volume }) => Number(volume)))).toBeGreaterThan(50)

  const sent = await upload.voice(OSSPutType.ChatWithAudio, pcm)
  expect(sent!.key).toMatch(/^d\/.*\/audio\/audio$/)
  const { code, path } = await fetchFile(sent!.key)
  expect(code).toBe(0)
  expect(await sizeOf(path)).toBe(await sizeOf(pcm))

  const positions: number[] = []
  eventBus.on(AudioPositionChangedEvent, ({ position }) => positions.push(position))
  const ended = new Promise<string>(resolve => {
    eventBus.on(AudioPlayEndEvent, ({ audioId }) => resolve(audioId))
  })
  AudioPlayerManager.playWithPosition('mine', path, true, 300_000)
  expect(await ended).toBe('mine')
  // A busy phone reports once before the sound has moved.
  expect(positions[0]).toBeGreaterThanOrEqual(300_000)
  expect(positions.at(-1)).toBeGreaterThan(300_000)
  expect(positions.at(-1)).toBeLessThanOrEqual(duration + 50_000)
})

test('a recording that hears nothing, since a call has the phone’s sound, fails in place of waiting for its end', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout'] })
  const resume = vi.spyOn(AudioContext.prototype, 'resume').mockReturnValue(new Promise(() => {}))
  const state = vi.spyOn(BaseAudioContext.prototype, 'state', 'get').mockReturnValue('suspended')
  onTestFinished(() => {
    vi.useRealTimers()
    resume.mockRestore()
    state.mockRestore()
  })
  const start = AudioPlugin.startChatRecording(inFolder('pcm')).catch(String)
  await until(() => resume.mock.calls.length > 0)
  vi.advanceTimersByTime(5000)
  expect(await start).toContain('Another app has the phone’s sound')
})

test('what the phone pauses, as for a call, ends all sound for good; what the app replaces doesn’t', async () => {
  const path = inFolder('speech.wav')
  await synthesizeToFile(path, '这句话很长，听的人有的是时间，把耳机拔下来。', { rate: 0.5, pitch: 1 })
  const play = vi.spyOn(HTMLMediaElement.prototype, 'play')
  onTestFinished(() => play.mockRestore())
  const silenced = vi.fn<() => void>()
  onTestFinished(whenSilenced(silenced))
  const sound = () => play.mock.contexts.at(-1) as HTMLAudioElement
  AudioPlayerManager.playWithPosition('long', path, true, 0)
  await expect.poll(() => sound()?.currentTime).toBeGreaterThan(0)

  // An address begins in the same moment in which the other one ends.
  const source = URL.createObjectURL(await phone().files.read(path))
  for (let round = 0; round < 2; round++) {
    await phone().invoke('audio player', 'play', { source, position: 0 })
    await expect.poll(() => sound().currentTime).toBeGreaterThan(0.1)
  }
  expect(silenced).not.toHaveBeenCalled()
  sound().pause()
  await expect.poll(() => AudioPlayerManager.currentAudioId).toBe('')
  expect(silenced).toHaveBeenCalledOnce()
  // As Chromium does it once the call is over.
  await sound()
    .play()
    .catch(() => {})
  await expect.poll(() => sound().paused).toBe(true)
  expect(sound().ended).toBe(false)
})

test('sounds are converted and cut, whatever their files are called', async () => {
  const path = inFolder('voice')
  await AudioPlugin.startRecording('element', path)
  await pause(1500)
  await AudioPlugin.stopRecording()
  expect((await AudioPlugin.audioInfo(`${path}.mp3`)).duration).toBeGreaterThan(1_000_000)

  const song = inFolder(`my "song" -y 春.mp3`)
  await phone().files.move(`${path}.mp3`, song)
  const pcm = inFolder('song pcm')
  expect(await AudioPlugin.audioToChatPcm(song, pcm)).toBe(true)
  const mp3 = await AudioPlugin.pcmToMp3AndGetInfo(`${pcm}.mp3`, pcm)
  expect(mp3.size).toBe(await sizeOf(`${pcm}.mp3`))
  expect(mp3.duration).toBeGreaterThan(1_000_000)

  expect(await AudioPlugin.cutMp3WithEndAndGetInfo(inFolder('cut.mp3'), song, 700_000, 200_000)).toBe(500_000)
  const cut = await AudioPlugin.cutAudioToChatPcm(song, pcm, 750_000.5, 250_000)
  expect(await sizeOf(cut)).toBe(16_000)

  await phone().files.write(inFolder('no sound'), new Blob(['?']))
  expect(await AudioPlugin.audioToChatPcm(inFolder('no sound'), pcm)).toBe(false)
  expect(await AudioPlugin.cutAudioToChatPcm(inFolder('no sound'), pcm, 1, 0)).toBe('')
})

test('of two sounds that are imported to one place, the one chosen last stays, however short it is', async () => {
  const [long, short, pcm] = [inFolder('long.wav'), inFolder('short.wav'), inFolder('chosen')]
  await phone().files.write(long, withWaveHeader(new Blob([new Uint8Array(10e6)])))
  await phone().files.write(short, withWaveHeader(new Blob([new Uint8Array(32_000)])))
  await Promise.all([long, short].map(sound => AudioPlugin.audioToChatPcm(sound, pcm)))
  expect((await phone().files.read(pcm)).size).toBe(32_000)
})

test('sound after sound is imported, more than one FFmpeg would last for', { timeout: 180_000 }, async () => {
  const recording = inFolder('one second')
  await phone().files.write(recording, new Uint8Array(32_000))
  const convert = async (name: string) => {
    const { duration } = await AudioPlugin.pcmToMp3AndGetInfo(inFolder(`${name}.mp3`), recording)
    expect(duration).toBeGreaterThan(900_000)
    expect(await AudioPlugin.audioToChatPcm(inFolder(`${name}.mp3`), inFolder(name))).toBe(true)
  }
  for (let round = 0; round < 30; round++) await Promise.all(['first', 'second'].map(convert))
})

test('a song is drawn as loud as it is, however long', async () => {
  const path = inFolder('song.wav')
  const rate = 8000
  // Silent but for half a second.
  const samples = Int16Array.from({ length: 21 * rate }, (_, at) =>
    at >= 15 * rate && at < 15.5 * rate ? 16_384 : 0,
  )
  await phone().files.write(path, withWaveHeader(new Blob([samples]), rate))
  await AudioPlugin.startGenFftData('song', path)
  const { bars, duration } = spectra.get('song')!
  expect([duration, bars.length]).toEqual([21_000_000, 21 * barsPerSecond])
  expect(bars.flatMap((loudness, index) => (loudness > 0.4 ? index / barsPerSecond : []))).toEqual(
    Array.from({ length: 10 }, (_, index) => 15 + index / barsPerSecond),
  )
})

test("a Wi-Fi's sign-in page that came in place of a sound is none", async () => {
  const path = inFolder('song.mp3')
  await phone().files.write(path, new Blob(['<!doctype html>\n<title>登录</title>']))
  await expect(AudioPlugin.startGenFftData('song', path)).rejects.toThrow()
  await expect(AudioPlugin.audioInfo(path)).rejects.toThrow('No sound')
  await expect(phone().invoke('audio player', 'play', { source: path, position: 0 })).rejects.toThrow(
    'No sound',
  )
})

async function drawing(width: number, height: number) {
  const canvas = new OffscreenCanvas(width, height)
  const context = canvas.getContext('2d')!
  // Noise, which no format makes small.
  const pixels = context.createImageData(width, height)
  for (let at = 0; at < pixels.data.length; at++) pixels.data[at] = Math.random() * 256
  context.putImageData(pixels, 0, 0)
  return canvas.convertToBlob()
}

const blank = (width: number, height: number) => {
  const canvas = new OffscreenCanvas(width, height)
  canvas.getContext('2d')
  return canvas.convertToBlob()
}

test('pictures are measured, made small, uploaded with progress, and shown by their address', async () => {
  const path = inFolder('picture 1.png')
  await phone().files.write(path, await drawing(1200, 600))
  const size = await sizeOf(path)
  expect(await OSSPlugin.getImageInfo(path)).toEqual({ width: 1200, height: 600, size })
  const small = inFolder('small')
  expect(await OSSPlugin.getResizedImage(path, small)).toBe(true)
  expect(await sizeOf(small)).toBeLessThan(100_000)
  const { width, height } = await CommonPlugin.getImageSize(small)
  expect(width).toBe(height * 2)

  const progress: JsonMap[] = []
  const cancel = ossEvent.listen(event => progress.push(event))
  const sent = await upload.chatPicture('chat', path)
  cancel()
  expect(progress[0]).toEqual({ type: 'imageUpload', chatId: 'chat', progress: 0 })
  expect(progress.at(-1)).toEqual({ type: 'imageUpload', chatId: 'chat', progress: 100 })

  const show = async () => {
    const image = new Image()
    image.src = await sourceUrl(sent!.key)
    await image.decode()
    return [new URL(image.src).origin, image.naturalWidth]
  }
  expect(await show()).toEqual([inject('sandbox'), 1200])
  await fetchFile(sent!.key)
  expect(await show()).toEqual([location.origin, 1200])
})

test('a phone whose clock is 70 minutes slow sends a picture, and opens it', async () => {
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() - 70 * 60_000 })
  onTestFinished(() => void vi.useRealTimers())
  const path = inFolder('picture')
  await phone().files.write(path, await drawing(50, 50))
  const sent = await upload.chatPicture('chat', path)
  expect((await fetchFile(sent!.key)).code).toBe(0)
})

/** In bytes a second; -1 for no limit. */
const limitUploads = (uploadThroughput: number) =>
  cdp().send('Network.emulateNetworkConditions', {
    offline: false,
    latency: 0,
    downloadThroughput: -1,
    uploadThroughput,
  })

test('an upload may take as long as it moves, and fails when it stands still', async () => {
  const path = inFolder('large')
  await phone().files.write(path, new Blob([new Uint8Array(30_000_000)]))
  const grant = await getPublishPermission({ ossPutTypes: [OSSPutType.ChatWithImage] })
  if (grant.code !== 0) throw new Error(grant.msg)
  const [moving, hanging] = ['image', 'other'].map(name => `${grant.basePath}/${name}`)
  await server.reply({ path: hanging!, never: true })

  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  onTestFinished(() => void vi.useRealTimers())
  await limitUploads(30_000_000)
  let moves = 0
  const cancel = ossEvent.listen(() => void (moves++, vi.advanceTimersByTime(20_000)))
  expect(await OSSPlugin.putChatImage('chat', path, moving!, grant.token)).toBe(true)
  await limitUploads(-1)
  cancel()
  expect(moves).toBeGreaterThan(3)

  let isSent: boolean | undefined
  void OSSPlugin.putObject(hanging!, path, grant.token).then(answer => (isSent = answer))
  // Each round waits for a real reply, during which the upload gets as far as it can.
  for (let round = 0; round < 100 && isSent === undefined; round++) {
    vi.advanceTimersByTime(20_000)
    await server.people()
  }
  expect(isSent).toBe(false)
})

test("a conversation's photo leaves as it is, but for the place where it was taken", async () => {
  const photo = inFolder('with a place')
  const canvas = new OffscreenCanvas(40, 30)
  canvas.getContext('2d')
  const drawn = await canvas.convertToBlob({ type: 'image/jpeg' })
  const notes = '<x exif:GPSLatitude="39,54.45N" tiff:Make="A"/>'
  const part = Uint8Array.of(0xff, 0xe1, 0, notes.length + 2)
  await phone().files.write(photo, new Blob([drawn.slice(0, 2), part, notes, drawn.slice(2)]))
  const sent = await upload.chatPicture('chat', photo)
  const { path } = await fetchFile(sent!.key)
  expect([await sizeOf(path), await CommonPlugin.getImageSize(path)]).toEqual([
    await sizeOf(photo),
    { width: 40, height: 30 },
  ])
  const text = await (await phone().files.read(path)).text()
  expect([text.includes('tiff:Make="A"'), text.includes('39,54')]).toEqual([true, false])
})

/** A second of a moving drawing, as the phone's camera would give it. */
async function filmed(): Promise<Blob> {
  const canvas = Object.assign(document.createElement('canvas'), { width: 320, height: 240 })
  const context = canvas.getContext('2d')!
  const chunks: Blob[] = []
  const recorder = new MediaRecorder(canvas.captureStream(25))
  recorder.ondataavailable = ({ data }) => chunks.push(data)
  recorder.start()
  for (let shown = 0; shown < 25; shown++) {
    context.fillStyle = `hsl(${shown * 14} 100% 50%)`
    context.fillRect(0, 0, 320, 240)
    await pause(40)
  }
  await new Promise(resolve => {
    recorder.onstop = resolve
    recorder.stop()
  })
  return new Blob(chunks)
}

test('a video is measured, gets a cover, and becomes part of a post that can be broken off', async () => {
  const [videoPath, coverPath] = [inFolder('video'), inFolder('cover')]
  await phone().files.write(videoPath, await filmed())
  const info = await OSSPlugin.getVideoInfo(coverPath, videoPath)
  expect(info).toMatchObject({ width: 320, height: 240, size: await sizeOf(videoPath) })
  expect(info.duration).toBeGreaterThan(800_000)
  expect(info.frameCount).toBeGreaterThan(15)
  expect(info.frameCount).toBeLessThan(40)
  expect(await OSSPlugin.getVideoCover(coverPath, videoPath)).toBe(true)
  expect(await CommonPlugin.getImageSize(coverPath)).toEqual({ width: 320, height: 240 })
  // Of some formats a phone can play the sound alone.
  const sound = inFolder('sound')
  await phone().files.write(sound, withWaveHeader(new Blob([new Uint8Array(32_000)])))
  await expect(OSSPlugin.getVideoCover(coverPath, sound)).rejects.toThrow('No picture')

  const images = [inFolder('1'), inFolder('2')]
  for (const path of images) await phone().files.write(path, await drawing(50, 50))
  const post = { hasVoice: false, images, video: { videoPath, coverPath } }
  const sent = await upload.post(post)
  expect(sent!.video!.videoPath).toMatch(/\/video\/video.mp4$/)
  for (const key of [`${sent!.albumPath}/1`, sent!.video!.coverPath, sent!.video!.videoPath])
    expect((await fetchFile(key)).code).toBe(0)

  const cancel = ossEvent.listen(() => void OSSPlugin.cancelPutMedia())
  expect(await upload.post(post)).toBeUndefined()
  cancel()
})

test("a post's photo arrives as its pixels alone, and its upload can be called off while it is being drawn", async () => {
  const [photo, arrived] = [inFolder('photo'), inFolder('arrived')]
  await phone().files.write(photo, new Blob([await blank(2200, 1200), 'where it was taken']))
  const sent = await upload.post({ hasVoice: false, images: [photo] })
  await phone().files.move((await fetchFile(`${sent!.albumPath}/0`)).path!, arrived)
  expect(await CommonPlugin.getImageSize(arrived)).toEqual({ width: 2048, height: 1117 })
  expect(await (await phone().files.read(arrived)).text()).not.toContain('where it was taken')

  const grant = await getPublishPermission({ ossPutTypes: [OSSPutType.MediaWithImages] })
  if (grant.code !== 0) throw new Error(grant.msg)
  const put = OSSPlugin.putMedia(`${grant.basePath}/album`, {}, [photo], grant.token, {})
  await OSSPlugin.cancelPutMedia()
  expect(await put).toBe(false)
})

test('in a post a long screenshot keeps the width of a phone, and a GIF its frames', async () => {
  const [long, moving] = [inFolder('long'), inFolder('moving')]
  await phone().files.write(long, await blank(1200, 2400))
  await phone().files.write(moving, new Blob(['GIF89a, and whatever moves']))
  const sent = await upload.post({ hasVoice: false, images: [long, moving] })
  const arrived = await Promise.all([0, 1].map(index => fetchFile(`${sent!.albumPath}/${index}`)))
  expect(await CommonPlugin.getImageSize(arrived[0]!.path!)).toEqual({ width: 1080, height: 2160 })
  expect(await (await phone().files.read(arrived[1]!.path!)).text()).toBe('GIF89a, and whatever moves')
})

test('a photo for an actor arrives as its pixels alone, and what is no picture does not leave', async () => {
  const photo = inFolder('for the actor')
  await phone().files.write(photo, new Blob([await drawing(60, 40), 'where it was taken']))
  const sent = await upload.picture(OSSPutType.AIActorChatImage, photo)
  const { path } = await fetchFile(sent!.key)
  expect(await CommonPlugin.getImageSize(path)).toEqual({ width: 60, height: 40 })
  expect(await (await phone().files.read(path)).text()).not.toContain('where it was taken')

  await phone().files.write(photo, new Blob(['no picture']))
  expect(await upload.picture(OSSPutType.AIActorChatImage, photo)).toBeUndefined()
})

test('players get the part of a private file that they ask for, and none runs', async () => {
  const path = inFolder('ä #1.txt')
  await phone().files.write(path, new Blob(['0123456789']))
  const ask = async (range?: string) => {
    const response = await fetch(phone().files.url(path), { headers: range ? { range } : {} })
    return [response.status, response.headers.get('content-range'), await response.text()]
  }
  expect(await ask()).toEqual([200, null, '0123456789'])
  expect(await ask('bytes=2-4')).toEqual([206, 'bytes 2-4/10', '234'])
  expect(await ask('bytes=8-')).toEqual([206, 'bytes 8-9/10', '89'])
  expect(await ask('bytes=-3')).toEqual([206, 'bytes 7-9/10', '789'])
  expect(await ask('bytes=10-')).toEqual([416, 'bytes */10', ''])
  expect((await fetch(phone().files.url(inFolder('none')))).status).toBe(404)

  // What somebody sent must not run as a part of the app.
  const script = document.createElement('script')
  await phone().files.write(inFolder('sent.js'), new Blob(['document.title = "taken over"']))
  script.src = phone().files.url(inFolder('sent.js'))
  const settled = new Promise(resolve => (script.onload = script.onerror = resolve))
  document.body.append(script)
  await settled
  expect(document.title).not.toBe('taken over')
})

test('without voices of its own the phone reads aloud, tells where it is, and writes what it says', async () => {
  const voices = await getZhVoices()
  expect(voices).toHaveLength(1)
  const settings = { voice: voices[0], rate: 1, pitch: 1 }
  const events: SpeechEvent[] = []
  const cancel = listenToSpeech(event => events.push(event))
  await speak(1, '这一句说不完', settings)
  await speak(2, '你好，我们走吧', settings)
  await expect.poll(() => events.at(-1)).toEqual({ utterance: 2, isCompleted: true })
  const starts = events.flatMap(event => (event.utterance === 2 && 'start' in event ? [event.start] : []))
  expect(starts[0]).toBe(0)
  expect(starts.at(-1)).toBeGreaterThan(3)
  expect(starts).toEqual(starts.toSorted((one, other) => one - other))
  expect(events).not.toContainEqual({ utterance: 1, isCompleted: true })
  cancel()

  const [path, slow] = [inFolder('said.wav'), inFolder('slow.wav')]
  await synthesizeToFile(path, '你好，我们走吧', settings)
  await synthesizeToFile(slow, '你好，我们走吧', { ...settings, rate: 0.5 })
  const { duration } = await AudioPlugin.audioInfo(path)
  expect(duration).toBeGreaterThan(500_000)
  expect((await AudioPlugin.audioInfo(slow)).duration).toBeGreaterThan(duration * 1.4)
})

test('the phone tells of the latest 20 messages, and no longer of one that was recalled', async () => {
  const worker = await navigator.serviceWorker.ready
  const show = (id: number) =>
    phone().invoke('notifications', 'show', { id, title: '张三', body: `${id}`, payload: `m${id}` })
  const shown = async () => (await worker.getNotifications()).map(({ body }) => Number(body))
  const ids = Array.from({ length: 25 }, (_, index) => 1_800_000_000 + index)
  const showing = vi.spyOn(ServiceWorkerRegistration.prototype, 'showNotification')
  await Promise.all(ids.map(show))
  expect(await shown()).toEqual(ids.slice(5))
  // The phone makes a sound for each.
  expect(showing.mock.calls.length).toBeLessThan(ids.length)
  showing.mockRestore()
  await phone().invoke('notifications', 'cancel', { payload: `m${ids[10]}` })
  expect(await shown()).not.toContain(ids[10])
  // What waits for its turn as the user returns isn't shown any more.
  const late = ids.map(show)
  await phone().invoke('notifications', 'cancelAll')
  await Promise.all(late)
  expect(await shown()).toEqual([])
})

test('cameras are listed, and notifications appear until they are taken away', async () => {
  await CameraManager.init()
  expect(CameraManager.defaultCamera).toMatchObject({ lensDirection: 'front' })

  const worker = await navigator.serviceWorker.ready
  const shown = async () => (await worker.getNotifications()).map(({ title, body }) => [title, body])
  // What an earlier run has left goes with the next start.
  for (const takeAway of ['cancelAll', 'init'] as const) {
    await phone().invoke('notifications', 'show', { id: 1, title: '张三', body: '你好', payload: 'm1' })
    expect(await shown()).toEqual([['张三', '你好']])
    NotificationManager[takeAway]()
    await expect.poll(shown).toEqual([])
  }
})

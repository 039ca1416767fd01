import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest'
import { OSSPlugin } from '../../channel/oss_plugin'
import { eventBus } from '../../eventbus/event_bus'
import { AudioStateChangeEvent } from '../../eventbus/events'
import { delivered } from '../../testing/delivery'
import { AudioPlayerManager } from '../../manager/sound/audio_player_manager'
import { cachePath } from '../../manager/files/source_url'
import { startTestApp } from '../../testing/app'
import { signInByCode } from '../../testing/sign_in'
import { Audio } from '../../model/audio'
import { installMessenger } from '../../utils/message'
import { SpokenTextState } from './audio_seek_bar_chat_control'
import { SeekableVoiceState } from './voice_state'

let app: Awaited<ReturnType<typeof startTestApp>>
/** What the player was told and the user was shown, in order. */
let log: unknown[]
let voices: SeekableVoiceState[]

beforeAll(async () => {
  app = await startTestApp()
  const { phone } = app
  await signInByCode('listener@example.com')
  // Without a grant to read, a refusal says nothing about the voice.
  await OSSPlugin.getResourcePermission()
  phone.methods.set('audio player play', args => {
    const { source, position } = args as { source: string; position: number }
    log.push([source.split('/').at(-1), position])
  })
  phone.methods.set('audio player stop', () => {})
  phone.methods.set('audio player seek', args => void log.push(args))
  installMessenger({ showToast() {}, showSnackBar: text => log.push(text) })
})
afterAll(() => app.close())

beforeEach(() => {
  log = []
  voices = []
  return () => {
    for (const voice of voices) voice.end()
  }
})

/** A voice of ten seconds on screen; `reply` is what the server gives when it's fetched. */
async function show(name: string, reply?: object) {
  const path = `/d/${crypto.randomUUID()}/${name}`
  if (reply) await app.server.reply({ path, ...reply })
  else await app.phone.files.write(`/support/m_cache${path}`, new Blob(['sound']))
  const audio = Audio.of({ audioPath: app.server.url + path, duration: 10_000_000 })
  const voice = new SeekableVoiceState().start({
    audioId: name,
    audio,
    onDeleted: () => log.push('deleted'),
  })
  voices.push(voice)
  return voice
}

const report = async (event: object) => {
  app.phone.emit('audio player/event', event)
  await delivered()
}
const tap = async (voice: SeekableVoiceState) => {
  voice.toggle()
  await delivered()
}

test('a voice that a covered screen shows too starts once, where the upper one stands', async () => {
  const [covered, upper] = [await show('same'), await show('same')]
  upper.drag(50)
  await tap(upper)
  await expect.poll(() => log).toContainEqual(['same', 5_000_000])
  expect([log.length, covered.isPlaying]).toEqual([1, true])
})

test('one voice plays at a time, and the end of the last one doesn’t end the next', async () => {
  const [first, second] = [await show('first'), await show('second')]
  await tap(first)
  expect([first.isPlaying, second.isPlaying]).toEqual([true, false])
  await tap(second)
  expect([first.isPlaying, second.isPlaying]).toEqual([false, true])
  await tap(second)
  expect([AudioPlayerManager.currentAudioId, log]).toEqual([
    '',
    [
      ['first', 0],
      ['second', 0],
    ],
  ])
  await tap(first)
  first.end()
  expect(AudioPlayerManager.currentAudioId).toBe('')
})

test('the voice that is heard last asked for plays, however long another one is fetched', async () => {
  const slow = await show('slow', { body: 'sound', delayMs: 200 })
  const here = await show('here')
  await tap(here)
  await tap(slow)
  expect(here.isPlaying).toBe(false)
  await tap(slow)
  await tap(slow)
  await tap(here)
  const { audioPath } = slow.args.audio
  await expect.poll(() => app.phone.files.exists(cachePath(audioPath))).toBe(true)
  await delivered()
  expect(log).toEqual([
    ['here', 0],
    ['here', 0],
  ])
  await tap(slow)
  expect(log.at(-1)).toEqual(['slow', 0])
})

test.each([
  [{ httpStatus: 403 }, ['语音已过期']],
  [{ httpStatus: 404 }, ['deleted', '语音已删除']],
  [{ httpStatus: 500 }, ['语音访问出错']],
])('a voice that can’t be fetched says why, and disturbs no other: %o', async (reply, said) => {
  const lost = await show('lost', reply)
  await tap(lost)
  await expect.poll(() => [log, lost.isPlaying]).toEqual([said, false])

  log = []
  const late = await show('late', { ...reply, delayMs: 100 })
  const other = await show('other')
  await tap(late)
  await tap(other)
  await expect.poll(() => log).toEqual([['other', 0], ...said])
  expect(other.isPlaying).toBe(true)
})

test('a voice goes on where its bar stands, and from the beginning once it has ended', async () => {
  const voice = await show('voice')
  await tap(voice)
  await report({ position: 4_000_000 })
  await report({ position: 3_000_000 })
  expect(voice.progress).toBe(0.4)
  await tap(voice)
  await tap(voice)
  expect(log).toEqual([
    ['voice', 0],
    ['voice', 4_000_000],
  ])

  // The bar stays under the finger.
  voice.drag(12.9)
  await report({ position: 4_100_000 })
  expect(voice.progress).toBe(0.12)
  voice.drop()
  await delivered()
  await report({ position: 1_300_000 })
  expect([log.at(-1), voice.progress]).toEqual([{ position: 1_200_000 }, 0.13])

  await report({ isCompleted: true })
  expect(voice.isPlaying).toBe(false)
  await tap(voice)
  expect([log.at(-1), voice.progress]).toEqual([['voice', 0], 0])
  await report({ isCompleted: true })
  voice.drag(-1)
  voice.drag(50)
  await tap(voice)
  expect(log.at(-1)).toEqual(['voice', 5_000_000])
})

test('a text that can’t be spoken says so, and can be tried again', async () => {
  const audio = Audio.of({ audioPath: '/support/tts/text.wav', duration: 1_000_000 })
  const text = new SpokenTextState().start({ audioId: 'text', audio, text: '你好' })
  voices.push(text)
  let isReady = false
  app.phone.methods.set('speech synthesize', async args => {
    if (!isReady) throw new Error('No voice')
    await app.phone.files.write((args as { path: string }).path, new Blob(['sound']))
  })
  const failed = new Promise(resolve => process.once('unhandledRejection', resolve))
  await tap(text)
  expect(await failed).toMatchObject({ message: 'No voice' })
  expect([log, text.isPlaying, text.isSynthesising]).toEqual([['语音生成失败，请重试'], false, false])
  isReady = true
  await tap(text)
  expect(log.at(-1)).toEqual(['text.wav', 0])
})

test('a voice notices when a screen stops the player', async () => {
  const voice = await show('voice')
  eventBus.fire(new AudioStateChangeEvent('voice', true))
  await delivered()
  let drawn = 0
  voice.drawWith(() => drawn++)
  AudioPlayerManager.stop()
  await expect.poll(() => drawn).toBe(1)
})

import { afterAll, afterEach, beforeAll, beforeEach, describe, expect, test, vi } from 'vitest'
import { eventBus } from '../../../eventbus/event_bus'
import { AudioEvent } from '../../../eventbus/events'
import { localPath } from '../../../manager/files/source_url'
import { FilterType, ResourceState } from '../../../model/enum/editor'
import { MusicState } from '../../../model/music'
import { startTestApp } from '../../../testing/app'
import { signInByCode } from '../../../testing/sign_in'
import { until } from '../../../testing/waiting'
import { DirectoryInfo } from '../../../utils/directory_info'
import { installMessenger } from '../../../utils/message'
import { AudioRecorderViewState } from './audio_recorder_state'
import { settledFilter } from './filter_reel'
import { MusicSelectorState } from './music/music_selector_state'
import { EditTextViewState } from './text/edit_text_state'

let app: Awaited<ReturnType<typeof startTestApp>>
/** What the editor and the user were told, in order. */
let log: unknown[]

const answer = (name: string, method: (args: { elementId: string }) => unknown) =>
  app.phone.methods.set(`quorbel/audio ${name}`, args => method(args as never))
const refuse = () => Promise.reject(new Error('refused'))
const onClose = () => {}

beforeAll(async () => {
  app = await startTestApp()
  await signInByCode('panels@example.com')
})
afterAll(() => app.close())
beforeEach(() => {
  log = []
  installMessenger({ showSnackBar: text => log.push(text), showToast() {} })
})
afterEach(() => {
  vi.useRealTimers()
  vi.unstubAllGlobals()
})

test.each([
  [70, true, FilterType.White],
  [130, false, FilterType.Fresh],
  [134.375, true, FilterType.White],
  [133.6, false, FilterType.White],
  [0, true, FilterType.None],
  [1280, true, FilterType.BlackWhite2],
])('a reel that stops at %d, going forward: %s, settles on filter %d', (offset, isForward, filter) =>
  expect(settledFilter(offset, isForward)).toBe(filter),
)

describe('a voice-over', () => {
  let recorder: AudioRecorderViewState
  beforeEach(() => {
    vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval', 'Date'] })
    answer('startRecording', () => {})
    answer('stopRecording', () => void log.push('stopped'))
    recorder = new AudioRecorderViewState().start({
      onRecordFinished: (_id, _path, converting) =>
        void converting.then(isThere => isThere && log.push('added')),
      onClose,
    })
  })

  test('ends by itself after 30 seconds, and is added once', async () => {
    await recorder.startRecording()
    await vi.advanceTimersByTimeAsync(15_000)
    expect(recorder.elapsed).toBe(15_000_000)
    await vi.advanceTimersByTimeAsync(30_000)
    expect(log).toEqual(['stopped', 'added'])
    await recorder.stopRecording()
    expect(log).toHaveLength(2)
  })

  test('that is let go before the microphone is open starts no clock', async () => {
    await Promise.all([recorder.startRecording(), recorder.stopRecording()])
    expect([log, vi.getTimerCount()]).toEqual([['stopped', 'added'], 0])
  })

  test('is dropped with its panel', async () => {
    await recorder.startRecording()
    recorder.end()
    await recorder.stopRecording()
    await vi.advanceTimersByTimeAsync(30_000)
    expect(log).toEqual(['stopped'])
  })

  test.each(['startRecording', 'stopRecording'])('whose %s fails leaves the panel idle', async step => {
    answer(step, refuse)
    await recorder.startRecording()
    await recorder.stopRecording()
    expect([log, recorder.isRecording, recorder.isProcessing]).toEqual([['录音失败，请重试'], false, false])
  })
})

describe('a music', () => {
  let selector: MusicSelectorState
  const row = (index: number) => selector.lists[0]![index]!
  beforeEach(async () => {
    await DirectoryInfo.cleanRunningCache()
    answer('stopSampleAudio', () => {})
    answer('checkFftDataAvailable', () => false)
    answer('startGenFftData', ({ elementId }) => eventBus.fire(new AudioEvent({ fft: elementId })))
    selector = new MusicSelectorState().start({
      onSelected: ({ name }, cutStart) => log.push([name, cutStart]),
      onClose,
    })
    await until(() => !selector.isLoading)
    return () => selector.end()
  })

  test('that is left for another while it downloads stays folded, and is used from its start', async () => {
    await Promise.all([row(0).onTap(), row(1).onTap()])
    await expect.poll(() => row(1).isFold).toBe(false)
    expect([row(0).currentState, row(0).isFold]).toEqual([MusicState.Downloaded, true])
    await Promise.all([row(0).onUse(), row(0).onUse()])
    await expect.poll(() => log).toEqual([['清晨的湖', 0]])
  })

  test('that is no sound is removed, to be fetched again', async () => {
    answer('startGenFftData', refuse)
    await row(0).onTap()
    expect([log, row(0).currentState]).toEqual([['音乐下载失败'], MusicState.Cloud])
    expect(await localPath(row(0).music.url)).toBe('')
  })
})

test('a font that fails is not chosen and can be tried again', async () => {
  const load = vi.fn<() => Promise<object>>().mockImplementationOnce(refuse).mockResolvedValue({})
  vi.stubGlobal(
    'FontFace',
    class {
      load = load
    },
  )
  vi.stubGlobal('document', { fonts: new Set() })
  const editor = new EditTextViewState().start({ request: {}, onFinish() {}, onClose })
  await expect.poll(() => editor.fonts).toHaveLength(3)
  const font = editor.fonts[1]!
  await editor.chooseFont(font)
  expect([font.state, editor.textStyle.fontFamily]).toEqual([ResourceState.Cloud, undefined])
  await editor.chooseFont(font)
  expect([font.state, editor.textStyle.fontFamily]).toEqual([ResourceState.Downloaded, '站酷快乐体'])
})

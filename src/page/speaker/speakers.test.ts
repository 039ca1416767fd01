import { beforeEach, expect, test, vi } from 'vitest'
import { AudioPlugin } from '../../channel/audio_plugin'
import { eventBus } from '../../eventbus/event_bus'
import {
  AISpeakerAvailableResultEvent,
  AITtsCloneResultEvent,
  NewAISpeakerEvent,
  PushConnectedEvent,
} from '../../eventbus/events'
import type { MemoryPhone } from '../../host/memory/memory_phone'
import { AudioPlayerManager } from '../../manager/sound/audio_player_manager'
import { cachePath } from '../../manager/files/source_url'
import { AISpeaker } from '../../model/ai_speaker'
import { AISpeakerState } from '../../model/enum/ai_speaker_state'
import { Language } from '../../model/enum/named_enums'
import { AITtsCloneResult } from '../../model/job_result'
import type { JsonMap } from '../../model/json'
import { appNavigator } from '../../navigation/navigator'
import type { AnyPageState } from '../../navigation/page_state'
import { HttpErrorResponse } from '../../net/network'
import { BaseResponse } from '../../net/response/base_response'
import { answerRequests, newPhone, signIn } from '../../testing/account'
import { delivered } from '../../testing/delivery'
import { hearMessages } from '../../testing/messages'
import { startScreen } from '../../testing/screens'
import { RefreshState } from '../../widget/lists/refresh_state'
import { AISpeakerDetailPageState } from './detail/ai_speaker_detail_page_state'
import { EditAISpeakerPermissionPageState } from './detail/speaker_editor_states'
import { waitingTime } from './detail/training_states'
import { ProcessAudioPageState } from './import/process_audio_page_state'
import { AISpeakerListPageState } from './list/speaker_list_states'
import { UploadAISpeakerAudioPageState } from './training/single_clip_page_state'

let phone: MemoryPhone
let said: string[]

const voice = (id: string, more = {}) => ({ id, audioList: [], audioResourceList: [], ...more })
const address = { modelId: 'm', modelType: 2, speakerId: 'v' }

async function open<State extends AnyPageState>(state: State, args: State['args'], pop?: () => void) {
  startScreen(state, args, pop)
  await delivered()
  return state
}

/** Something that comes when the test says so. */
function later<T>() {
  let give!: (value: T) => void
  return { promise: new Promise<T>(resolve => (give = resolve)), give }
}

beforeEach(async () => {
  phone = await newPhone()
  phone.methods.set('audio player stop', () => {})
  await signIn('me')
  said = hearMessages()
  return () => {
    for (const route of appNavigator.open) appNavigator.remove(route)
    vi.useRealTimers()
    vi.restoreAllMocks()
  }
})

test('the directory recovers from a failure, and drops a page that a reload has overtaken', async () => {
  const slowPage = later<object>()
  const answers: Record<string, unknown> = { '/speaker/get_official_spks': () => slowPage.promise }
  const asked = answerRequests(answers)
  const list = await open(new AISpeakerListPageState(), { isFromHome: true, isFromSelector: false })
  expect(list.refreshState).toBe(RefreshState.ServerError)

  answers['/speaker/get_head_spks'] = { userSpeakers: [voice('mine')], officialSpeakers: [voice('first')] }
  await list.loadAISpeakers()
  const paging = list.official.loadMore()
  expect(asked.at(-1)!.body).toEqual({ page: 2, size: 30 })
  eventBus.fire(new NewAISpeakerEvent())
  await delivered()
  slowPage.give({ speakers: [voice('stale')] })
  await paging
  expect([...list.userSpeakers, ...list.official.items].map(({ id }) => id)).toEqual(['mine', 'first'])
  expect([list.refreshState, list.official.noMoreData]).toEqual([RefreshState.Visible, false])
})

test('the directory speaks of no lost connection once the server has refused it', async () => {
  const replies = [HttpErrorResponse.network, new BaseResponse(5000, '稍后再试')]
  answerRequests({ '/speaker/get_head_spks': () => replies.shift() })
  const list = await open(new AISpeakerListPageState(), { isFromHome: true, isFromSelector: false })
  expect(list.refreshState).toBe(RefreshState.Network)
  eventBus.fire(new PushConnectedEvent())
  await delivered()
  expect([replies, list.refreshState]).toEqual([[], RefreshState.Visible])
})

test('the directory stays as long as it is when a voice of one’s own is ready', async () => {
  const official = Array.from({ length: 70 }, (_, index) => voice(`v${index}`))
  answerRequests({
    '/speaker/get_head_spks': { userSpeakers: [], officialSpeakers: official.slice(0, 30) },
    '/speaker/get_official_spks': ({ page }: JsonMap) => ({
      speakers: official.slice(30 * (Number(page) - 1), 30 * Number(page)),
    }),
  })
  const list = await open(new AISpeakerListPageState(), { isFromHome: true, isFromSelector: false })
  await list.official.loadMore()
  expect(list.official.items).toHaveLength(60)
  eventBus.fire(new AISpeakerAvailableResultEvent())
  await delivered()
  expect([list.official.isLoading, list.official.items.length]).toEqual([false, 60])
})

test.each([
  [9004, AISpeakerState.Deleted],
  [9015, AISpeakerState.NoPermission],
  [1001, AISpeakerState.UnKnow],
])('a voice that is refused with %d says why', async (code, loadState) => {
  answerRequests({ '/speaker/get_spk': new BaseResponse(code, '') })
  expect((await open(new AISpeakerDetailPageState(), address)).loadState).toBe(loadState)
})

test('a voice’s page shows what is being saved, also once its editor has been left, and a refusal takes it back', async () => {
  const reply = later<unknown>()
  answerRequests({
    '/speaker/get_spk': { speaker: voice('v', { name: '小安' }) },
    '/speaker/set_spk_is_public': () => reply.promise,
  })
  const detail = await open(new AISpeakerDetailPageState(), address)
  const editor = await open(new EditAISpeakerPermissionPageState(), { speaker: detail.speaker! })
  editor.isPublic = true
  const saving = editor.finish()
  editor.end()
  expect(detail.speaker).toMatchObject({ name: '小安', isPublic: true })
  reply.give(new BaseResponse(1, '稍后再试'))
  await saving
  expect([detail.speaker!.isPublic, said]).toEqual([false, ['稍后再试']])
})

test('a voice that became public without a reply is never shown as private, and can be made private again', async () => {
  let isPublic: unknown = false
  const present = () => ({ speaker: voice('v', { isPublic }) })
  const answers: Record<string, unknown> = {
    '/speaker/get_spk': present,
    '/speaker/set_spk_is_public': (body: JsonMap) => {
      isPublic = body.isPublic
      return HttpErrorResponse.unexpected
    },
  }
  answerRequests(answers)
  const detail = await open(new AISpeakerDetailPageState(), address)
  const editor = await open(new EditAISpeakerPermissionPageState(), { speaker: detail.speaker! })
  answers['/speaker/get_spk'] = HttpErrorResponse.unexpected
  vi.useFakeTimers()
  editor.isPublic = true
  void editor.finish()
  await vi.advanceTimersByTimeAsync(2000)
  expect(said).toEqual([HttpErrorResponse.unexpected.msg])
  answers['/speaker/get_spk'] = present
  phone.setOnline(false)
  phone.setOnline(true)
  await vi.advanceTimersByTimeAsync(0)
  expect(detail.speaker!.isPublic).toBe(true)
  editor.isPublic = false
  void editor.finish()
  await vi.advanceTimersByTimeAsync(2000)
  expect([isPublic, detail.speaker!.isPublic]).toEqual([false, false])
})

test('a wait of more than an hour is told in whole hours', () => {
  expect([60, 61, 150, undefined].map(waitingTime)).toEqual(['60分钟', '1小时', '2小时', '5分钟'])
})

test('a failed training starts again when its tip closes, unless the page has gone with it', async () => {
  const asked = answerRequests({
    '/speaker/get_spk': { speaker: voice('v', { state: 'TrainCompletedWithError' }) },
  })
  const restarts = () => asked.filter(({ path }) => path === '/speaker/restart_gen_spk').length
  const detail = await open(new AISpeakerDetailPageState(), address)
  const tip = vi.spyOn(appNavigator, 'pushUntilClosed').mockResolvedValue(true)
  await detail.followTraining(detail.speaker!)
  expect(restarts()).toBe(1)
  tip.mockImplementation(async () => {
    detail.end()
    return true
  })
  await detail.followTraining(detail.speaker!)
  expect(restarts()).toBe(1)
})

async function openTraining(audioPath: string, more: Record<string, unknown>) {
  const audioResourceList = ['春天', '夏天'].map(text => ({ text, audio: { audioPath } }))
  const speaker = voice('v', { audioResourceList })
  const asked = answerRequests({
    '/speaker/get_waiting_audios_spk': { speaker, maxUploadAudioCount: 50 },
    '/speaker/edit_spk_res_audio': { speaker },
    ...more,
  })
  return { asked, training: await open(new UploadAISpeakerAudioPageState(), { speaker: new AISpeaker() }) }
}

test('a replaced clip loses its copy in the cache, and never a file that the server names', async () => {
  const precious = '/support/imported/audio/1_song.mp3'
  const { training } = await openTraining(precious, {})
  for (const path of [precious, cachePath(precious)]) await phone.files.write(path, new Blob(['x']))
  await training.editSpkResSpeaker('asr')
  expect([await phone.files.exists(precious), await phone.files.exists(cachePath(precious))]).toEqual([
    true,
    false,
  ])
})

test('a training that began as the connection was lost ends its page when that returns, and begins once', async () => {
  const { asked, training } = await openTraining('/clip.mp3', {
    '/speaker/start_gen_spk': HttpErrorResponse.unexpected,
    '/speaker/get_spk': () =>
      phone.isOnline ? { speaker: voice('v', { state: 'Training' }) } : HttpErrorResponse.network,
  })
  const leave = vi.spyOn(appNavigator, 'leaveFor').mockResolvedValue()
  phone.setOnline(false)
  await training.startSpeakerTrain()
  expect([said, leave.mock.calls.length]).toEqual([[HttpErrorResponse.unexpected.msg], 0])
  phone.setOnline(true)
  await expect.poll(() => leave.mock.calls.length).toBe(1)
  expect(asked.filter(({ path }) => path === '/speaker/start_gen_spk')).toHaveLength(1)
})

test('after a change of language without a reply the server’s new sentences are read', async () => {
  const { training } = await openTraining('d/clip', {})
  training.index = 1
  const speaker = voice('v', { audioResourceList: [{ text: 'spring' }] })
  answerRequests({ '/speaker/get_waiting_audios_spk': { speaker, maxUploadAudioCount: 20 } })
  await training.updateSpeakerTrainTextsLanguage(Language.EN)
  expect(training.sentence?.text).toBe('spring')
})

test('a clip that is recognised during a correction follows it, and one of another sentence, or a trial, leaves it alone', async () => {
  const correction = later<object>()
  const correct = '/speaker/edit_spk_res_audio_content'
  const { training, asked } = await openTraining('d/clip', { [correct]: () => correction.promise })
  const correcting = training.editSpkResSpeakerContent('春天来了')
  const attaching = training.editSpkResSpeaker('asr')
  await delivered()
  expect(asked.at(-1)!.path).toBe(correct)
  correction.give({ speaker: training.speaker!.toJson() })
  await Promise.all([correcting, attaching])
  expect(asked.at(-1)!.body).toMatchObject({ text: '春天', asrRequestId: 'asr' })

  const [spring] = training.speaker!.audioResourceList
  training.index = 1
  training.updateAsrContent({ isEditContent: true })
  training.content = '夏天'
  await training.loadAISpeaker()
  await training.editSpkResSpeaker('late', spring)
  expect([training.isEditContent, training.content]).toEqual([true, '夏天'])
})

test('a trial’s error is told, also before the reply; a lost trial can be asked for again', async () => {
  const reply = later<object>()
  const { training, asked } = await openTraining('d/clip', { '/speaker/try_spk_audio': () => reply.promise })
  const trials = () => asked.filter(({ path }) => path === '/speaker/try_spk_audio').length
  const first = training.trySpeakerAudio()
  eventBus.fire(new AITtsCloneResultEvent(AITtsCloneResult.of({ jobId: 'job', error: '声音太小' })))
  await delivered()
  reply.give({ tryJobId: 'job', tryCount: 1 })
  await first
  expect([said, appNavigator.open.length]).toEqual([['声音太小'], 0])

  vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval', 'Date'] })
  const lost = training.trySpeakerAudio()
  await delivered()
  await training.trySpeakerAudio()
  expect([trials(), appNavigator.open.length]).toEqual([2, 1])
  vi.advanceTimersByTime(181_000)
  await lost
  void training.trySpeakerAudio()
  expect(trials()).toBe(3)
})

const importArgs = {
  language: Language.ZH,
  audioPath: '/support/a.mp3',
  pcmPath: '/support/pcm',
  onAudioAvailable() {},
}

test('a converter that can’t be fetched ends the import', async () => {
  vi.spyOn(AudioPlugin, 'audioToChatPcm').mockRejectedValue(new Error('Failed to fetch'))
  const pop = vi.fn<() => void>()
  await open(new ProcessAudioPageState(), importArgs, pop)
  expect([said, pop.mock.calls.length]).toEqual([['处理音频出错'], 1])
})

test('a preview that was being cut while a handle moved, or another screen opened, is not played', async () => {
  await phone.files.write(importArgs.pcmPath, new Uint8Array(5 * 32_000))
  vi.spyOn(AudioPlugin, 'audioToChatPcm').mockResolvedValue(true)
  vi.spyOn(AudioPlugin, 'pcmToMp3AndGetInfo').mockResolvedValue({ duration: 5.1e6 })
  const cut = later<number>()
  const cutting = vi.spyOn(AudioPlugin, 'cutMp3WithEndAndGetInfo').mockReturnValue(cut.promise)
  const play = vi.spyOn(AudioPlayerManager, 'play').mockReturnValue()
  const editor = await open(new ProcessAudioPageState(), importArgs)

  const stale = editor.togglePreview()
  editor.move('start', 1e6)
  cut.give(5e6)
  await stale
  expect(play).not.toHaveBeenCalled()

  const isInFront = vi.spyOn(editor, 'isInFront', 'get').mockReturnValue(false)
  await editor.togglePreview()
  expect(play).not.toHaveBeenCalled()
  isInFront.mockReturnValue(true)
  await editor.togglePreview()
  expect([cutting.mock.lastCall!.slice(2), play.mock.calls.length]).toEqual([[5e6, 1e6], 1])
})

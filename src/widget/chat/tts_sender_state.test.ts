import { afterAll, beforeAll, beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { eventBus } from '../../eventbus/event_bus'
import { UseSpeakerInitResultEvent } from '../../eventbus/events'
import { PrefsAISpeakerSetting } from '../../manager/settings/prefs_ai_speaker_setting'
import type { AISpeaker } from '../../model/ai_speaker'
import { Audio } from '../../model/audio'
import { ChatGroup } from '../../model/chat_group'
import { AISpeakerType, AudioType } from '../../model/enum/enums'
import { MQTTMessageType } from '../../model/push_message'
import { User } from '../../model/user'
import { recordedVoice, type Voice } from '../../model/voice'
import { appNavigator } from '../../navigation/navigator'
import { HttpApi } from '../../net/http_api'
import { Network } from '../../net/network'
import { startTestApp } from '../../testing/app'
import { signInByCode } from '../../testing/sign_in'
import { until } from '../../testing/waiting'
import { installMessenger } from '../../utils/message'
import { PreferenceData } from '../../utils/preferences'
import { RobotWakeUpState } from '../audio/waiting_dialogs'
import { AISpeakerAudiosState } from './ai_speaker_audios_state'
import { SpeechDraft } from './speech_draft'
import { type TtsSenderArgs, TtsSenderDialogState } from './tts_sender_state'

let app: Awaited<ReturnType<typeof startTestApp>>
let userId: string
/** The first is awake and in use; the others sleep. */
let speakers: AISpeaker[]
let dialog: TtsSenderDialogState
let toasts: string[]
let confirmed: (Voice | undefined)[]
let closeWakeUpDialog: (() => void) | undefined

const clone = '/voice/tts_clone'

function open(args: Partial<TtsSenderArgs> = {}) {
  dialog?.end()
  dialog = new TtsSenderDialogState().start({ draft: new SpeechDraft(), ...args }, voice =>
    confirmed.push(voice),
  )
}
const type = (text: string, caret = text.length) => dialog.edit(text, caret)
function convert(text: string) {
  type(text)
  return dialog.startTextToSpeech()
}
const pushResult = (result: object) =>
  app.server.push(userId, MQTTMessageType.PushTextToSpeechClone, { audioPath: 'd/none', ...result })

/** A synthesis that the server accepts and never finishes. */
async function convertInVain(text: string, ttsCloneRequestId: string) {
  await app.server.reply({ path: clone, code: 0, data: { ttsCloneRequestId } })
  vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval', 'Date'] })
  const ended = convert(text)
  await until(() => vi.getTimerCount() > 0)
  return { ended }
}

beforeAll(async () => {
  app = await startTestApp({ speed: 50 })
  userId = (await signInByCode('composer@example.com')).id
  const reply = await HttpApi.getHeadSpeakers()
  speakers = reply.code === 0 ? reply.officialSpeakers : []
  await PrefsAISpeakerSetting.useAISpeaker(speakers[0]!)
  await until(() => PrefsAISpeakerSetting.currentSpeaker?.id === speakers[0]!.id)
  PrefsAISpeakerSetting.openWakeUpDialog = () => new Promise(resolve => (closeWakeUpDialog = resolve))
  PreferenceData.hasShowInAppReview.setVal(true)
})
afterAll(() => app.close())

beforeEach(() => {
  toasts = []
  confirmed = []
  closeWakeUpDialog = undefined
  installMessenger({ showSnackBar() {}, showToast: text => toasts.push(text) })
  PrefsAISpeakerSetting.setCurrentSpeaker(speakers[0]!)
  open()
  return () => {
    dialog.end()
    vi.useRealTimers()
    vi.restoreAllMocks()
  }
})

test('a text is trimmed, spoken once, and confirmed, also when the result overtakes the reply', async () => {
  await app.server.reply({ path: clone, performs: true, delayMs: 500 })
  const request = vi.spyOn(Network, 'request')
  const converted = convert(' 你好\n')
  await dialog.startTextToSpeech()
  dialog.confirm()
  await converted
  expect(dialog.draft.text).toBe('你好')
  dialog.confirm()
  expect(request.mock.calls.filter(([path]) => path === clone)).toHaveLength(1)
  expect(toasts).toEqual([])
  expect(confirmed).toMatchObject([
    {
      fields: { audioType: AudioType.AIClone, ttsCloneRequestId: expect.stringMatching(/./) },
      audio: { asrContent: '你好' },
    },
  ])
})

test('a changed text has no voice, even when it is changed back', async () => {
  await convert('你好')
  type('你好啊')
  type('你好')
  dialog.confirm()
  expect([confirmed, toasts]).toEqual([[], ['请将文字转语音或选择AI常用语']])
})

test('what cannot be spoken is not asked for', async () => {
  const request = vi.spyOn(Network, 'request').mockResolvedValue({ code: 1000, msg: '断网' })
  await convert('  ')
  await convert('字'.repeat(201))
  PreferenceData.aiSpeaker.setVal('')
  await convert('你好')
  expect(request).not.toHaveBeenCalled()

  open({ speaker: Object.assign(Object.create(speakers[0]!), { modelType: AISpeakerType.Speed }) })
  await convert('字'.repeat(200))
  expect(request.mock.calls).toEqual([
    ['/voice/tts_speed', { text: '字'.repeat(200), speakerId: speakers[0]!.id }],
  ])
  expect([dialog.isGenerating, toasts]).toEqual([false, ['文本字数超200字啦', '请选择AI语音机器人']])
})

test('a failed synthesis says why', async () => {
  const { ended } = await convertInVain('你好', 'failing')
  await pushResult({ ttsCloneRequestId: 'other', text: '你好' })
  await pushResult({ ttsCloneRequestId: 'failing', error: '包含敏感词' })
  await ended
  expect([dialog.isGenerating, dialog.preview, toasts]).toEqual([false, undefined, ['包含敏感词']])
})

test('a result after the time-out is still taken', async () => {
  const { ended } = await convertInVain('你好', 'late')
  vi.advanceTimersByTime(60_000)
  vi.useRealTimers()
  await ended
  expect([dialog.isGenerating, toasts]).toEqual([false, ['文字转AI语音超时']])
  await pushResult({ ttsCloneRequestId: 'late', text: '你好' })
  await expect.poll(() => dialog.preview?.fields.ttsCloneRequestId).toBe('late')
})

test('a phrase ends the wait, and is confirmed with its AI voice', async () => {
  const { ended } = await convertInVain('你好', 'given up')
  const [speaker] = speakers as [AISpeaker]
  dialog.choosePhrase(speaker, speaker.sampleAudio)
  vi.advanceTimersByTime(60_000)
  await ended
  expect([dialog.isGenerating, dialog.draft.text]).toEqual([false, speaker.sampleAudio.asrContent])
  dialog.confirm()
  expect(toasts).toEqual([])
  expect(confirmed[0]!.fields).toEqual({
    audioType: AudioType.AICommon,
    commonAudioId: speaker.sampleAudio.id,
    modelId: speaker.modelId,
    modelType: speaker.modelType,
    speakerId: speaker.id,
  })
})

test('a sleeping voice is woken and then speaks; another voice drops what it said', async () => {
  open({ speaker: speakers[1] })
  void convert('你好')
  await expect.poll(() => dialog.speakerChanges).toBe(1)
  closeWakeUpDialog!()
  await expect.poll(() => dialog.preview?.audio.asrContent).toBe('你好')
  await PrefsAISpeakerSetting.switchAISpeaker(speakers[0]!)
  await expect.poll(() => dialog.preview).toBeUndefined()
})

test('a voice that wakes before the reply and before its dialog leaves nobody waiting', async () => {
  await app.server.reply({ path: '/speaker/use_spk', performs: true, delayMs: 500 })
  open({ speaker: speakers[2] })
  void convert('你好')
  await expect.poll(() => dialog.preview?.audio.asrContent).toBe('你好')
  const pop = vi.fn<() => void>()
  new RobotWakeUpState().start({ speakerId: speakers[2]!.id }, pop).end()
  expect(pop).toHaveBeenCalledOnce()
})

test('a voice that wakes just as its dialog opens still speaks', async () => {
  // Such a dialog closes at once, before the change of voice has been heard.
  vi.spyOn(PrefsAISpeakerSetting, 'openWakeUpDialog').mockReturnValue(
    new Promise(close => onTestFinished(eventBus.on(UseSpeakerInitResultEvent, () => close()))),
  )
  await app.server.reply({ path: clone, code: 9003, msg: '正在休息' })
  void convert('你好')
  await expect.poll(() => dialog.preview?.audio.asrContent).toBe('你好')
})

test('a voice of which only a repeated request tells that it sleeps is woken, too', async () => {
  await app.server.reply({ path: clone, httpStatus: 502 })
  await app.server.reply({ path: clone, code: 9003, msg: '正在休息' })
  void convert('你好')
  await expect.poll(() => dialog.preview?.audio.asrContent, { timeout: 5000 }).toBe('你好')
  expect(toasts).toEqual([])
})

test.each([
  ['is refused', { code: 9016, msg: '已删除' }, ['已删除']],
  ['has no id', { code: 0, data: {} }, []],
  ['is closed by the user', { code: 0, data: { initRequestId: 'slow' } }, []],
])('a wake-up that %s ends the wait', async (_name, reply, said) => {
  await app.server.reply({ path: clone, code: 9003, msg: '正在休息' })
  await app.server.reply({ path: '/speaker/use_spk', ...reply })
  void convert('你好')
  await expect.poll(() => (closeWakeUpDialog?.(), dialog.isGenerating)).toBe(false)
  expect(toasts).toEqual(said)
})

test.each([
  ['was deleted', 9016],
  ['belongs to a closed account', 6300],
])('who speaks in a voice that %s is asked to choose another', async (_, code) => {
  await app.server.reply({ path: clone, code, msg: '不可用' })
  await convert('你好')
  await convert('你好')
  expect(toasts).toEqual(['请选择AI语音机器人'])
})

test('picked names stand after the "@" that was typed', async () => {
  const users = [User.of({ id: 'a', name: '张三' }), User.of({ id: 'all', name: '所有人' })]
  const push = vi.spyOn(appNavigator, 'push').mockResolvedValue(users as never)
  type('@')
  expect(push).not.toHaveBeenCalled()

  const chatGroup = new ChatGroup()
  open({ chatGroup })
  type('请看')
  type('请@看', 2)
  await expect.poll(() => dialog.draft).toMatchObject({ text: '请@张三@所有人看', caret: 8 })
  type('请@张三@看', 5)
  expect(push.mock.calls).toEqual([['/at_chat_group_user_selector', { chatGroup }]])
  await dialog.startTextToSpeech()
  expect(Object.fromEntries(dialog.preview!.atUsers)).toEqual({ a: '张三', all: '所有人' })
})

test('a dialog that was closed opens as it was, until its voice is confirmed or another is in use', async () => {
  const draft = new SpeechDraft()
  vi.spyOn(appNavigator, 'push').mockResolvedValue([User.of({ id: 'a', name: '张三' })] as never)
  open({ draft, isAtFriends: true })
  type('@')
  await expect.poll(() => draft.text).toBe('@张三')
  open({ draft })
  await dialog.startTextToSpeech()
  open({ draft })
  expect(dialog.preview?.audio.asrContent).toBe('@张三')

  PrefsAISpeakerSetting.setCurrentSpeaker(speakers[1]!)
  open({ draft })
  expect([dialog.preview, draft.text]).toEqual([undefined, '@张三'])
  PrefsAISpeakerSetting.setCurrentSpeaker(speakers[0]!)
  await dialog.startTextToSpeech()
  dialog.confirm()
  expect(Object.fromEntries(confirmed[0]!.atUsers)).toEqual({ a: '张三' })
  expect([draft.text, draft.voice, draft.atUsers.size]).toEqual(['', undefined, 0])
})

test('a recording that nobody took can be confirmed as it is, whichever AI voice is in use', async () => {
  const draft = new SpeechDraft()
  const recording = recordedVoice('job', Audio.of({ asrContent: '晚上见' }))
  await draft.sendVoiceOrKeep(recording, async () => false)
  open({ draft })
  await PrefsAISpeakerSetting.switchAISpeaker(speakers[1]!)
  await expect.poll(() => dialog.speakerChanges).toBe(1)
  dialog.confirm()
  expect(confirmed).toEqual([recording])
})

test('a voice is shared and saved as a file; one that cannot be fetched is neither', async () => {
  const given: unknown[] = []
  app.phone.methods.set('share shareFile', args => (given.push(args), ''))
  app.phone.methods.set('quorbel/audio saveAudio', args => (given.push(args), 'voice.wav'))
  await convert('../你好')
  const { audio } = dialog.preview!
  await dialog.shareAudio(audio)
  await dialog.saveAudio(audio)
  audio.audioPath = 'd/missing'
  await dialog.shareAudio(audio)
  await dialog.saveAudio(audio)
  const path = expect.stringMatching(/audio\/audio$/)
  expect(given).toEqual([{ path, title: '../你好' }, { audioPath: path }])
  expect(toasts).toEqual(['语音存储在voice.wav', expect.stringMatching(/./), toasts[1]])
})

test('phrases come without the sample, and at once the second time', async () => {
  const speaker = speakers[0]!
  const texts = ({ phrases }: AISpeakerAudiosState) => phrases.map(({ asrContent }) => asrContent)
  const first = new AISpeakerAudiosState().start({ speaker })
  await expect.poll(() => texts(first)).toContain('早上好！')
  expect(texts(first)).not.toContain(speaker.sampleAudio.asrContent)

  const request = vi.spyOn(Network, 'request').mockResolvedValue({ code: 1000, msg: '断网' })
  const second = new AISpeakerAudiosState().start({ speaker })
  await second.loadAISpeaker()
  expect(texts(second)).toEqual(texts(first))
  request.mockResolvedValue({ code: 0, msg: '', data: {} })
  await second.loadAISpeaker()
  expect(texts(second)).toEqual([])
})

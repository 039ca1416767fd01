import { beforeEach, describe, expect, onTestFinished, test, vi } from 'vitest'
import { eventBus } from '../../eventbus/event_bus'
import {
  AIStandInChatAutoReplyResultEvent,
  AIStandInSettingCheckKeyContentResultEvent,
  AudioStateChangeEvent,
  EditAIStandInEvent,
  PushConnectedEvent,
  RefreshAIStandInItemEvent,
  ResetAIStandInSettingDescAudioResultEvent,
  SetAIStandInSettingsResultEvent,
} from '../../eventbus/events'
import type { MemoryPhone } from '../../host/memory/memory_phone'
import { silenceForRecording } from '../../manager/sound/silence'
import { changeStandIn } from '../../manager/account/stand_in_changes'
import {
  AIStandInChat,
  AIStandInSession,
  AIStandInSetting,
  AIStandInSettingQuestion,
} from '../../model/ai_stand_in'
import { Audio } from '../../model/audio'
import { AIStandInSelectType } from '../../model/enum/stand_in_select_type'
import {
  AIStandInChatAutoReplyResult,
  AIStandInSettingCheckKeyContentResult,
  AIStandInSettingsResult,
  ResetAIStandInSettingDescAudioResult,
} from '../../model/job_result'
import { SimpleUser } from '../../model/user'
import { recordedVoice } from '../../model/voice'
import { appNavigator } from '../../navigation/navigator'
import type { AnyPageState } from '../../navigation/page_state'
import { HttpErrorResponse } from '../../net/network'
import { BaseResponse } from '../../net/response/base_response'
import { FailureCode } from '../../net/response/failure_code'
import { answerRequests, newPhone, signIn } from '../../testing/account'
import { useOwnClock } from '../../testing/clock'
import { hearMessages } from '../../testing/messages'
import { startScreen } from '../../testing/screens'
import { PreferenceData } from '../../utils/preferences'
import { AIStandInSettingPageState, AIStandInSettingSinglePageState } from './answers/answer_states'
import { CategoryAnswer } from './answers/category_answer'
import { AIStandInChatPageState } from './chat/ai_stand_in_chat_page_state'
import { Talk } from './chat/talk'
import { AIStandInListPageState } from './directory/ai_stand_in_list_page_state'
import { AIStandInSettingImagesPageState } from './own/images_page_state'
import { AudioDescEditorState, DescEditorState, NameEditorState } from './own/text_editor_states'
import { UserAIStandInPageState } from './own/user_ai_stand_in_page_state'

let phone: MemoryPhone
let said: string[]

const pass = (milliseconds = 0) => vi.advanceTimersByTimeAsync(milliseconds)
/** A reply that takes so many milliseconds. */
const slowly = (milliseconds: number, data: unknown) => () =>
  new Promise(resolve => setTimeout(resolve, milliseconds, data))

async function open<State extends AnyPageState>(state: State, args: State['args'], pop?: () => void) {
  startScreen(state, args, pop)
  await pass()
  return state
}

async function fire(event: object) {
  eventBus.fire(event)
  await pass()
}

const settingsResult = (result: object) =>
  fire(new SetAIStandInSettingsResultEvent(AIStandInSettingsResult.fromJson(result)))

beforeEach(async () => {
  phone = await newPhone()
  phone.methods.set('audio player stop', () => {})
  await signIn('me')
  said = hearMessages()
  useOwnClock()
  return () => {
    vi.useRealTimers()
    vi.restoreAllMocks()
  }
})

describe('answers', () => {
  const question = { key: '性格', option: ['开朗', '安静'], maxNum: 2, manualInput: true }
  const questions = {
    '/stand_in/get_setting_questions': {
      questions: [question, { ...question, key: '爱好' }],
      settings: { infos: { 性格: ['开朗', '慢热'] } },
    },
  }
  const verdict = (requestId: string, result: string, error = '') =>
    fire(
      new AIStandInSettingCheckKeyContentResultEvent(
        AIStandInSettingCheckKeyContentResult.of({ requestId, result, error }),
      ),
    )

  test.each([
    [{}, [], '', ''],
    [{ forceInput: true }, [], '', '请选择或填写性格'],
    [{ forceInput: true, manualInput: false }, [], '', '请选择性格'],
    [{}, ['开朗', '安静'], '', ''],
    [{}, ['开朗', '安静'], '慢热', '最多选择2项'],
    [{}, [], '安静', '当前选项中已经包含「安静」'],
  ])('a category %j with %j and "%s" objects: "%s"', (more, chosen, text, objection) => {
    const answer = new CategoryAnswer(AIStandInSettingQuestion.of({ ...question, ...more }), chosen)
    answer.text = text
    expect(answer.objection).toBe(objection)
  })

  test.each([
    ['a text that has passed before is saved', '话多', { 性格: '话多' }],
    ['an emptied field takes the earlier text away', '', {}],
  ])('%s', async (_, text, inputSetting) => {
    const asked = answerRequests({
      ...questions,
      '/stand_in/check_key_content': { cached: true },
      '/stand_in/set_1setting': { settings: { name: '小安' } },
    })
    const pop = vi.fn<() => void>()
    const editor = await open(new AIStandInSettingSinglePageState(), { settingKey: '性格' }, pop)
    editor.answer!.text = text
    await editor.finish()
    expect(asked.at(-1)!.body).toEqual({
      selectSetting: { 性格: ['开朗'] },
      inputSetting,
      inputSettingRequestIds: {},
    })
    expect(pop).toHaveBeenCalled()
  })

  test('a verdict counts before its reply and after the time-out, and stays with the step that was checked', async () => {
    answerRequests({ ...questions, '/stand_in/check_key_content': slowly(100, { requestId: 'check' }) })
    const form = await open(new AIStandInSettingPageState(), undefined)
    void form.checkStandInKeyContent()
    await verdict('other', 'No')
    await verdict('check', 'Yes')
    await pass(100)
    expect([form.step, said]).toEqual([1, []])

    form.answer!.text = '钓鱼'
    void form.checkStandInKeyContent()
    await pass(62_000)
    expect([form.isChecking, said]).toEqual([false, ['检测输入内容超时']])
    form.previous()
    await verdict('check', 'Yes')
    expect(form.step).toBe(0)
    expect(form.answers.map(({ accepted }) => accepted)).toEqual(['慢热', '钓鱼'])
  })

  test('an option that the server has renamed doesn’t stand in the way of another', () => {
    const category = AIStandInSettingQuestion.of({ ...question, maxNum: 1, manualInput: false })
    const answer = new CategoryAnswer(category, ['活泼'])
    answer.toggle('开朗')
    expect(answer.objection).toBe('')
  })

  test('an answer corrected during its check waits for its own, and a check that failed calls none wrong', async () => {
    answerRequests({ ...questions, '/stand_in/check_key_content': { requestId: 'check' } })
    const form = await open(new AIStandInSettingPageState(), undefined)
    form.answer!.text = '慢熟'
    void form.checkStandInKeyContent()
    await pass()
    form.answer!.text = '慢热'
    await verdict('check', 'Yes')
    expect([form.step, form.answer!.text]).toEqual([0, '慢热'])

    void form.checkStandInKeyContent()
    await pass()
    await verdict('check', '', '服务繁忙')
    expect([form.step, said]).toEqual([0, ['服务繁忙']])
  })

  test('a creation that fails or takes too long leaves the answers for another try', async () => {
    const asked = answerRequests({
      '/stand_in/get_setting_questions': { questions: [question] },
      '/stand_in/set_setting': {},
    })
    const form = await open(new AIStandInSettingPageState(), undefined)
    void form.checkStandInKeyContent()
    void form.checkStandInKeyContent()
    await pass(100_000)
    await settingsResult({ error: '创建失败' })
    void form.checkStandInKeyContent()
    await pass(100_000)
    expect([form.isSubmitting, said]).toEqual([true, ['创建失败']])
    await pass(21_000)
    await settingsResult({})
    expect([form.isSubmitting, said]).toEqual([false, ['创建失败', '创建AI分身超时']])
    expect(asked.filter(({ path }) => path === '/stand_in/set_setting')).toHaveLength(2)
  })

  test('a creation that ends after the questionnaire was left is made known, and opens nothing', async () => {
    answerRequests({
      '/stand_in/get_setting_questions': { questions: [question] },
      '/stand_in/set_setting': {},
    })
    const [heard, opened] = [vi.fn<() => void>(), vi.spyOn(appNavigator, 'pushReplacement')]
    onTestFinished(eventBus.on(EditAIStandInEvent, heard))
    const form = await open(new AIStandInSettingPageState(), undefined)
    void form.checkStandInKeyContent()
    await pass(1000)
    form.end()
    await settingsResult({})
    await pass(1000)
    expect([heard.mock.calls.length, opened.mock.calls, said]).toEqual([1, [], ['AI分身创建成功']])
  })
})

test('both generations can run at once, and what the server makes of another request is shown, too', async () => {
  answerRequests({
    '/stand_in/get_setting_detail': { settings: { name: '旧' } },
    '/stand_in/reset_setting_name_desc': slowly(100, { requestId: 'name' }),
    '/stand_in/reset_setting_desc_audio': { requestId: 'line' },
  })
  const own = await open(new UserAIStandInPageState(), undefined)
  void own.resetAIStandInSettingNameAndDesc()
  void own.resetAIStandInSettingsDescAudio()
  await settingsResult({ requestId: 'name', settings: { name: '新' } })
  await pass(100)
  const line = ResetAIStandInSettingDescAudioResult.of({
    requestId: 'line',
    descAudio: Audio.of({ id: 'a' }),
  })
  await fire(new ResetAIStandInSettingDescAudioResultEvent(line))
  expect(own.settings).toMatchObject({ name: '新', descAudio: { id: 'a' } })

  void own.resetAIStandInSettingNameAndDesc()
  await pass(100)
  await settingsResult({ requestId: 'other', settings: { name: '别的' } })
  expect([own.settings!.name, own.isResettingNameAndDesc]).toEqual(['别的', false])
})

test('an edit shows though its editor is left, is told to the other screens, and is taken back if it fails', async () => {
  const settings = { id: 'mine', name: '旧名', settingDesc: '喜欢安静，不爱说话的人' }
  answerRequests({
    '/stand_in/get_setting_detail': { settings },
    '/stand_in/set_setting_name': {},
    '/stand_in/set_setting_desc': {},
  })
  const heard = vi.fn<() => void>()
  onTestFinished(eventBus.on(EditAIStandInEvent, heard))
  const own = await open(new UserAIStandInPageState(), undefined)
  const edit = async (editor: NameEditorState | DescEditorState, text: string) => {
    editor.text = text
    void editor.finish()
    editor.end()
    await pass()
  }
  await edit(await open(new NameEditorState(), own.settings!), '新名')
  await edit(await open(new DescEditorState(), own.settings!), '喜欢热闹，话很多的一个人')
  const edited = { name: '新名', settingDesc: '喜欢热闹，话很多的一个人' }
  expect([own.settings, heard.mock.calls.length]).toMatchObject([edited, 0])
  await settingsResult({ settings: { ...settings, name: '新名' } })
  expect([own.settings, heard.mock.calls.length]).toMatchObject([edited, 1])
  await settingsResult({ error: '不能用' })
  expect([own.settings, said]).toMatchObject([{ ...settings, name: '新名' }, ['不能用']])
})

test('what comes too late for the screen that asked for it is shown by all others', async () => {
  PreferenceData.hasShowInAppReview.setVal(true)
  const settings = { id: 'mine', name: '旧名', descAudio: { asrContent: '你好' } }
  answerRequests({
    '/stand_in/get_setting_detail': { settings },
    '/stand_in/set_setting_name': {},
    '/stand_in/reset_setting_desc_audio': { requestId: 'line' },
  })
  const [left, own] = [
    await open(new UserAIStandInPageState(), undefined),
    await open(new UserAIStandInPageState(), undefined),
  ]
  void left.resetAIStandInSettingsDescAudio()
  const editor = await open(new NameEditorState(), settings)
  editor.text = '新名'
  void editor.finish()
  await pass(61_000)
  left.end()
  expect([own.settings!.name, said]).toEqual(['旧名', ['更新AI分身姓名超时']])
  await settingsResult({ settings: { ...settings, name: '新名' } })
  const line = ResetAIStandInSettingDescAudioResult.of({ descAudio: Audio.of({ asrContent: '早上好' }) })
  await fire(new ResetAIStandInSettingDescAudioResultEvent(line))
  expect([own.settings!.name, own.settings!.descAudio?.asrContent]).toEqual(['新名', '早上好'])
})

test('what is looked up late of a lost change undoes no newer one', async () => {
  const server = { id: 'mine', selectedImageLarge: 'old' }
  const detail = '/stand_in/get_setting_detail'
  answerRequests({ [detail]: { settings: server } })
  const own = await open(new UserAIStandInPageState(), undefined)
  const choose = (selectedImageLarge: string, code: number) =>
    changeStandIn('mine', { selectedImageLarge }, async () => {
      if (code === 0) Object.assign(server, { selectedImageLarge })
      return { code }
    })
  answerRequests({})
  await choose('lost', FailureCode.NoAnswer)
  answerRequests({ [detail]: () => slowly(1000, { settings: { ...server } })() })
  await fire(new PushConnectedEvent())
  void choose('new', 0)
  await pass(3000)
  expect(own.settings!.selectedImageLarge).toBe('new')
})

test('a result that was overtaken by the choice of a picture brings back no older one', async () => {
  PreferenceData.hasShowInAppReview.setVal(true)
  answerRequests({ '/stand_in/get_setting_detail': { settings: { id: 'mine', selectedImageLarge: 'old' } } })
  const own = await open(new UserAIStandInPageState(), undefined)
  const settings = AIStandInSetting.of({ id: 'mine', selectedImageLarge: 'new' })
  await changeStandIn('mine', { selectedImageLarge: 'new' }, async () => ({ code: 0, settings }))
  await settingsResult({ settings: { id: 'mine', name: '新名', selectedImageLarge: 'old' } })
  expect(own.settings).toMatchObject({ name: '新名', selectedImageLarge: 'new' })
  await pass(60_000)
  await settingsResult({ settings: { id: 'mine', selectedImageLarge: 'newest' } })
  expect(own.settings!.selectedImageLarge).toBe('newest')
})

test('a double tap on 删除图片 deletes one picture, not the next one too', async () => {
  const picture = (path: string) => ({ settings: { selectedImagePath: path } })
  const asked = answerRequests({
    '/stand_in/get_setting_detail': picture('shown'),
    '/stand_in/remove_setting_image': picture('next'),
  })
  const pictures = await open(new AIStandInSettingImagesPageState(), undefined)
  void pictures.removeAIStandInSettingImage()
  await pass(300)
  void pictures.removeAIStandInSettingImage()
  await pass(300)
  expect(asked.slice(1).map(({ body }) => body)).toEqual([{ image: 'shown' }])
  expect(pictures.selection.path).toBe('next')
})

test('the editors send nothing that is too short, too long or without a voice', async () => {
  const asked = answerRequests({})
  for (const name of ['安', '安'.repeat(16)])
    await (await open(new NameEditorState(), { id: 'mine', name })).finish()
  await (await open(new AudioDescEditorState(), { settings: new AIStandInSetting() })).finish()
  expect(said).toEqual(['请填写至少2个字', '最多填写15字', '请选择声音'])
  expect(asked.map(({ path }) => path)).toEqual(['/speaker/get_spk'])
})

test('a tab of the directory drops the reply of the one before, and announces its first four people', async () => {
  const users = (...ids: string[]) => ids.map(id => ({ id }))
  answerRequests({
    '/stand_in/get_recommend_users': slowly(100, { users: users('late'), settingList: [] }),
    '/stand_in/get_user_chated_users': {
      users: users('a', 'b', 'c', 'd', 'e'),
      settingList: [{ id: 'b', userId: 'b' }],
      noMoreData: true,
      lastScore: '',
    },
  })
  const events: RefreshAIStandInItemEvent[] = []
  onTestFinished(eventBus.on(RefreshAIStandInItemEvent, event => events.push(event)))
  const list = await open(new AIStandInListPageState(), {
    aiStandInSelectType: AIStandInSelectType.Recommend,
  })
  await list.select(AIStandInSelectType.UserChatedAIStandIn)
  await pass(100)
  expect(list.settingList.map(settings => list.ownerOf(settings)?.id)).toEqual(['b'])
  expect(events).toMatchObject([
    { selectType: AIStandInSelectType.UserChatedAIStandIn, users: users('a', 'b', 'c', 'd') },
  ])
})

test.each([
  ['a chat', () => open(new AIStandInChatPageState(), { chatUser: new SimpleUser(), sessionId: '' })],
  ['the questionnaire', () => open(new AIStandInSettingPageState(), undefined)],
])('that the server can’t be reached for %s is said once, and so is its refusal', async (_, openScreen) => {
  let reply = HttpErrorResponse.unexpected
  answerRequests(new Proxy({}, { get: () => reply }))
  await openScreen()
  await fire(new PushConnectedEvent())
  reply = new BaseResponse(13008, '对方还没有创建AI分身')
  for (const _return of [1, 2]) await fire(new PushConnectedEvent())
  expect(said).toEqual([HttpErrorResponse.unexpected.msg, reply.msg])
})

describe('a chat', () => {
  const args = { chatUser: SimpleUser.of({ id: 'her' }), sessionId: '' }
  const voice = recordedVoice('heard', new Audio())
  const loaded = (more = {}) => ({
    name: '',
    selectedImageLarge: '',
    descAudio: { id: 'opening' },
    session: { id: 's', userId: 'me', aiStandInUserId: 'her', ...more },
  })
  const idsOf = ({ talk }: AIStandInChatPageState) => talk!.session.chats.map(({ id }) => id)
  const answer = (id: string | undefined, isOver = false, senderId = 'her') => {
    const chat = id === undefined ? undefined : AIStandInChat.of({ id, senderId })
    return fire(new AIStandInChatAutoReplyResultEvent(AIStandInChatAutoReplyResult.of({ chat, isOver })))
  }
  function hearPlays() {
    const played: string[] = []
    onTestFinished(eventBus.on(AudioStateChangeEvent, ({ audioId }) => played.push(audioId)))
    return played
  }

  test.each([
    ['my voice to her stand-in', 'her', { senderId: 'me' }, false, [true, true, undefined]],
    ['the same after the end', 'her', { senderId: 'me' }, true, [true, false, undefined]],
    ['her stand-in’s answer', 'her', { senderId: 'her' }, false, [false, false, 'last']],
    ['her own word', 'her', { senderId: 'her', isManually: true }, false, [true, false, undefined]],
    ['my voice to my stand-in', 'me', { senderId: 'me', isManually: true }, false, [true, true, undefined]],
    ['my stand-in’s answer', 'me', { senderId: 'me' }, false, [false, false, 'last']],
    ['a visitor’s voice', 'me', { senderId: 'her' }, false, [false, false, 'last']],
  ])('side, waiting and what plays first: %s', (_, aiStandInUserId, last, isOver, expected) => {
    const chat = AIStandInChat.of({ id: 'last', ...last })
    const talk = new Talk(AIStandInSession.of({ aiStandInUserId, chats: [chat], isOver }), 'me')
    expect([talk.isAtRight(chat), talk.isWaitingAudio, talk.firstToPlay('opening')]).toEqual(expected)
  })

  test('answers that come early, twice, empty or from somebody else end up once and in order', async () => {
    answerRequests({
      '/stand_in/get_latest_session': slowly(100, loaded({ chats: [{ id: 'old', senderId: 'her' }] })),
      '/stand_in/add_session_chat': slowly(100, { chat: { id: 'question', senderId: 'me' } }),
    })
    const played = hearPlays()
    const chat = await open(new AIStandInChatPageState(), args)
    await answer('old')
    await answer('early')
    await pass(400)
    void chat.addAIAudioChat(voice)
    await answer('fast')
    await answer('fast')
    await answer(undefined)
    await answer('foreign', false, 'him')
    await pass(400)
    expect(idsOf(chat)).toEqual(['old', 'early', 'question', 'fast'])
    expect(played).toEqual(['earlychat', 'fastchat'])

    chat.toggleAutoPlay()
    await answer('goodbye', true)
    await answer('straggler')
    await pass(400)
    expect([chat.talk!.session.isOver, played.length]).toEqual([true, 2])
  })

  test('a voice whose reply was lost is found, and not offered again', async () => {
    const question = { id: 'question', senderId: 'me', audio: { asrContent: '在吗' } }
    answerRequests({
      '/stand_in/get_latest_session': loaded({ chats: [{ ...question, id: 'older' }] }),
      '/stand_in/get_session': loaded({ chats: [{ ...question, id: 'older' }, question] }),
      '/stand_in/add_session_chat': new BaseResponse(1001, ''),
    })
    const chat = await open(new AIStandInChatPageState(), args)
    const spoken = recordedVoice('heard', Audio.of({ asrContent: '在吗' }))
    expect(await chat.addAIAudioChat(spoken)).toBe(true)
    expect([idsOf(chat), said]).toEqual([['older', 'question'], []])
  })

  test('a voice that arrived as the connection was lost stands before its answer, and leaves the composer', async () => {
    const answers: Record<string, unknown> = {
      '/stand_in/get_latest_session': loaded(),
      '/stand_in/add_session_chat': HttpErrorResponse.unexpected,
    }
    answerRequests(answers)
    const chat = await open(new AIStandInChatPageState(), args)
    const spoken = recordedVoice('heard', Audio.of({ asrContent: '在吗' }))
    await chat.draft.sendOrKeep('在吗', () => chat.addAIAudioChat(spoken))
    expect([chat.draft.text, said.length]).toEqual(['在吗', 1])

    const question = { id: 'question', senderId: 'me', audio: { asrContent: '在吗' } }
    answers['/stand_in/get_session'] = loaded({ chats: [question] })
    await answer('answer')
    await fire(new PushConnectedEvent())
    expect([idsOf(chat), chat.draft.text]).toEqual([['question', 'answer'], ''])
  })

  test('an old session takes no answers, and a chat that was left neither plays nor asks for a stand-in', async () => {
    answerRequests({
      '/stand_in/get_session': loaded({ isOver: true }),
      '/stand_in/is_set_setting': slowly(100, false),
    })
    const played = hearPlays()
    const push = vi.spyOn(appNavigator, 'push').mockResolvedValue(undefined)
    const chat = await open(new AIStandInChatPageState(), { ...args, sessionId: 's' })
    await answer('new')
    chat.end()
    await pass(400)
    expect([idsOf(chat), played, push.mock.calls]).toEqual([[], [], []])
  })

  test('a covered chat begins no voice, keeps the answers that come, and plays again once it is uncovered', async () => {
    answerRequests({ '/stand_in/get_latest_session': loaded() })
    const played = hearPlays()
    const chat = await open(new AIStandInChatPageState(), args)
    chat.didPushNext()
    await pass(400)
    await answer('unheard')
    await pass(400)
    expect(played).toEqual([])

    chat.didPopNext()
    await answer('heard')
    await pass(400)
    expect([idsOf(chat), played]).toEqual([['unheard', 'heard'], ['heardchat']])
  })

  test('an answer doesn’t speak into a recording', async () => {
    answerRequests({ '/stand_in/get_latest_session': loaded({ chats: [{ id: 'old', senderId: 'me' }] }) })
    const played = hearPlays()
    await open(new AIStandInChatPageState(), args)
    const endRecording = silenceForRecording()
    await answer('during')
    await pass(400)
    endRecording()
    await answer('after')
    await pass(400)
    expect(played).toEqual(['afterchat'])
  })

  test('a chat that was opened offline goes on when the connection returns, or when one comes back to it', async () => {
    const path = '/stand_in/get_latest_session'
    const answers: Record<string, unknown> = { [path]: new BaseResponse(1000, '似乎与网络断开了') }
    answerRequests(answers)
    phone.setOnline(false)
    const [left, first, second] = [
      await open(new AIStandInChatPageState(), args),
      await open(new AIStandInChatPageState(), args),
      await open(new AIStandInChatPageState(), args),
    ]
    left.end()
    answers[path] = loaded()
    second.didPopNext()
    await pass()
    expect([first, second].map(({ talk }) => talk?.session.id)).toEqual([undefined, 's'])
    phone.setOnline(true)
    await pass()
    expect([left, first].map(({ talk }) => talk?.session.id)).toEqual([undefined, 's'])
    expect(said).toHaveLength(3)
  })

  test('a live chat knows what was said and ended in its session when that was opened from its history', async () => {
    answerRequests({
      '/stand_in/get_latest_session': () => loaded({ chats: [] }),
      '/stand_in/get_session': () => loaded({ chats: [] }),
      '/stand_in/add_session_chat': { chat: { id: 'question', senderId: 'me' } },
      '/stand_in/manully_end': {},
    })
    const live = await open(new AIStandInChatPageState(), args)
    live.didPushNext()
    const again = await open(new AIStandInChatPageState(), { ...args, sessionId: 's' })
    await again.addAIAudioChat(voice)
    await answer('answer')
    await again.manullyEndAIStandInSession()
    again.end()
    live.didPopNext()
    await pass()
    expect([idsOf(live), live.talk!.session.isOver]).toEqual([['question', 'answer'], true])
  })

  test('the owner who ends a visit to his stand-in reads that he did, also when he opens it again', async () => {
    const visit = { userId: 'her', aiStandInUserId: 'me' }
    answerRequests({ '/stand_in/get_session': () => loaded(visit), '/stand_in/manully_end': {} })
    const openVisit = () => open(new AIStandInChatPageState(), { ...args, sessionId: 's' })
    const chat = await openVisit()
    expect(chat.talk!.isEndedByMe).toBe(false)
    await chat.manullyEndAIStandInSession()
    expect([chat, await openVisit()].map(({ talk }) => talk!.isEndedByMe)).toEqual([true, true])
  })

  test('a stand-in without an opening line can be talked to', async () => {
    answerRequests({ '/stand_in/get_latest_session': { ...loaded(), descAudio: null } })
    const played = hearPlays()
    const chat = await open(new AIStandInChatPageState(), args)
    await pass(400)
    expect([chat.talk?.session.id, played]).toEqual(['s', []])
  })

  test('a failed check asks for nothing, but a send that lacks a stand-in does', async () => {
    answerRequests({
      '/stand_in/get_latest_session': loaded(),
      '/stand_in/add_session_chat': new BaseResponse(13005, '没有分身'),
    })
    const push = vi.spyOn(appNavigator, 'push').mockResolvedValue(undefined)
    const chat = await open(new AIStandInChatPageState(), args)
    expect(push).not.toHaveBeenCalled()
    await chat.addAIAudioChat(voice)
    expect([push.mock.lastCall?.[0], said]).toEqual(['/aiStandInSettingTipDialog', []])
  })
})

import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { eventBus } from '../../../eventbus/event_bus'
import { AIActorAvatarResultEvent } from '../../../eventbus/events'
import { upload } from '../../../manager/files/upload'
import { account } from '../../../model/account'
import { AISpeaker } from '../../../model/ai_speaker'
import { AIActorAvatarResult } from '../../../model/job_result'
import type { JsonMap } from '../../../model/json'
import { appNavigator } from '../../../navigation/navigator'
import { type AnyPageState, page, PageState } from '../../../navigation/page_state'
import { routeKinds } from '../../../navigation/route_kinds'
import { HttpApi } from '../../../net/http_api'
import { HttpErrorResponse } from '../../../net/network'
import { BaseResponse } from '../../../net/response/base_response'
import { answerRequests, newPhone, signIn } from '../../../testing/account'
import { hearMessages } from '../../../testing/messages'
import { soon } from '../../../testing/waiting'
import { type ActorFormState, AddAIActorPageState, EditAIActorPageState } from './actor_form_state'

const speaker = AISpeaker.of({ modelId: 'model', modelType: 1, id: 'voice' })
const actor = {
  id: 'actor',
  name: '王老师 ',
  brief: '教数学',
  systemPrompt: '你是老师',
  descAudio: { asrContent: '上课' },
}

let said: string[]
let answers: Record<string, unknown>
let asked: ReturnType<typeof answerRequests>

beforeEach(async () => {
  await newPhone()
  await signIn('me')
  vi.useFakeTimers()
  said = hearMessages()
  answers = {
    '/actor/create_actor_avatar': { requestId: 'job' },
    '/actor/get_actor': { actor },
    '/user/get_publish_permission': { requestId: 'grant' },
    '/actor/update_actor': { actor, ttsCloneRequestId: 'speech' },
  }
  asked = answerRequests(answers)
})
afterEach(() => {
  vi.useRealTimers()
  vi.restoreAllMocks()
})

class Plain extends PageState {}
const route = (State: new () => AnyPageState) => ({
  kind: routeKinds.instant,
  load: async () => page(State, () => null),
})
const openRoutes = () => appNavigator.open.map(({ name }) => name)

/** Over the directory, or a chat above that. */
async function openEditForm({ fromChatWith = '' } = {}) {
  const [plain, form] = [route(Plain), route(EditAIActorPageState)]
  appNavigator.install(
    {
      '/ai_actor_list': plain,
      '/user_ai_actor_list': plain,
      '/ai_actor_chat': plain,
      '/edit_ai_actor': form,
    },
    '/ai_actor_list',
  )
  void appNavigator.pushAlone('/ai_actor_list')
  await vi.advanceTimersByTimeAsync(0)
  if (fromChatWith) void appNavigator.push('/ai_actor_chat', { actorId: fromChatWith, audioDescTtsJobId: '' })
  await vi.advanceTimersByTimeAsync(0)
  void appNavigator.push('/edit_ai_actor', { actorId: 'actor' })
  await vi.advanceTimersByTimeAsync(0)
  const state = appNavigator.top!.state as EditAIActorPageState
  onTestFinished(() => state.end())
  state.selectedSpeaker = speaker
  return state
}

const deliver = (...pictures: string[]) =>
  eventBus.fire(
    new AIActorAvatarResultEvent(AIActorAvatarResult.of({ requestId: 'job', result: pictures.map(btoa) })),
  )
const textOf = (portrait?: { bytes: Uint8Array }) => portrait && new TextDecoder().decode(portrait.bytes)

/** The result comes before the reply. */
async function generate({ portraits }: ActorFormState, ...pictures: string[]) {
  portraits.prompt = '老师'
  const job = portraits.createAIActorAvatar()
  deliver(...pictures)
  await job
}

test('a new actor is asked for what is missing, from the top down, and keeps all after a failure', async () => {
  const form = new AddAIActorPageState().start({})
  onTestFinished(() => form.end())
  vi.spyOn(upload, 'picture')
    .mockResolvedValueOnce(undefined)
    .mockResolvedValue({ key: 'key', requestId: 'grant' })
  answers['/actor/create_actor'] = new BaseResponse(1, '名称不可用')
  await form.submit()
  await generate(form, 'a')
  await form.submit()
  form.selectedSpeaker = speaker
  for (const key of ['name', 'audioDesc', 'systemPrompt', 'brief'] as const) {
    await form.submit()
    form.write(key, ' ')
  }
  await form.submit()
  await Promise.all([form.submit(), form.submit()])
  expect(said).toEqual([
    '请添加你的角色形象',
    '请选择你的角色声音',
    '请填写你的角色昵称',
    '请填写你的角色语音开场白',
    '请填写你的角色设定',
    '请填写你的角色对外简介',
    '上传角色形象失败',
    '名称不可用',
  ])
})

const lost = HttpErrorResponse.unexpected
test.each([
  ['a lost reply', [lost]],
  ['two lost replies', [lost, lost]],
  ['a lost reply and some trouble at the server', [lost, new BaseResponse(5000, '服务器开小差了')]],
])('after %s there is one actor, as it was last described', async (_, failures) => {
  const form = new AddAIActorPageState().start({})
  onTestFinished(() => form.end())
  let grants = 0
  vi.spyOn(upload, 'picture').mockImplementation(async () => ({ key: 'key', requestId: `${++grants}` }))
  vi.spyOn(appNavigator, 'prefetch').mockResolvedValue(undefined)
  const leave = vi.spyOn(appNavigator, 'leaveFor').mockResolvedValue(undefined)
  const actors = new Map<unknown, JsonMap>()
  answers['/actor/get_user_actors'] = () => ({ actors: [...actors.values()] })
  answers['/actor/create_actor'] = ({ requestId, name }: JsonMap) => {
    const isNew = !actors.has(requestId)
    if (isNew) actors.set(requestId, { id: `made with ${String(requestId)}`, name })
    return failures.shift() ?? new BaseResponse(6011, '请勿重复提交')
  }
  answers['/actor/update_actor'] = ({ actorId, name }: JsonMap) => {
    const made = [...actors.values()].find(({ id }) => id === actorId)!
    return { actor: Object.assign(made, { name }), ttsCloneRequestId: 'speech' }
  }
  await generate(form, 'a')
  form.selectedSpeaker = speaker
  for (const key of ['name', 'audioDesc', 'systemPrompt', 'brief'] as const) form.write(key, '王老师')
  for (const name of ['王老师', '李老师']) {
    form.write('name', name)
    void form.submit()
    await vi.advanceTimersByTimeAsync(2000)
    if (leave.mock.calls.length) break
  }
  expect([...actors.values()]).toEqual([{ id: 'made with 1', name: form.texts.name }])
  expect(leave.mock.lastCall?.[2]).toMatchObject({ actorId: 'made with 1' })
})

test('an edit keeps the portrait, and the chat replaces the form with whatever lies above it', async () => {
  const form = await openEditForm()
  await generate(form, 'a')
  void appNavigator.push('/user_ai_actor_list')
  await form.submit()
  await vi.advanceTimersByTimeAsync(0)
  expect(asked.at(-1)!.body).toMatchObject({
    avatar: '',
    requestId: 'grant',
    name: '王老师',
    audioDesc: '上课',
    isPublic: false,
  })
  expect(openRoutes()).toEqual(['/ai_actor_list', '/ai_actor_chat'])
  expect(appNavigator.top!.args).toEqual({ actorId: 'actor', audioDescTtsJobId: 'speech' })
})

test.each([
  ['actor', ['speech']],
  ['other', ['', 'speech']],
])('an edit from the chat with %s leaves one chat with the actor', async (fromChatWith, jobs) => {
  const form = await openEditForm({ fromChatWith })
  await form.submit()
  await vi.advanceTimersByTimeAsync(0)
  const chats = appNavigator.open.slice(1).map(({ args }) => args as { audioDescTtsJobId: string })
  expect(chats.map(({ audioDescTtsJobId }) => audioDescTtsJobId)).toEqual(jobs)
})

test('a second edit keeps the first, which is still on its way, and what is entered before it has loaded', async () => {
  answers['/user/get_publish_permission'] = () =>
    new Promise(resolve => setTimeout(resolve, 100, { requestId: 'grant' }))
  const first = await openEditForm()
  first.write('systemPrompt', '你是校长')
  const saving = first.submit()
  first.pop()
  const second = new EditAIActorPageState().start({ actorId: 'actor' })
  onTestFinished(() => second.end())
  second.write('name', '李老师')
  await vi.advanceTimersByTimeAsync(0)
  const savingAgain = second.submit()
  await vi.advanceTimersByTimeAsync(200)
  await Promise.all([saving, savingAgain])
  const sent = asked.filter(({ path }) => path === '/actor/update_actor').map(({ body }) => body)
  expect(sent.map(({ name, systemPrompt, audioDesc }) => [name, systemPrompt, audioDesc])).toEqual([
    ['王老师', '你是校长', '上课'],
    ['李老师', '你是校长', '上课'],
  ])
})

test('a form that was left while it saved opens nothing', async () => {
  const form = await openEditForm()
  const saved = form.submit()
  form.pop()
  await saved
  await vi.advanceTimersByTimeAsync(0)
  expect(openRoutes()).toEqual(['/ai_actor_list'])
  expect(said).toEqual(['编辑成功'])
})

test('a save that is answered after a sign-out says nothing', async () => {
  const form = await openEditForm()
  let isSignedIn = true
  vi.spyOn(account, 'watch').mockReturnValue(() => isSignedIn)
  vi.spyOn(HttpApi, 'updateActor').mockImplementation(async () => {
    isSignedIn = false
    return new BaseResponse(1, '网络似乎断开啦') as never
  })
  await form.submit()
  expect([isSignedIn, said]).toEqual([false, []])
})

test('the chosen portrait stays chosen while others come or are removed', async () => {
  const form = await openEditForm()
  const { portraits } = form
  await generate(form, 'a', 'b', 'c', 'd')
  portraits.select(2)
  await generate(form, 'e')
  const chosen = [0, 0, 1, 1, 0].map(index => {
    portraits.remove(index)
    return textOf(portraits.selected)
  })
  expect(chosen).toEqual(['b', 'b', 'c', 'c', undefined])
  expect(portraits.selectedAvatarIndex).toBe(-1)
})

test('portraits that come after the time-out are still taken', async () => {
  const { portraits } = await openEditForm()
  await portraits.createAIActorAvatar()
  portraits.prompt = ' '
  void portraits.createAIActorAvatar()
  await vi.advanceTimersByTimeAsync(61_000)
  expect(said).toEqual(['请描述你的角色形象', '生成角色形象超时'])
  expect(portraits.isGeneratingAvatar).toBe(false)
  deliver('a', 'b')
  await soon(() => expect(portraits.avatarImages.map(textOf)).toEqual(['b', 'a']))
})

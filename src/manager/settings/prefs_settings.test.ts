import { beforeEach, expect, test, vi } from 'vitest'
import { answerRequests, newPhone, signIn } from '../../testing/account'
import { eventBus } from '../../eventbus/event_bus'
import {
  ChangeSpeakerEvent,
  ChatSettingSynchronizedEvent,
  PushConnectedEvent,
  UseSpeakerInitResultEvent,
} from '../../eventbus/events'
import type { MemoryPhone } from '../../host/memory/memory_phone'
import { AISpeaker } from '../../model/ai_speaker'
import { UseSpeakerInitResult } from '../../model/job_result'
import { HttpErrorResponse } from '../../net/network'
import { BaseResponse } from '../../net/response/base_response'
import { hearMessages } from '../../testing/messages'
import { eventsDelivered } from '../../testing/waiting'
import { PreferenceData } from '../../utils/preferences'
import { PrefsAISpeakerSetting, speakerChanges } from './prefs_ai_speaker_setting'
import { chatSwitches, PrefsChatSetting } from './prefs_chat_setting'
import { PrefsMediaSetting } from './prefs_media_setting'
import { PrefsMessageSetting } from './prefs_message_setting'
import { PrefsPlayerSetting } from './prefs_player_setting'

const refused = new BaseResponse(5000, '忙')
let phone: MemoryPhone
let said: string[]

beforeEach(async () => {
  phone = await newPhone()
  said = hearMessages()
  await signIn('zhang')
})

/** Answers once `reply` is called. */
function later(data: unknown) {
  let reply = () => {}
  const answer = new Promise(resolve => (reply = () => resolve(data)))
  return { answer: () => answer, reply: () => reply() }
}

const voice = (id: string) => AISpeaker.of({ id, modelId: `model of ${id}`, modelType: 1, name: id })

test('conversation settings come from the server once, and then from the phone', async () => {
  const ids = (id: string) => ({ sessionIds: [id] })
  const answers: Record<string, unknown> = {
    '/chat_setting/get_hide_nickname': ids('g'),
    '/chat_setting/get_do_not_disturb': ids('d'),
    '/chat_setting/get_top': refused,
  }
  const asked = answerRequests(answers)
  await PrefsChatSetting.syncChatSetting()
  expect(said).toEqual(['同步聊天设置失败'])
  expect(PrefsChatSetting.chatSessionHideNicknameIds).toEqual([])

  answers['/chat_setting/get_top'] = ids('t')
  const isSynchronized = new Promise(resolve => {
    eventBus.on(ChatSettingSynchronizedEvent, () => resolve(PrefsChatSetting.chatSessionTopIds))
  })
  await PrefsChatSetting.syncChatSetting()
  expect(await isSynchronized).toEqual(['t'])
  const requests = asked.length
  // What a screen changes is there after a restart.
  PreferenceData.saveChatSessionTopIds(['t', 'u'])
  await PrefsChatSetting.syncChatSetting()
  expect(asked).toHaveLength(requests)
  expect(PrefsChatSetting.chatSessionTopIds).toEqual(['t', 'u'])
})

test('a conversation is pinned once, when the server agrees, and only for the account that asked', async () => {
  const late = later({})
  const asked = answerRequests({
    '/chat_setting/set_top': {},
    '/chat_setting/set_do_not_disturb': refused,
    '/chat_setting/hide_nickname': late.answer,
  })
  await Promise.all(['a', 'b', 'a'].map(id => chatSwitches.top.change(true, id)))
  await chatSwitches.top.change(false, 'b')
  expect(asked.at(-1)!.body).toEqual({ sessionId: 'b', top: 0 })
  expect(PrefsChatSetting.chatSessionTopIds).toEqual(['a'])
  expect(PreferenceData.chatSessionTopIds.getValue()).toEqual(['a'])

  await chatSwitches.doNotDisturb.change(true, 'a')
  expect([said, PrefsChatSetting.chatSessionDoNotDisturbIds]).toEqual([['忙'], []])

  const hiding = chatSwitches.hideNickname.change(true, 'g')
  await signIn('li')
  late.reply()
  await hiding
  expect(PrefsChatSetting.chatSessionHideNicknameIds).toEqual([])
})

test('a conversation that was pinned without a reply is shown as pinned', async () => {
  const [none, pinned] = [{ sessionIds: [] }, { sessionIds: ['a'] }]
  answerRequests({
    '/chat_setting/set_top': HttpErrorResponse.unexpected,
    '/chat_setting/get_hide_nickname': none,
    '/chat_setting/get_do_not_disturb': none,
    '/chat_setting/get_top': pinned,
  })
  await chatSwitches.top.change(true, 'a')
  expect([PrefsChatSetting.chatSessionTopIds, said]).toEqual([['a'], []])
})

test('post and message settings are kept whole or not at all', async () => {
  const mediaSetting: Record<string, number> = {
    allowNotFriendComment: 0,
    allowNotFriendLike: 2,
    allowNotFriendLikeComment: 1,
    maxMediaComment: 5,
    maxMediaLike: 6,
  }
  answerRequests({
    '/media_setting/get_media_setting': () => mediaSetting,
    '/message_setting/get_message_setting': { showInAppNotification: 0, showNotificationDetail: 1 },
  })
  await PrefsMediaSetting.syncMediaSetting()
  expect(said).toEqual(['同步动态设置失败'])
  expect(PrefsMediaSetting).toMatchObject({ allowNotFriendCommentMedia: true, maxMediaComment: 1000 })

  mediaSetting.maxMediaCommentLike = 7
  await PrefsMediaSetting.syncMediaSetting()
  await PrefsMessageSetting.syncMessageSetting()
  expect(PrefsMediaSetting).toMatchObject({
    allowNotFriendCommentMedia: false,
    allowNotFriendLikeMedia: false,
    allowNotFriendLikeMediaComment: true,
    maxMediaComment: 5,
    maxMediaLike: 6,
    maxMediaCommentLike: 7,
  })
  expect(PrefsMessageSetting).toMatchObject({ showInAppNotification: false, showNotificationDetail: true })
})

test('nothing of one account reaches the next, however late its replies come', async () => {
  const [speaker, setting, ids] = [
    later({ speaker: voice('of zhang').toJson() }),
    later({ showInAppNotification: 0, showNotificationDetail: 0 }),
    later({ sessionIds: ['of zhang'] }),
  ]
  PrefsAISpeakerSetting.setCurrentSpeaker(voice('earlier'))
  answerRequests({
    '/speaker/in_use_spk': speaker!.answer,
    '/message_setting/get_message_setting': setting!.answer,
    '/chat_setting/get_hide_nickname': ids!.answer,
  })
  const syncAll = () =>
    Promise.all([
      PrefsAISpeakerSetting.syncAISpeakerSetting(),
      PrefsMessageSetting.syncMessageSetting(),
      PrefsChatSetting.syncChatSetting(),
    ])
  const ofZhang = syncAll()
  await signIn('li')
  // The server names no voice for this user.
  const asked = answerRequests({ '/speaker/in_use_spk': {} })
  await syncAll()
  expect(asked).toHaveLength(3)
  for (const { reply } of [speaker!, setting!, ids!]) reply()
  await ofZhang
  expect(PrefsAISpeakerSetting.currentSpeaker).toBeUndefined()
  expect(PrefsMessageSetting.showInAppNotification).toBe(true)
  expect(PrefsChatSetting.chatSessionHideNicknameIds).toEqual([])
  expect(PreferenceData.isMessageSettingSync.getValue()).toBe(false)
})

test('a voice that wakes after another one was taken isn’t used', async () => {
  answerRequests({ '/speaker/use_spk': { initRequestId: 'job a' }, '/speaker/switch_spk': {} })
  await PrefsAISpeakerSetting.useAISpeaker(voice('a'))
  await PrefsAISpeakerSetting.switchAISpeaker(voice('b'))
  eventBus.fire(new UseSpeakerInitResultEvent(UseSpeakerInitResult.of({ initRequestId: 'job a' })))
  await eventsDelivered()
  expect(PrefsAISpeakerSetting.currentSpeaker?.speakerId).toBe('b')
})

test('a voice that has to be woken is taken when its own result comes', async () => {
  const changes: string[] = []
  const cancel = eventBus.on(ChangeSpeakerEvent, ({ speaker }) => changes.push(speaker.speakerId))
  const finish = async (initRequestId: string, error = '') => {
    eventBus.fire(new UseSpeakerInitResultEvent(UseSpeakerInitResult.of({ initRequestId, error })))
    await eventsDelivered()
  }
  const openDialog = vi.spyOn(PrefsAISpeakerSetting, 'openWakeUpDialog')
  const use = async (id: string, initRequestId: string) => {
    answerRequests({ '/speaker/use_spk': { initRequestId }, '/speaker/switch_spk': {} })
    await PrefsAISpeakerSetting.useAISpeaker(voice(id))
  }
  const inUse = () => PrefsAISpeakerSetting.currentSpeaker?.speakerId

  await use('a', '')
  await finish('')
  expect(openDialog).not.toHaveBeenCalled()
  await use('b', 'job b')
  await use('c', 'job c')
  expect(openDialog).toHaveBeenLastCalledWith('c')
  await finish('job b')
  expect(inUse()).toBeUndefined()
  await finish('job c')
  expect(inUse()).toBe('c')
  await use('d', 'job d')
  await finish('job d', '唤醒失败')
  await use('e', 'job e')
  await signIn('li')
  await finish('job e')
  expect(inUse()).toBeUndefined()
  await PrefsAISpeakerSetting.switchAISpeaker(voice('f'))
  await finish('')
  cancel()
  expect(changes).toEqual(['c', 'f'])
  expect(said).toEqual(['唤醒失败'])
  expect(JSON.parse(PreferenceData.aiSpeaker.getValue())).toMatchObject({ id: 'f' })
})

test('the voice that was chosen last is in use, however late the replies before it come', async () => {
  const [fetched, first] = [later({ speaker: voice('old').toJson() }), later({})]
  answerRequests({
    '/speaker/in_use_spk': fetched.answer,
    '/speaker/switch_spk': ({ speakerId }: { speakerId: string }) =>
      speakerId === 'first' ? first.answer() : {},
  })
  const synchronising = PrefsAISpeakerSetting.syncAISpeakerSetting()
  const switching = ['first', 'last'].map(id => PrefsAISpeakerSetting.switchAISpeaker(voice(id)))
  await eventsDelivered()
  first.reply()
  await Promise.all(switching)
  answerRequests({ '/speaker/in_use_spk': { speaker: voice('last').toJson() } })
  fetched.reply()
  await synchronising
  expect(PrefsAISpeakerSetting.currentSpeaker?.speakerId).toBe('last')
})

test('whoever has chosen no voice yet is asked for it once at each start', async () => {
  const answers: Record<string, unknown> = { '/speaker/in_use_spk': {} }
  const asked = answerRequests(answers)
  await PrefsAISpeakerSetting.syncAISpeakerSetting()
  eventBus.fire(new PushConnectedEvent())
  await eventsDelivered()
  expect(asked).toHaveLength(1)
  answers['/speaker/in_use_spk'] = { speaker: voice('first').toJson() }
  await PrefsAISpeakerSetting.syncAISpeakerSetting()
  expect(PrefsAISpeakerSetting.currentSpeaker?.speakerId).toBe('first')
})

test('a voice that is renamed while the phone asks for the one in use keeps its new name', async () => {
  const fetched = later({ speaker: voice('own').toJson() })
  answerRequests({ '/speaker/in_use_spk': fetched.answer })
  const synchronising = PrefsAISpeakerSetting.syncAISpeakerSetting()
  await eventsDelivered()
  speakerChanges.note('own', { name: '新名字' })
  fetched.reply()
  await synchronising
  expect(PrefsAISpeakerSetting.currentSpeaker?.name).toBe('新名字')
})

test('the device voice is the chosen one, else a mainland one, else the first', async () => {
  const voices = [
    { name: 'hk', locale: 'zh-HK' },
    { name: 'cn', locale: 'zh-CN' },
    { name: 'cn2', locale: 'zh-CN' },
  ]
  phone.methods.set('speech voices', () => voices)
  const current = () => PrefsPlayerSetting.currentVoice?.name
  expect([current(), PrefsPlayerSetting.volumeOffWhenPlay]).toEqual([undefined, true])
  await PrefsPlayerSetting.syncTtsSetting()
  expect([current(), PrefsPlayerSetting.volumeOffWhenPlay]).toEqual(['cn', false])
  PrefsPlayerSetting.updateCurrentVoice(voices[2]!)
  expect([current(), PrefsPlayerSetting.ttsVoiceName]).toEqual(['cn2', 'cn2zh-CN'])
  voices.splice(1)
  await PrefsPlayerSetting.syncTtsSetting()
  expect([current(), PrefsPlayerSetting.ttsVoiceName]).toEqual(['hk', 'cn2zh-CN'])
})

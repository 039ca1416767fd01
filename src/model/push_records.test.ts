import { expect, test } from 'vitest'
import { AIActor, UserAIActorSession } from './ai_actor'
import { AISpeaker, AudioResource } from './ai_speaker'
import { AIStandInSession, AIStandInSetting } from './ai_stand_in'
import { AITtsCloneResult, AIStandInFriendlinessResult } from './job_result'
import { MQTTMessage, MQTTMessageType, SessionChat, SessionNotification } from './push_message'

const voice = { id: 'a1', audioPath: 'd/u1/a1.mp3', asrContent: '你好' }
const speaker = { id: 's1', audioList: [voice], audioResourceList: [], tryAudio: voice }

test('a voice in use survives being stored, except its trial clip', () => {
  const read = AISpeaker.fromJson({ ...speaker, sampleAudio: { audioPath: '' }, user: '' })
  expect(read).toMatchObject({ speakerId: 's1', language: 'ZH', state: 'UnKnow', tryAudio: { id: 'a1' } })
  const restored = AISpeaker.fromJson(JSON.parse(JSON.stringify(read.toJson())))
  expect(restored).toEqual(Object.assign(read, { tryAudio: undefined }))
  expect(() => AISpeaker.fromJson({ id: 's1', audioResourceList: [] })).toThrow('audioList: missing')
  expect(AudioResource.fromJson({ audio: '' }).toJson().audio).toBeNull()
})

test("an actor's voice is read, but never written", () => {
  const actor = AIActor.fromJson({ id: 'actor', speaker, descAudio: '' })
  expect(actor.speaker?.id).toBe('s1')
  expect(actor.toJson()).not.toHaveProperty('speaker')
  expect(actor.toJson().descAudio).toBeNull()
})

test.each([
  [undefined, '开启新对话'],
  [{ chatType: 'NewSession' }, '开启新对话'],
  [{ chatType: 'Text', content: '早' }, '早'],
  [{ chatType: 'Audio', audio: voice }, '你好'],
  [{ chatType: 'Audio' }, ''],
  [{ chatType: 'Image' }, '图片'],
])('the preview of an actor chat ending with %o is "%s"', (chat, preview) => {
  expect(UserAIActorSession.fromJson({ id: 'x', actor: { id: 'actor' }, chat }).getDisplayContent()).toBe(
    preview,
  )
})

test('stand-in settings keep their answers in order and refuse what is no list of texts', () => {
  const infos = { 爱好: ['跑步', '书'], 城市: ['上海'] }
  const setting = AIStandInSetting.fromJson({ infos, keys: '' })
  expect([...setting.infos]).toEqual(Object.entries(infos))
  expect(setting.toJson()).toMatchObject({ infos, keys: [] })
  expect(() => AIStandInSetting.fromJson({ infos: { 爱好: '跑步' } })).toThrow('infos.爱好')
  expect(() => AIStandInSession.fromJson({ chats: ['早'] })).toThrow('expected an object')
  expect(AIStandInSession.fromJson({ chats: '' }).friendlinessResult).toBe(-1)
})

test('pushes are read leniently, but not without their type and time stamp', () => {
  expect(MQTTMessage.fromJson({ type: 12 })).toMatchObject({ type: MQTTMessageType.PushUserStatus })
  expect(MQTTMessage.fromJson({ type: 51 }).type).toBe(MQTTMessageType.PushAIActorSessionChatImage)
  expect(MQTTMessage.fromJson({ type: 52 }).type).toBe(MQTTMessageType.UnKnown)
  expect(() => MQTTMessage.fromJson({})).toThrow('type: missing')
  expect(SessionNotification.fromJson({ notifications: '' })).toMatchObject({
    notifications: [],
    startPushTs: 0,
  })
  expect(SessionChat.fromJson({ chats: null, startPushTs: 5 }).chats).toEqual([])
  expect(() => SessionChat.fromJson({ chats: [] })).toThrow('startPushTs: missing')
  expect(AIStandInFriendlinessResult.fromJson({}).friendlinessResult).toBe(-1)
  expect(AITtsCloneResult.fromJson({ outputAudio: '' }).toJson().outputAudio).toBeNull()
})

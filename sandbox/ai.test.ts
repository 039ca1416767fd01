import { afterEach, beforeEach, expect, test } from 'vitest'
import { AIActorChat } from '../src/model/ai_actor'
import type { AISpeaker } from '../src/model/ai_speaker'
import { ChatType } from '../src/model/enum/chat_type'
import {
  AISpeakerSampleType,
  AISpeakerType,
  AudioType,
  ObjectType,
  OSSPutType,
} from '../src/model/enum/enums'
import { AISpeakerTrainJobState, Language } from '../src/model/enum/named_enums'
import {
  AIActorAvatarResult,
  AIActorSessionChatImageResult,
  AISpeakerResult,
  AIStandInChatAutoReplyResult,
  AIStandInFriendlinessResult,
  AIStandInSettingCheckKeyContentResult,
  AIStandInSettingMatchResult,
  AIStandInSettingsResult,
  AITtsCloneResult,
  ResetAIStandInSettingDescAudioResult,
  TtsCloneResult,
  UseSpeakerInitResult,
} from '../src/model/job_result'
import type { JsonMap } from '../src/model/json'
import { MQTTMessageType, SessionChat, SessionNotification } from '../src/model/push_message'
import { HttpApi } from '../src/net/http_api'
import { SSEClient, type SSEModel } from '../src/net/sse/sse_client'
import { soon } from '../src/testing/waiting'
import type { RunningSandbox } from './server'
import { read } from './test_reply'
import { speakIn, startForApp, TestUser, Unasked, upload } from './test_user'

let sandbox: RunningSandbox
let anna: TestUser
const unasked = new Unasked()

beforeEach(async () => {
  sandbox = await startForApp()
  anna = (await new TestUser(sandbox.url).signIn('anna@example.com')).takeOver()
  anna.listen()
})
afterEach(async () => {
  await unasked.note(sandbox.url)
  anna.hangUp()
  await sandbox.close()
})

const tripleOf = ({ modelId, modelType, speakerId }: AISpeaker) => ({ modelId, modelType, speakerId })

test('a voice is woken, speaks a text, and its phrases can be sent', async () => {
  expect((await read(HttpApi.inUseSpeaker())).speaker).toBeUndefined()
  const official = (await read(HttpApi.getHeadSpeakers())).officialSpeakers[0]!
  const triple = tripleOf(official)
  expect((await HttpApi.ttsClone({ text: '你好', ...triple })).code).toBe(9003)
  const { initRequestId } = await read(HttpApi.useSpeaker(triple))
  await anna.pushed(MQTTMessageType.PushUseSpeakerInit, UseSpeakerInitResult, { initRequestId, error: '' })
  const { ttsCloneRequestId } = await read(HttpApi.ttsClone({ text: '你好', ...triple }))
  const spoken = await anna.pushed(MQTTMessageType.PushTextToSpeechClone, TtsCloneResult, {
    ttsCloneRequestId,
  })
  expect(spoken.duration).toBeGreaterThan(200_000)

  const { speaker } = await read(HttpApi.getSpeaker(triple))
  const friend = (await read(HttpApi.getFriends())).friends.find(({ name }) => name === '张三')!
  const session = { sessionId: friend.id, sessionType: 1, atUsers: new Map<string, string>() }
  const voices = [
    { audioType: AudioType.AIClone, ttsCloneRequestId },
    { audioType: AudioType.AICommon, commonAudioId: speaker.audioList[1]!.id, ...triple },
  ]
  const texts = []
  for (const voice of voices)
    texts.push((await read(HttpApi.addAIAudioChat({ ...session, ...voice }))).chat.audio?.asrContent)
  expect(texts).toEqual(['你好', speaker.audioList[1]!.asrContent])

  const speedy = (await read(HttpApi.getSpeakers({ page: 1 }))).speakers[0]!
  expect(speedy.modelType).toBe(AISpeakerType.Speed)
  await read(HttpApi.switchSpeaker(tripleOf(speedy)))
  expect((await read(HttpApi.inUseSpeaker())).speaker?.id).toBe(speedy.id)
  expect((await HttpApi.ttsSpeed({ text: '你好', speakerId: speedy.id })).code).toBe(9003)
  await read(HttpApi.getOfficialSpeakers({ page: 1 }))
  await read(HttpApi.getLatestSpeakers())
  const { url } = await read(HttpApi.speakerShareUrl(triple))
  expect(await read(HttpApi.getQRCodeResultByProfileUrl(url))).toMatchObject({
    objectType: ObjectType.AISpeaker,
    object: triple,
  })
})

test('a voice has each of its phrases once, also if actors that share it were looked at first', async () => {
  await read(HttpApi.getActorsRecommend({ page: 1, tag: '推荐' }))
  for (const official of (await read(HttpApi.getHeadSpeakers())).officialSpeakers) {
    const { speaker } = await read(HttpApi.getSpeaker(tripleOf(official)))
    expect(new Set(speaker.audioList.map(({ asrContent }) => asrContent)).size).toBe(5)
  }
})

test('somebody trains a voice of their own', async () => {
  const { speaker: offered } = await anna.pushed(MQTTMessageType.PushAIUserSpeakerPrepared, AISpeakerResult)
  const triple = tripleOf(offered!)
  const { speaker, maxUploadAudioCount } = await read(HttpApi.getWaitingAudiosSpeaker(triple))
  expect([speaker.state, maxUploadAudioCount]).toEqual([AISpeakerTrainJobState.WaitingAudios, 50])
  const line = { ...triple, text: speaker.audioResourceList[0]!.text }
  const { asrRequestId } = await speakIn(anna, 3, OSSPutType.AISpeakerTrainJobAudio)
  await read(HttpApi.editSpeakerResAudio({ ...line, asrRequestId }))
  const corrected = await read(HttpApi.editSpeakerResAudioContent({ ...line, editContent: '春天来了' }))
  expect(corrected.speaker.audioResourceList[0]!.audio?.editContent).toBe('春天来了')
  expect((await read(HttpApi.addSpeakerTrainTexts(triple))).speaker.audioResourceList).toHaveLength(20)

  const { tryJobId } = await read(HttpApi.trySpeakerAudio(triple))
  await anna.pushed(MQTTMessageType.PushAITtsClone, AITtsCloneResult, { jobId: tryJobId })
  expect((await read(HttpApi.getSpeaker(triple))).speaker.tryAudio?.id).toBe(tryJobId)
  await read(HttpApi.startGenSpeaker(triple))
  const { notifications } = await anna.pushed(MQTTMessageType.PushSpeakerAvailable, SessionNotification)
  expect(JSON.parse(notifications[0]!.content)).toMatchObject({ speaker: { id: offered!.id } })

  const { basePath, requestId } = await upload([OSSPutType.AISpeakerAvatar], { image: 'face' })
  await read(HttpApi.updateSpeakerAvatar({ ...triple, avatar: `${basePath}/image`, requestId }))
  await read(HttpApi.editSpeakerName({ ...triple, name: '安娜' }))
  await read(HttpApi.setSpeakerIsPublic({ ...triple, isPublic: true }))
  // Whoever may speak with it doesn't get what she has read aloud.
  const ben = await new TestUser(sandbox.url).signIn('ben@example.com')
  expect(await ben.call('/speaker/get_spk', triple)).toMatchObject({ speaker: { audioResourceList: [] } })
  await read(HttpApi.createSpeaker())
  const [next, trained] = (await read(HttpApi.getUserSpeakers({ page: 1 }))).speakers
  expect(trained).toMatchObject({ name: '安娜', isPublic: true, state: AISpeakerTrainJobState.Available })
  await read(HttpApi.updateSpeakerTrainTextsLanguage({ ...tripleOf(next!), language: Language.EN }))
  await read(HttpApi.restartGenSpeaker(tripleOf(next!)))
  await read(HttpApi.startSpeakerTrain(tripleOf(next!)))
  await read(HttpApi.deleteSpeaker(triple))
  expect((await HttpApi.getSpeaker(triple)).code).toBe(9016)
  const sampleType = AISpeakerSampleType.Correct
  expect((await read(HttpApi.getSpeakerSamples({ page: 1, sampleType }))).speakerSamples).not.toEqual([])
})

/** What an actor answers, event by event. */
async function stream(path: string, body: JsonMap) {
  const events: SSEModel[] = []
  const errors: unknown[] = []
  await new Promise<void>(onDone => {
    const listener = {
      onEvent: (event: SSEModel) => void events.push(event),
      onError: (error: unknown) => void errors.push(error),
      onDone,
    }
    SSEClient.subscribeToSSE(body, { Authorization: anna.token }, listener, sandbox.url + path)
  })
  expect(errors).toEqual([])
  return events.map(({ event, data }) => ({
    event,
    payload: (JSON.parse(data) as { payload: JsonMap }).payload,
  }))
}

test('an actor is created and answers texts, voices and pictures', async () => {
  const { requestId: faces } = await read(HttpApi.createActorAvatar({ prompt: '戴眼镜的老师' }))
  const drawn = await anna.pushed(MQTTMessageType.PushGenerateAIActorFace, AIActorAvatarResult, {
    requestId: faces,
  })
  const face = Buffer.from(drawn.result[0]!, 'base64')
  const { tags } = await read(HttpApi.getActorTags())
  expect((await read(HttpApi.getActorsRecommend({ page: 1, tag: tags[0]! }))).actors).toHaveLength(20)

  const voice = (await read(HttpApi.getHeadSpeakers())).officialSpeakers[0]!
  const form = async () => {
    const { basePath, requestId } = await upload([OSSPutType.AIActorAvatar], { image: new Uint8Array(face) })
    const texts = { name: '王老师', brief: '教你数学', systemPrompt: '你是老师', audioDesc: '上课啦' }
    return { avatar: `${basePath}/image`, requestId, ...texts, ...tripleOf(voice), isPublic: false }
  }
  const { actor, ttsCloneRequestId } = await read(HttpApi.createActor(await form()))
  const actorId = actor.id
  await anna.pushed(MQTTMessageType.PushAITtsClone, AITtsCloneResult, { jobId: ttsCloneRequestId })
  await read(HttpApi.updateActor({ actorId, ...(await form()), avatar: '' }))
  expect((await read(HttpApi.getActor({ actorId }))).actor).toMatchObject({
    name: '王老师',
    speaker: { id: voice.id },
  })
  expect((await read(HttpApi.getUserActors({ page: 1 }))).actors).toHaveLength(1)

  expect((await HttpApi.getLatestActorSession({ actorId })).code).not.toBe(0)
  const earlier = await read(HttpApi.createActorSession({ actorId }))
  const { session } = await read(HttpApi.createActorSession({ actorId }))
  expect((await read(HttpApi.getLatestActorSession({ actorId }))).session.id).toBe(session.id)
  const sessionId = session.id
  const text = await stream('/actor/add_actor_session_text_chat', {
    sessionId,
    text: '老师好',
    noAudio: true,
  })
  expect([...new Set(text.map(({ event }) => event))]).toEqual([
    'chat',
    'replyChat',
    'replyChatText',
    'close',
  ])
  const pieces = text.filter(({ event }) => event === 'replyChatText').map(({ payload }) => payload.text)
  const answer = AIActorChat.fromJson(text.at(-2)!.payload)
  expect(answer).toMatchObject({ content: pieces.join(''), state: 'Generated', chatType: 'Text' })
  const voiced = await speakIn(anna, 2)
  await stream('/actor/add_actor_session_audio_chat', { sessionId, ...voiced, noAudio: true })

  const { basePath, requestId } = await upload([OSSPutType.AIActorChatImage], { image: 'homework' })
  const picture = { sessionId, noAudio: false, requestId, imageKey: `${basePath}/image` }
  const sent = await read(HttpApi.addAIActorSessionImageChat(picture))
  const { requestId: id } = sent
  await anna.pushed(MQTTMessageType.PushAIActorSessionChatImage, AIActorSessionChatImageResult, {
    requestId: id,
  })
  const spoken = await stream('/actor/stream_actor_session_image_chat', { sessionId, noAudio: false })
  const { id: jobId, state } = AIActorChat.fromJson(spoken.at(-2)!.payload)
  expect(state).toBe('Generating')
  const made = await anna.pushed(MQTTMessageType.PushAITtsClone, AITtsCloneResult, { jobId })
  expect(made.outputAudio?.duration).toBeGreaterThan(1_000_000)

  // The second may end before the sandbox looks at its clock.
  const maxTime = Math.floor(Date.now() / 1000) + 60
  const previous = await read(HttpApi.getPreviousAIActorSessionChats({ sessionId, maxTime }))
  expect(previous.chats).toHaveLength(6)
  expect(previous.latestSessionIds).toEqual([earlier.session.id])
  const minTime = previous.chats[1]!.createdAt
  const latest = await read(HttpApi.getLatestAIActorSessionChats({ sessionId, minTime }))
  expect(latest.chats).toEqual(previous.chats.filter(({ createdAt }) => createdAt >= minTime))
  expect((await read(HttpApi.getUserActorSessions({ page: 1 }))).sessions).toHaveLength(1)
  expect((await read(HttpApi.getHeadActorsRecommend())).sessions[0]!.chat?.id).toBe(previous.chats[0]!.id)

  // An actor without a name would stay so: nobody can delete it.
  expect((await HttpApi.createActor({ ...(await form()), name: ' ' })).msg).toContain('不能为空')

  await read(HttpApi.updateActor({ actorId, ...(await form()), isPublic: true }))
  const visitor = (await new TestUser(sandbox.url).signIn('bob@example.com')).takeOver()
  const visit = await read(HttpApi.createActorSession({ actorId }))
  const seenByVisitor = async () => {
    visitor.takeOver()
    const { sessions } = await read(HttpApi.getUserActorSessions({ page: 1 }))
    const { code } = await HttpApi.getLatestAIActorSessionChats({ sessionId: visit.session.id, minTime: 0 })
    return [sessions.length, code]
  }
  expect(await seenByVisitor()).toEqual([1, 0])
  anna.takeOver()
  await read(HttpApi.updateActor({ actorId, ...(await form()), isPublic: false }))
  expect(await seenByVisitor()).toEqual([0, 26002])
})

test('a stand-in is made from answers, changed, and talks to visitors', async () => {
  const settingsPushed = () => anna.pushed(MQTTMessageType.PushSetAIStandInSettings, AIStandInSettingsResult)
  const isSet = async () => (await read(HttpApi.IsSetAIStandInSetting())).isSet
  expect(await isSet()).toBe(false)
  const { questions, settings: none } = await read(HttpApi.getStandInSettingQuestions())
  expect(none).toBeUndefined()
  const { key, option } = questions[0]!
  const check = await read(HttpApi.checkStandInKeyContent({ key, content: '有点慢热' }))
  const { requestId } = check
  const verdict = { requestId, result: 'Yes' }
  await anna.pushed(
    MQTTMessageType.PushAIStandInCheckKeyContent,
    AIStandInSettingCheckKeyContentResult,
    verdict,
  )
  const again = await read(HttpApi.checkStandInKeyContent({ key, content: '有点慢热', requestId }))
  expect(again.cached).toBe(true)
  const answers = {
    selectSetting: new Map([[key, [option[0]!]]]),
    inputSetting: new Map([[key, '有点慢热']]),
    inputSettingRequestIds: new Map([[key, requestId]]),
  }
  await read(HttpApi.setStandInSetting(answers))
  const made = (await settingsPushed()).settings!
  expect(made.infos.get(key)).toEqual([option[0], '有点慢热'])
  expect(await isSet()).toBe(true)
  await read(HttpApi.set1StandInSetting(answers))
  const emptied = { ...answers, selectSetting: new Map([[key, []]]), inputSetting: new Map() }
  await read(HttpApi.set1StandInSetting(emptied))
  const { keys, infos } = (await read(HttpApi.getStandInSetting())).settings
  expect([keys.length, infos.size]).toEqual([questions.length, 0])

  const { speakerId, modelId, modelType } = made
  const voice = { speakerId, modelId, modelType }
  const edits = [
    () => HttpApi.setAIStandInSettingName({ name: '小安' }),
    () => HttpApi.setAIStandInSettingDesc({ settingDesc: '话不多，但是很会听别人说话。' }),
    () => HttpApi.setAIStandInSettingAudio({ ...voice, audioDesc: '你好，我是小安，今天过得怎么样？' }),
    () => HttpApi.createAIStandInSettingImage(),
    () => HttpApi.resetAIStandInSettingNameAndDesc(),
  ]
  for (const [done, change] of edits.entries()) {
    await read(change())
    await soon(() =>
      expect(anna.heard(MQTTMessageType.PushSetAIStandInSettings, AIStandInSettingsResult)).toHaveLength(
        done + 2,
      ),
    )
  }
  const { images, selectedImagePath } = (await settingsPushed()).settings!
  expect(images).toHaveLength(2)
  const image = images[0]!.path
  expect((await read(HttpApi.setAIStandInSettingImage({ image }))).settings.selectedImagePath).toBe(image)
  await read(HttpApi.removeAIStandInSettingImage({ image }))
  expect((await read(HttpApi.getAIStandInSettingDetail())).settings.selectedImagePath).toBe(selectedImagePath)
  const reset = await read(HttpApi.resetStandInSettingDescAudio())
  await anna.pushed(
    MQTTMessageType.PushResetAIStandInSettingsDescAudio,
    ResetAIStandInSettingDescAudioResult,
    {
      requestId: reset.requestId,
    },
  )

  const { users, settingList } = await read(HttpApi.getRecommendAIStandInUsers())
  expect(settingList[0]!.userId).toBe(users[0]!.id)
  const aiStandInUserId = users.find(({ name }) => name === '李小雨')!.id
  const { session } = await read(HttpApi.getLatestAIStandInSession({ aiStandInUserId }))
  const sessionId = session.id
  for (let round = 0, isOver = false; !isOver; round++) {
    const { chat } = await read(HttpApi.addAIStandInSessionChat({ sessionId, ...(await speakIn(anna, 2)) }))
    const answer = { requestId: chat.id }
    const reply = await anna.pushed(
      MQTTMessageType.PushAIStandInChatAutoReply,
      AIStandInChatAutoReplyResult,
      answer,
    )
    expect(reply.chat?.senderId).toBe(aiStandInUserId)
    ;({ isOver } = reply)
    expect(round).toBeLessThan(10)
  }
  await anna.pushed(MQTTMessageType.PushAIStandInSettingMatchResult, AIStandInSettingMatchResult)
  await anna.pushed(MQTTMessageType.PushAIStandInFriendlinessResult, AIStandInFriendlinessResult)
  const kinds = [ChatType.AIStandInSessionStart, ChatType.AIStandInSessionEnd]
  await soon(() => {
    const chats = anna.heard(MQTTMessageType.PushChat, SessionChat).flatMap(push => push.chats)
    const notices = chats.filter(chat => chat.sessionId === aiStandInUserId && kinds.includes(chat.chatType))
    expect(notices.map(({ chatType }) => chatType)).toEqual(kinds)
  })

  const next = await read(HttpApi.getLatestAIStandInSession({ aiStandInUserId }))
  await read(HttpApi.manullyEndAIStandInSession({ sessionId: next.session.id }))
  expect((await read(HttpApi.getAIStandInSession({ sessionId: next.session.id }))).session.manuallyEnd).toBe(
    true,
  )
  expect(
    (await read(HttpApi.getAIStandInSessionHistory({ aiStandInUserId, page: 1 }))).sessions,
  ).toHaveLength(2)
  await read(HttpApi.getUserAIStandInSessionHistory({ chatUserId: aiStandInUserId, page: 1 }))
  expect((await read(HttpApi.getAIStandInUsers())).userChatedAIStandInUsers[0]!.id).toBe(aiStandInUserId)
  expect((await read(HttpApi.getUserChatedAIStandInPaged())).settingList).toHaveLength(1)
  await soon(async () =>
    expect((await read(HttpApi.getAIStandInChatedUserPaged())).users).toMatchObject([{ name: '陈晨' }]),
  )
})

test('what a stand-in is given by itself can be edited further', async () => {
  await read(HttpApi.updateUserName({ name: 'Alexander S🎻🎻' }))
  const answers = { selectSetting: new Map(), inputSetting: new Map([['爱好', '🎻'.repeat(300)]]) }
  await read(HttpApi.setStandInSetting({ ...answers, inputSettingRequestIds: new Map() }))
  const pushed = await anna.pushed(MQTTMessageType.PushSetAIStandInSettings, AIStandInSettingsResult)
  const { name, settingDesc } = pushed.settings!
  expect(name).toBe('Alexander S的分身')
  expect(settingDesc.length).toBeLessThanOrEqual(500)
  expect(settingDesc).not.toMatch(/\p{Surrogate}/u)
})

test('what the owner of a stand-in says in person reaches the visitor before the answer to it', async () => {
  const nothing = new Map<string, never>()
  const answers = { selectSetting: nothing, inputSetting: nothing, inputSettingRequestIds: nothing }
  await read(HttpApi.setStandInSetting(answers))
  await anna.pushed(MQTTMessageType.PushSetAIStandInSettings, AIStandInSettingsResult)
  const visitor = (await new TestUser(sandbox.url).signIn('bob@example.com')).takeOver()
  visitor.listen()
  const { session } = await read(HttpApi.getLatestAIStandInSession({ aiStandInUserId: anna.id }))

  anna.takeOver()
  const voice = await speakIn(anna, 2)
  await read(HttpApi.addAIStandInSessionChat({ sessionId: session.id, ...voice }))
  await soon(() => {
    const heard = visitor.heard(MQTTMessageType.PushAIStandInChatAutoReply, AIStandInChatAutoReplyResult)
    expect(heard.map(({ chat }) => chat?.isManually)).toEqual([true, false])
  })

  // The end of the visit is told as well, but not to somebody who has blocked the visitor.
  await anna.call('/blacklist/add_blacklist', { userIds: [visitor.id] })
  visitor.takeOver()
  await read(HttpApi.manullyEndAIStandInSession({ sessionId: session.id }))
  await anna.call('/blacklist/delete_blacklist', { userId: visitor.id })
  await visitor.write(anna.id, '在吗？')
  await soon(() => {
    const chats = anna.heard(MQTTMessageType.PushChat, SessionChat).flatMap(push => push.chats)
    const kinds = chats.filter(({ sender }) => sender?.id === visitor.id).map(({ chatType }) => chatType)
    expect(kinds).toEqual([ChatType.AIStandInSessionStart, ChatType.Text])
  })

  const next = await read(HttpApi.getLatestAIStandInSession({ aiStandInUserId: anna.id }))
  anna.takeOver()
  await read(HttpApi.addAIStandInSessionChat({ sessionId: next.session.id, ...(await speakIn(anna, 2)) }))
  await read(HttpApi.manullyEndAIStandInSession({ sessionId: next.session.id }))
  await soon(() => {
    const chats = visitor.heard(MQTTMessageType.PushChat, SessionChat).flatMap(push => push.chats)
    const ends = chats.filter(({ chatType }) => chatType === ChatType.AIStandInSessionEnd)
    expect(ends.map(({ sender }) => sender?.id)).toEqual([visitor.id, anna.id])
  })
  visitor.hangUp()
})

test('nothing was left out', () => {
  expect(unasked.in('voice', 'speaker', 'actor', 'stand_in')).toEqual([])
})

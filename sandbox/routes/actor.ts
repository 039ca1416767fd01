import { UserAIActorSession } from '../../src/model/ai_actor'
import { AIActorChatType } from '../../src/model/enum/named_enums'
import { MQTTMessageType } from '../../src/model/push_message'
import { FailureCode } from '../../src/net/response/failure_code'
import {
  actorChats,
  actorFor,
  actors,
  actorTags,
  actorView,
  addActorChat,
  canMeet,
  chatsOf,
  chatView,
  generated,
  portraitSize,
  sessionFor,
  sessionsOf,
  sessionView,
  actorSessions,
  type Actor,
  type ActorSession,
} from '../actors'
import { job, numberedPage, Refusal, route, streamRoute, type Call, type Tools } from '../api'
import { requiredVoiceOf, attachSpeech, uploaded } from '../attachments'
import { takeGrant } from '../grants'
import { portrait } from '../portraits'
import { speakerFor, speakers } from '../speakers'
import { speak } from '../speech'

/** How long things take, in milliseconds. */
const portraitDelay = 2000
const openingLineDelay = 1000
const pictureDelay = 1000
const pieceDelay = 60
const voiceDelay = 1500

const actorsOnHome = 4
/** The latest ones: they stand above the conversations. */
const chatsOnHome = 5

const visibleActors = ({ world, user }: Call) =>
  [...actors(world).values()].filter(actor => canMeet(user.id, actor)).reverse()
const views = (tools: Tools, list: Actor[]) => Promise.all(list.map(actor => actorView(tools, actor)))

/** The latest conversation with each actor. */
function latestSessions({ world, user }: Call): UserAIActorSession[] {
  const latest = new Map<string, ActorSession>()
  for (const session of sessionsOf(world, user.id))
    if (!latest.has(session.actorId)) latest.set(session.actorId, session)
  return [...latest.values()].map(session => {
    const chat = chatsOf(world, session.id)[0]
    return Object.assign(new UserAIActorSession(), sessionView(world, session), {
      chat: chat && chatView(chat),
    })
  })
}

route('/actor/get_head_actors_recommend', async call => ({
  actors: await views(call, visibleActors(call).slice(0, actorsOnHome)),
  sessions: latestSessions(call).slice(0, chatsOnHome),
}))
route('/actor/get_actor_tags', () => ({ tags: actorTags }))
route('/actor/get_actors_recommend', async call => {
  const tag = call.body.text('tag')
  const isChosen = (actor: Actor) => !tag || tag === actorTags[0] || actor.tag === tag
  return { actors: await views(call, numberedPage(call.body, visibleActors(call).filter(isChosen))) }
})
route('/actor/get_user_actors', async call => {
  const own = visibleActors(call).filter(({ userId }) => userId === call.user.id)
  return { actors: await views(call, numberedPage(call.body, own)) }
})
route('/actor/get_actor', async call => ({ actor: await actorView(call, actorFor(call)) }))

const drawFaces = job('draw faces', ({ world, push }, requestId: string, userId: string) => {
  const colours = ['264653', '2A9D8F', 'E9C46A', 'F4A261', 'E76F51', 'CDB4DB']
  const result = (['long', 'short', 'bun'] as const).map(hairstyle =>
    portrait({
      hairstyle,
      background: world.pick(colours),
      clothes: world.pick(colours),
      hair: world.pick(['2B2523', '7B4B2A', 'C9ADA7']),
      glasses: world.random() < 0.3,
      size: portraitSize,
    }).toString('base64'),
  )
  push(userId, MQTTMessageType.PushGenerateAIActorFace, { requestId, jobId: requestId, result, error: '' })
})

route('/actor/create_actor_avatar', ({ world, user, later }) => {
  const requestId = world.newId()
  later(portraitDelay, drawFaces, requestId, user.id)
  return { requestId }
})

const introduce = job('speak an opening line', async (tools, jobId: string, actorId: string) => {
  const actor = actors(tools.world).get(actorId)!
  const outputAudio = await sayOpeningLine(tools, actor)
  tools.push(actor.userId, MQTTMessageType.PushAITtsClone, { jobId, outputAudio, error: '' })
})

/** Takes over what the form holds and has the opening line spoken. */
async function saveActor(call: Call, known?: Actor) {
  const { body, world, user } = call
  // The form takes blanks for a text.
  if (['name', 'audioDesc', 'systemPrompt', 'brief'].some(name => !body.text(name).trim()))
    throw new Refusal(26005, '昵称、开场白、设定和简介不能为空')
  const grant = takeGrant(call, body.text('requestId'))
  const avatar = body.text('avatar') ? uploaded(call, grant, body.text('avatar')) : known?.avatar
  if (!avatar) throw new Refusal(26004, '请选择形象')
  const ttsCloneRequestId = world.newId()
  const actor: Actor = {
    id: known?.id ?? grant.objectId,
    userId: user.id,
    avatar,
    name: body.text('name'),
    brief: body.text('brief'),
    systemPrompt: body.text('systemPrompt'),
    speakerId: speakerFor(call).id,
    isPublic: body.flag('isPublic'),
    tag: known?.tag ?? actorTags[1]!,
    descAudio: { id: ttsCloneRequestId, asrContent: body.text('audioDesc') },
    descAudioState: 'Generating',
  }
  actors(world).set(actor.id, actor)
  call.later(openingLineDelay, introduce, ttsCloneRequestId, actor.id)
  return { actor: await actorView(call, actor), ttsCloneRequestId }
}

async function say(tools: Tools, id: string, { speakerId, userId }: Actor, text: string) {
  // Directions in brackets are read, not heard.
  const speech = await speak(text.replaceAll(/（.*?）/g, ''), speakers(tools.world).get(speakerId)?.pitch)
  return attachSpeech(tools, userId, id, speech, text)
}

async function sayOpeningLine(tools: Tools, actor: Actor) {
  const { id = actor.id, asrContent = '' } = actor.descAudio ?? {}
  actor.descAudio = await say(tools, id, actor, asrContent)
  actor.descAudioState = generated
  return actor.descAudio
}

route('/actor/create_actor', call => saveActor(call))
route('/actor/update_actor', call => {
  const actor = actorFor(call)
  if (actor.userId !== call.user.id) throw new Refusal(26002, '没有访问权限')
  return saveActor(call, actor)
})

route('/actor/get_user_actor_sessions', call => ({ sessions: numberedPage(call.body, latestSessions(call)) }))

route('/actor/get_latest_actor_session', call => {
  const [session] = sessionsOf(call.world, call.user.id, actorFor(call).id)
  if (!session) throw new Refusal(FailureCode.NoActorSession, '对话不存在')
  return { session: sessionView(call.world, session) }
})
route('/actor/create_actor_session', async call => {
  const { world, user } = call
  const actor = actorFor(call)
  // A demo actor's line is spoken for the first visitor: speaking them all would hold up the sandbox's start.
  if (actor.descAudio && !actor.descAudioState) await sayOpeningLine(call, actor)
  const session = { id: world.newId(), userId: user.id, actorId: actor.id }
  actorSessions(world).set(session.id, session)
  return { session: sessionView(world, session) }
})

route('/actor/get_latest_actor_session_chats', call => {
  const [minTime, size] = [call.body.integer('minTime'), call.body.integer('size')]
  const chats = chatsOf(call.world, sessionFor(call).id).filter(({ createdAt }) => createdAt >= minTime)
  return { chats: chats.slice(0, size).map(chatView) }
})
route('/actor/get_previous_actor_session_chats', call => {
  const { world, user, body, now } = call
  const { id, actorId } = sessionFor(call)
  const maxTime = body.integer('maxTime')
  // Whoever has nothing yet asks with the time of the moment, and wants everything.
  const isEarlier = ({ createdAt }: { createdAt: number }) => maxTime >= now || createdAt < maxTime
  const sessionIds = sessionsOf(world, user.id, actorId).map(session => session.id)
  const earlier = chatsOf(world, id).filter(isEarlier)
  // Phones page by the second, so a page takes all messages of its last one.
  const lastSecond = earlier[body.integer('size') - 1]?.createdAt ?? 0
  return {
    chats: earlier.filter(({ createdAt }) => createdAt >= lastSecond).map(chatView),
    latestSessionIds: sessionIds.slice(sessionIds.indexOf(id) + 1),
  }
})

const lookAt = job('look at a picture', ({ world, push }, requestId: string, userId: string) => {
  const sent = actorChats(world).get(requestId)
  if (sent) sent.state = generated
  push(userId, MQTTMessageType.PushAIActorSessionChatImage, { requestId, error: '' })
})

route('/actor/add_actor_session_image_chat', call => {
  const grant = takeGrant(call, call.body.text('requestId'))
  const chat = addActorChat(call, {
    id: grant.objectId,
    sessionId: sessionFor(call).id,
    senderId: call.user.id,
    chatType: AIActorChatType.Image,
    image: uploaded(call, grant, call.body.text('imageKey')),
    state: 'Sending',
  })
  call.later(pictureDelay, lookAt, chat.id, call.user.id)
  return { chat: chatView(chat), requestId: chat.id }
})

const answers = [
  '（托着下巴想了想）这个问题很有意思。我觉得，慢慢来就好。',
  '听起来你今天过得不错！后来呢？',
  '我明白你的意思。如果是我，也会这样做的。',
  '哈哈，你总能让我笑出来。（往前凑了凑）再多讲一点吧。',
]

const sayAnswer = job('speak an answer', async (tools, jobId: string, userId: string, text: string) => {
  const reply = actorChats(tools.world).get(jobId)!
  const outputAudio = await say(tools, jobId, actors(tools.world).get(reply.senderId)!, text)
  Object.assign(reply, { audio: outputAudio, state: generated })
  tools.push(userId, MQTTMessageType.PushAITtsClone, { jobId, outputAudio, error: '' })
})

/** The actor's answer, which grows piece by piece; spoken a moment later, unless the user wants to read only. */
async function* answer(
  call: Call,
  { id: sessionId, actorId }: ActorSession,
): AsyncGenerator<[string, object]> {
  const { world, body, user, push, later } = call
  const isSpoken = !body.flag('noAudio')
  const chatType = isSpoken ? AIActorChatType.Audio : AIActorChatType.Text
  const reply = addActorChat(call, { sessionId, senderId: actorId, chatType, state: 'Sending' })
  if (isSpoken) reply.audio = { id: reply.id }
  yield ['replyChat', { payload: chatView(reply) }]
  // In turn: the same answer twice in a row looks like a fault.
  const turn = [...actorChats(world).values()].filter(
    chat => chat.sessionId === sessionId && chat.senderId === actorId,
  ).length
  const text = answers[(turn - 1) % answers.length]!
  for (const piece of text.match(/.{1,4}/g)!) {
    await new Promise(resolve => setTimeout(resolve, pieceDelay))
    if (reply.audio) reply.audio.asrContent = (reply.audio.asrContent ?? '') + piece
    else reply.content += piece
    yield ['replyChatText', { payload: { chatId: reply.id, text: piece } }]
  }
  reply.state = isSpoken ? 'Generating' : generated
  world.changed()
  yield ['replyChat', { payload: chatView(reply) }]
  // For a chat that was opened while the answer grew.
  push(user.id, MQTTMessageType.PushAIActorNewChat, {})
  if (isSpoken) later(voiceDelay, sayAnswer, reply.id, user.id, text)
  yield ['close', {}]
}

streamRoute('/actor/add_actor_session_text_chat', async function* (call) {
  const session = sessionFor(call)
  const content = call.body.text('text')
  const mine = { sessionId: session.id, senderId: call.user.id }
  yield [
    'chat',
    { payload: chatView(addActorChat(call, { ...mine, chatType: AIActorChatType.Text, content })) },
  ]
  yield* answer(call, session)
})

streamRoute('/actor/add_actor_session_audio_chat', async function* (call) {
  const session = sessionFor(call)
  const id = call.world.newId()
  const audio = await requiredVoiceOf(call, id)
  const mine = { id, sessionId: session.id, senderId: call.user.id }
  yield [
    'chat',
    { payload: chatView(addActorChat(call, { ...mine, chatType: AIActorChatType.Audio, audio })) },
  ]
  yield* answer(call, session)
})

streamRoute('/actor/stream_actor_session_image_chat', call => answer(call, sessionFor(call)))

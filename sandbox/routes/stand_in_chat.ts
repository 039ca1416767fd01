import { AIStandInChat, AIStandInSession } from '../../src/model/ai_stand_in'
import { Audio } from '../../src/model/audio'
import { ChatType } from '../../src/model/enum/chat_type'
import { SessionType } from '../../src/model/enum/enums'
import { MQTTMessageType } from '../../src/model/push_message'
import { job, numberedPage, page, Refusal, route, type Call, type Tools } from '../api'
import { requiredVoiceOf, type Plain } from '../attachments'
import { demoIdOf } from '../demo_cast'
import { toText } from '../envelope'
import { say } from '../messages'
import { personOf, userOf } from '../people'
import { otherStandIns, settingOf, spokenBy, standInFor, standIns } from '../stand_ins'
import { table, type World } from '../world'

/** In milliseconds. */
const answerDelay = 1500

/** One conversation of a visitor with a stand-in. */
interface Visit {
  id: string
  userId: string
  ownerId: string
  chats: { id: string; senderId: string; isManually?: boolean; audio: Plain<Audio> }[]
  manuallyEnd: boolean
  isOver: boolean
  friendliness: number
  createdAt: number
}
const visits = table<Visit>('visits')

/** After so many voices the stand-in says goodbye. */
const longestVisit = 12

const chatOf = ({ audio, ...chat }: Visit['chats'][number]) =>
  AIStandInChat.of({ ...chat, audio: Audio.of(audio), text: audio.asrContent })

const matchesOf = (world: World, { ownerId, isOver }: Visit) =>
  isOver
    ? [...(standIns(world).get(ownerId)?.infos.keys() ?? [])].map(key => new Map([[key, { isMatch: true }]]))
    : []

function visitView(world: World, visit: Visit): AIStandInSession {
  const { id, userId, ownerId, chats, manuallyEnd, isOver, friendliness, createdAt } = visit
  return AIStandInSession.of({
    id,
    userId,
    aiStandInUserId: ownerId,
    chats: chats.map(chatOf),
    manuallyEnd,
    isOver,
    settingMatchResult: matchesOf(world, visit),
    friendlinessResult: friendliness,
    maxSessionChatSize: longestVisit,
    createdAt,
  })
}

/** Newest first. */
const visitsWhere = (world: World, isMeant: (visit: Visit) => boolean) =>
  [...visits(world).values()].filter(isMeant).reverse()

/** Merely to open a chat is no visit. */
const talksWhere = (world: World, isMeant: (visit: Visit) => boolean) =>
  visitsWhere(world, visit => visit.chats.length > 0 && isMeant(visit))

const users = (world: World, ids: string[]) => [...new Set(ids)].map(id => userOf(world, id))
const visitorsOf = ({ world, user }: Call) =>
  users(
    world,
    talksWhere(world, ({ ownerId, userId }) => ownerId === user.id && userId !== user.id).map(
      ({ userId }) => userId,
    ),
  )
const visitedBy = ({ world, user }: Call) =>
  users(
    world,
    talksWhere(world, ({ ownerId, userId }) => userId === user.id && ownerId !== user.id).map(
      ({ ownerId }) => ownerId,
    ),
  )
const recommended = ({ world, user }: Call) =>
  users(
    world,
    otherStandIns(world, user.id).map(({ userId }) => userId),
  )

const settingsOf = (call: Call, owners: { id: string }[]) =>
  Promise.all(owners.flatMap(({ id }) => standIns(call.world).get(id) ?? []).map(one => settingOf(call, one)))

route('/stand_in/get_users', call => ({
  recommendUsers: recommended(call),
  aiStandInChatedUsers: visitorsOf(call),
  userChatedAIStandInUsers: visitedBy(call),
}))
route('/stand_in/get_recommend_users', async call => {
  const owners = recommended(call)
  return { users: owners, settingList: await settingsOf(call, owners) }
})
route('/stand_in/get_chated_users', call => page(call.body, visitorsOf(call), 'users'))
route('/stand_in/get_user_chated_users', async call => {
  const found = page(call.body, visitedBy(call), 'users')
  return { ...found, settingList: await settingsOf(call, found.users) }
})

const historyOf = ({ world, body }: Call, isMeant: (visit: Visit) => boolean) => ({
  sessions: numberedPage(body, visitsWhere(world, isMeant)).map(visit => visitView(world, visit)),
})
route('/stand_in/get_history', call =>
  historyOf(
    call,
    ({ userId, ownerId }) => userId === call.user.id && ownerId === call.body.text('aiStandInUserId'),
  ),
)
route('/stand_in/get_user_history', call =>
  historyOf(
    call,
    ({ userId, ownerId }) => ownerId === call.user.id && userId === call.body.text('chatUserId'),
  ),
)

/** A visit that the user is part of. */
function visitFor({ world, user, body }: Call): Visit {
  const visit = visits(world).get(body.text('sessionId'))
  if (!visit || ![visit.userId, visit.ownerId].includes(user.id)) throw new Refusal(13007, '聊天不存在')
  return visit
}

async function visitReply(call: Call, visit: Visit) {
  const standIn = standIns(call.world).get(visit.ownerId)
  if (!standIn) throw new Refusal(13008, '对方还没有创建AI分身')
  const { descAudio, selectedImageLarge, name } = await settingOf(call, standIn)
  return { session: visitView(call.world, visit), descAudio, selectedImageLarge, name }
}

route('/stand_in/get_session', call => visitReply(call, visitFor(call)))

function beginVisit({ world, now }: Tools, userId: string, ownerId: string): Visit {
  const begun = { id: world.newId(), userId, ownerId, chats: [], createdAt: now }
  const visit: Visit = { ...begun, manuallyEnd: false, isOver: false, friendliness: -1 }
  visits(world).set(visit.id, visit)
  return visit
}

route('/stand_in/get_latest_session', call => {
  const { world, user, body } = call
  const ownerId = body.text('aiStandInUserId')
  const [open] = visitsWhere(
    world,
    visit => visit.userId === user.id && visit.ownerId === ownerId && !visit.isOver,
  )
  return visitReply(call, open ?? beginVisit(call, user.id, ownerId))
})

/**
 * Writes the beginning or the end into the conversation of the two people, in the name of who has caused it; trying out
 * one's own leaves no trace.
 */
function report(tools: Tools, visit: Visit, chatType: ChatType, senderId = visit.userId) {
  const { userId, ownerId } = visit
  if (userId === ownerId || !visit.chats.length) return
  const sessionId = senderId === userId ? ownerId : userId
  const content = toText(visitView(tools.world, visit))
  // Whom the owner has blocked can visit the stand-in, but isn't heard of.
  const isUnheard = personOf(tools.world, ownerId).blacklist.includes(userId)
  const readers = isUnheard ? [userId] : [userId, ownerId]
  say(tools, { senderId, sessionId, sessionType: SessionType.User, chatType, content }, readers)
}

function end(tools: Tools, visit: Visit, endedBy?: string) {
  visit.isOver = true
  visit.friendliness = Math.min(100, 40 + visit.chats.length * 5)
  const requestId = visit.id
  const matches = { requestId, settingMatchResult: matchesOf(tools.world, visit), error: '' }
  tools.push(visit.userId, MQTTMessageType.PushAIStandInSettingMatchResult, matches)
  const friendliness = { requestId, friendlinessResult: visit.friendliness, error: '' }
  tools.push(visit.userId, MQTTMessageType.PushAIStandInFriendlinessResult, friendliness)
  report(tools, visit, ChatType.AIStandInSessionEnd, endedBy)
}

function endByHand(tools: Tools, visit: Visit, userId: string) {
  visit.manuallyEnd = true
  end(tools, visit, userId)
}

const answers = [
  '真的吗？我也是这么想的！',
  '我平时就喜欢这样，你呢？',
  '听起来很有意思，再多讲一点吧。',
  '哈哈，下次可以一起去。',
]
const goodbye = '今天聊得很开心，我先去忙啦，下次再聊！'

const answer = job('answer a visitor', async (tools, visitId: string, requestId: string, userId: string) => {
  const visit = visits(tools.world).get(visitId)
  const standIn = standIns(tools.world).get(visit?.ownerId ?? '')
  if (!standIn || !visit || visit.isOver) return
  const isLast = visit.chats.length + 1 >= longestVisit
  const said = isLast ? goodbye : answers[Math.floor(visit.chats.length / 2) % answers.length]!
  const audio = await spokenBy(tools, standIn.userId, standIn.speakerId, said)
  const chat = { id: tools.world.newId(), senderId: standIn.userId, audio }
  visit.chats.push(chat)
  const result = { requestId, chat: chatOf(chat), isOver: isLast, error: '' }
  tools.push([visit.userId, userId], MQTTMessageType.PushAIStandInChatAutoReply, result)
  if (isLast) end(tools, visit)
})

route('/stand_in/add_session_chat', async call => {
  const { world, user } = call
  standInFor(call)
  const visit = visitFor(call)
  if (visit.isOver) throw new Refusal(13009, '聊天已结束')
  const id = world.newId()
  const chat = {
    id,
    senderId: user.id,
    isManually: user.id === visit.ownerId,
    audio: await requiredVoiceOf(call, id),
  }
  visit.chats.push(chat)
  if (visit.chats.length === 1) report(call, visit, ChatType.AIStandInSessionStart)
  // What the owner says in person, the visitor hears of.
  if (user.id !== visit.userId) {
    const result = { requestId: id, chat: chatOf(chat), isOver: false, error: '' }
    call.push(visit.userId, MQTTMessageType.PushAIStandInChatAutoReply, result)
  }
  call.later(answerDelay, answer, visit.id, id, user.id)
  return { chat: chatOf(chat) }
})

route('/stand_in/manully_end', call => {
  const visit = visitFor(call)
  if (!visit.isOver) endByHand(call, visit, call.user.id)
})

/** What the first visitor says and is answered, in each of his two visits. */
const firstVisits = [
  ['听说你有分身了，我来看看。', '欢迎欢迎，你是第一个来的！'],
  ['周末有什么打算吗？', '想出去走走，要一起吗？'],
]

/** A demo friend talks to a new stand-in: he ends one visit, and leaves the next open. */
export const sendFirstVisitor = job('visit a new stand-in', async (tools, ownerId: string) => {
  const speakerId = standIns(tools.world).get(ownerId)?.speakerId
  if (!speakerId) return
  const userId = demoIdOf('陈晨')
  const visitorsVoice = standIns(tools.world).get(userId)?.speakerId ?? speakerId
  for (const lines of firstVisits) {
    const chats: Visit['chats'] = []
    for (const [index, line] of lines.entries()) {
      const [senderId, voice] = index % 2 ? [ownerId, speakerId] : [userId, visitorsVoice]
      chats.push({ id: tools.world.newId(), senderId, audio: await spokenBy(tools, senderId, voice, line) })
    }
    const visit = Object.assign(beginVisit(tools, userId, ownerId), { chats })
    report(tools, visit, ChatType.AIStandInSessionStart)
    if (lines !== firstVisits.at(-1)) endByHand(tools, visit, userId)
  }
})

import { AIStandInChat, AIStandInSession } from '../../src/model/ai_stand_in'
import { Audio } from '../../src/model/audio'
import { ChatType } from '../../src/model/enum/chat_type'
import { SessionType } from '../../src/model/enum/enums'
import { listOf, mapOf, text as textField } from '../../src/model/json'
import { MQTTMessageType } from '../../src/model/push_message'
import { numberedPage, page, Refusal, route, type Call, type Tools } from '../api'
import { requiredVoiceOf, type Plain } from '../attachments'
import { toText } from '../envelope'
import { say } from '../messages'
import { personOf, userOf } from '../people'
import { speakerFor } from '../speakers'
import {
  describe,
  makeStandIn,
  otherStandIns,
  paintPortrait,
  questions,
  settingOf,
  spokenBy,
  standInFor,
  standIns,
  type StandIn,
} from '../stand_ins'
import { table, type World } from '../world'

/** How long things take, in milliseconds. */
const checkDelay = 800
const creationDelay = 3000
const editDelay = 1000
const answerDelay = 1500

route('/stand_in/is_set_setting', ({ world, user }) => standIns(world).has(user.id))

const ownSetting = async (call: Call) => ({ settings: await settingOf(call, standInFor(call)) })
route('/stand_in/get_setting', ownSetting)
route('/stand_in/get_setting_detail', ownSetting)

route('/stand_in/get_setting_questions', async call => {
  const standIn = standIns(call.world).get(call.user.id)
  return { questions, settings: standIn ? await settingOf(call, standIn) : null }
})

/** Answers that were accepted: request id to the text. */
const checkedAnswers = table<{ userId: string; content: string }>('checkedAnswers')
/** Words, not a row of signs. */
const isAnswer = (content: string) => /\p{Letter}{2}/u.test(content)

route('/stand_in/check_key_content', ({ world, user, body, later }) => {
  const content = body.text('content').trim()
  const known = checkedAnswers(world).get(body.text('requestId'))
  if (known?.userId === user.id && known.content === content)
    return { requestId: body.text('requestId'), cached: true }
  const requestId = world.newId()
  later(checkDelay, tools => {
    const result = isAnswer(content) ? 'Yes' : 'No'
    if (result === 'Yes') checkedAnswers(tools.world).set(requestId, { userId: user.id, content })
    tools.push(user.id, MQTTMessageType.PushAIStandInCheckKeyContent, { requestId, result, error: '' })
  })
  return { requestId, cached: false }
})

/** The chosen and typed answers of a request, by question. */
function answersOf({ body }: Call): Map<string, string[]> {
  const chosen = body.read('selectSetting', mapOf(listOf(textField())))
  const typed = body.read('inputSetting', mapOf(textField()))
  const keys = new Set([...chosen.keys(), ...typed.keys()])
  const answers = [...keys].map(
    key => [key, [...(chosen.get(key) ?? []), typed.get(key) ?? ''].filter(Boolean)] as const,
  )
  return new Map(answers.filter(([, given]) => given.length))
}

/** Does something that takes a while to the user's stand-in, and pushes the settings as they are then. */
function edit(call: Call, work: (tools: Tools, standIn: StandIn) => unknown, delay = editDelay) {
  const requestId = call.world.newId()
  standInFor(call)
  call.later(delay, async tools => {
    const standIn = standInFor({ ...tools, user: call.user })
    await work(tools, standIn)
    const settings = await settingOf(tools, standIn)
    tools.push(call.user.id, MQTTMessageType.PushSetAIStandInSettings, { requestId, settings, error: '' })
  })
  return { requestId }
}

route('/stand_in/set_setting', call => {
  const answers = answersOf(call)
  const requestId = call.world.newId()
  call.later(creationDelay, async tools => {
    const standIn = makeStandIn(tools, personOf(tools.world, call.user.id), answers)
    const settings = await settingOf(tools, standIn)
    tools.push(call.user.id, MQTTMessageType.PushSetAIStandInSettings, { requestId, settings, error: '' })
  })
  return { requestId }
})

route('/stand_in/set_1setting', async call => {
  const standIn = standInFor(call)
  for (const [key, answers] of answersOf(call)) standIn.infos.set(key, answers)
  return ownSetting(call)
})

route('/stand_in/set_setting_name', call => {
  const name = call.body.text('name')
  return edit(call, (_tools, standIn) => Object.assign(standIn, { name }))
})
route('/stand_in/set_setting_desc', call => {
  const settingDesc = call.body.text('settingDesc')
  return edit(call, (_tools, standIn) => Object.assign(standIn, { settingDesc }))
})
route('/stand_in/set_setting_audio', call => {
  const [speakerId, openingLine] = [speakerFor(call).id, call.body.text('audioDesc')]
  return edit(call, (_tools, standIn) =>
    Object.assign(standIn, { speakerId, openingLine, descAudio: undefined }),
  )
})
route('/stand_in/reset_setting_name_desc', call =>
  edit(call, ({ world }, standIn) => {
    const { name, settingDesc } = describe(personOf(world, standIn.userId), standIn.infos)
    Object.assign(standIn, { name, settingDesc })
  }),
)
route('/stand_in/reset_setting_desc_audio', call => {
  const requestId = call.world.newId()
  const { userId } = standInFor(call)
  call.later(editDelay, async tools => {
    const standIn = standInFor({ ...tools, user: call.user })
    standIn.openingLine = `你好，我是${standIn.name}。想聊什么都可以，我一直在。`
    standIn.descAudio = await spokenBy(tools, userId, standIn.speakerId, standIn.openingLine)
    const result = { requestId, descAudio: standIn.descAudio, error: '' }
    tools.push(userId, MQTTMessageType.PushResetAIStandInSettingsDescAudio, result)
  })
  return { requestId }
})

route('/stand_in/create_setting_image', call =>
  edit(call, (tools, standIn) => standIn.images.unshift(paintPortrait(tools, standIn.userId)), creationDelay),
)
route('/stand_in/set_setting_image', call => {
  const standIn = standInFor(call)
  const image = call.body.text('image')
  if (!standIn.images.includes(image)) throw new Refusal(13006, '图片不存在')
  standIn.selectedImage = image
  return ownSetting(call)
})
route('/stand_in/remove_setting_image', call => {
  const standIn = standInFor(call)
  const image = call.body.text('image')
  standIn.images = standIn.images.filter(known => known !== image)
  if (standIn.selectedImage === image) standIn.selectedImage = standIn.images[0] ?? ''
  return ownSetting(call)
})

/** One conversation of a visitor with a stand-in. */
interface Visit {
  id: string
  userId: string
  ownerId: string
  chats: { id: string; senderId: string; audio: Plain<Audio> }[]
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

const users = (world: World, ids: string[]) => [...new Set(ids)].map(id => userOf(world, id))
const visitorsOf = ({ world, user }: Call) =>
  users(
    world,
    visitsWhere(world, ({ ownerId, userId }) => ownerId === user.id && userId !== user.id).map(
      ({ userId }) => userId,
    ),
  )
const visitedBy = ({ world, user }: Call) =>
  users(
    world,
    visitsWhere(world, ({ ownerId, userId }) => userId === user.id && ownerId !== user.id).map(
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

route('/stand_in/get_latest_session', call => {
  const { world, user, body, now } = call
  const ownerId = body.text('aiStandInUserId')
  const [open] = visitsWhere(
    world,
    visit => visit.userId === user.id && visit.ownerId === ownerId && !visit.isOver,
  )
  if (open) return visitReply(call, open)
  const begun = { id: world.newId(), userId: user.id, ownerId, chats: [], createdAt: now }
  const visit: Visit = { ...begun, manuallyEnd: false, isOver: false, friendliness: -1 }
  visits(world).set(visit.id, visit)
  return visitReply(call, visit)
})

/** Writes the beginning or the end into the conversation of the two people; trying out one's own leaves no trace. */
function report(tools: Tools, visit: Visit, chatType: ChatType) {
  const { userId: senderId, ownerId: sessionId } = visit
  if (senderId === sessionId) return
  const content = toText(visitView(tools.world, visit))
  say(tools, { senderId, sessionId, sessionType: SessionType.User, chatType, content }, [senderId, sessionId])
}

function end(tools: Tools, visit: Visit) {
  visit.isOver = true
  visit.friendliness = Math.min(100, 40 + visit.chats.length * 5)
  const requestId = visit.id
  const matches = { requestId, settingMatchResult: matchesOf(tools.world, visit), error: '' }
  tools.push(visit.userId, MQTTMessageType.PushAIStandInSettingMatchResult, matches)
  const friendliness = { requestId, friendlinessResult: visit.friendliness, error: '' }
  tools.push(visit.userId, MQTTMessageType.PushAIStandInFriendlinessResult, friendliness)
  report(tools, visit, ChatType.AIStandInSessionEnd)
}

const answers = [
  '真的吗？我也是这么想的！',
  '我平时就喜欢这样，你呢？',
  '听起来很有意思，再多讲一点吧。',
  '哈哈，下次可以一起去。',
]
const goodbye = '今天聊得很开心，我先去忙啦，下次再聊！'

route('/stand_in/add_session_chat', async call => {
  const { world, user } = call
  standInFor(call)
  const visit = visitFor(call)
  if (visit.isOver) throw new Refusal(13009, '聊天已结束')
  const id = world.newId()
  const chat = { id, senderId: user.id, audio: await requiredVoiceOf(call, id) }
  visit.chats.push(chat)
  if (visit.chats.length === 1) report(call, visit, ChatType.AIStandInSessionStart)
  call.later(answerDelay, async tools => {
    const standIn = standIns(tools.world).get(visit.ownerId)
    const current = visits(tools.world).get(visit.id)
    if (!standIn || !current || current.isOver) return
    const isLast = current.chats.length + 1 >= longestVisit
    const said = isLast ? goodbye : tools.world.pick(answers)
    const audio = await spokenBy(tools, standIn.userId, standIn.speakerId, said)
    const answer = { id: tools.world.newId(), senderId: standIn.userId, audio }
    current.chats.push(answer)
    const result = { requestId: id, chat: chatOf(answer), isOver: isLast, error: '' }
    tools.push(current.userId, MQTTMessageType.PushAIStandInChatAutoReply, result)
    if (isLast) end(tools, current)
  })
  return { chat: chatOf(chat) }
})

route('/stand_in/manully_end', call => {
  const visit = visitFor(call)
  if (visit.isOver) return
  visit.manuallyEnd = true
  end(call, visit)
})

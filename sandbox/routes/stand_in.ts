import { listOf, mapOf, text as textField } from '../../src/model/json'
import { MQTTMessageType } from '../../src/model/push_message'
import { job, Refusal, route, type Call, type Tools } from '../api'
import { personOf } from '../people'
import { speakerFor } from '../speakers'
import {
  describe,
  makeStandIn,
  paintPortrait,
  questions,
  settingOf,
  spokenBy,
  standInFor,
  standIns,
  type StandIn,
} from '../stand_ins'
import { table } from '../world'
import { sendFirstVisitor } from './stand_in_chat'

/** How long things take, in milliseconds. */
const checkDelay = 800
const creationDelay = 3000
const editDelay = 1000
const firstVisitorDelay = 5000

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

const check = job(
  'check an answer',
  ({ world, push }, requestId: string, userId: string, content: string) => {
    const result = isAnswer(content) ? 'Yes' : 'No'
    if (result === 'Yes') checkedAnswers(world).set(requestId, { userId, content })
    push(userId, MQTTMessageType.PushAIStandInCheckKeyContent, { requestId, result, error: '' })
  },
)

route('/stand_in/check_key_content', ({ world, user, body, later }) => {
  const content = body.text('content').trim()
  const known = checkedAnswers(world).get(body.text('requestId'))
  if (known?.userId === user.id && known.content === content)
    return { requestId: body.text('requestId'), cached: true }
  const requestId = world.newId()
  later(checkDelay, check, requestId, user.id, content)
  return { requestId, cached: false }
})

/** The chosen and typed answers of a request, by question; none where that was skipped. */
function answersOf({ body }: Call): Answers {
  const chosen = body.read('selectSetting', mapOf(listOf(textField())))
  const typed = body.read('inputSetting', mapOf(textField()))
  const keys = new Set([...chosen.keys(), ...typed.keys()])
  const answers = [...keys].map(
    key => [key, [...(chosen.get(key) ?? []), typed.get(key) ?? ''].filter(Boolean)] as const,
  )
  return new Map(answers)
}

async function tellSettings(tools: Tools, requestId: string, standIn: StandIn) {
  const settings = await settingOf(tools, standIn)
  tools.push(standIn.userId, MQTTMessageType.PushSetAIStandInSettings, { requestId, settings, error: '' })
}

/** Declares what takes a while to do to the user's stand-in. The settings as they are then are pushed. */
function edit<Given extends unknown[]>(
  name: string,
  work: (tools: Tools, standIn: StandIn, ...given: Given) => unknown,
  delay = editDelay,
) {
  const finish = job(name, async (tools, requestId: string, userId: string, ...given: Given) => {
    const standIn = standIns(tools.world).get(userId)
    if (!standIn) return
    await work(tools, standIn, ...given)
    await tellSettings(tools, requestId, standIn)
  })
  return (call: Call, ...given: Given) => {
    const requestId = call.world.newId()
    call.later(delay, finish, requestId, standInFor(call).userId, ...given)
    return { requestId }
  }
}

type Answers = Map<string, string[]>
const make = job('make a stand-in', async (tools, requestId: string, userId: string, answers: Answers) => {
  const isFirst = !standIns(tools.world).has(userId)
  const standIn = makeStandIn(tools, personOf(tools.world, userId), answers)
  if (isFirst) tools.later(firstVisitorDelay, sendFirstVisitor, userId)
  await tellSettings(tools, requestId, standIn)
})

route('/stand_in/set_setting', call => {
  const answers = new Map([...answersOf(call)].filter(([, given]) => given.length))
  const requestId = call.world.newId()
  call.later(creationDelay, make, requestId, call.user.id, answers)
  return { requestId }
})

route('/stand_in/set_1setting', async call => {
  const standIn = standInFor(call)
  for (const [key, answers] of answersOf(call))
    if (answers.length) standIn.infos.set(key, answers)
    else standIn.infos.delete(key)
  return ownSetting(call)
})

const change = edit('change a stand-in', (_tools, standIn, values: Partial<StandIn>) =>
  Object.assign(standIn, values),
)
route('/stand_in/set_setting_name', call => change(call, { name: call.body.text('name') }))
route('/stand_in/set_setting_desc', call => change(call, { settingDesc: call.body.text('settingDesc') }))

const giveVoice = edit(
  'give a stand-in a voice',
  (_tools, standIn, values: Pick<StandIn, 'speakerId' | 'openingLine'>) =>
    Object.assign(standIn, values, { descAudio: undefined }),
)
route('/stand_in/set_setting_audio', call =>
  giveVoice(call, { speakerId: speakerFor(call).id, openingLine: call.body.text('audioDesc') }),
)

const describeAnew = edit('describe a stand-in', ({ world }, standIn) => {
  const { name, settingDesc } = describe(personOf(world, standIn.userId), standIn.infos, standIn)
  Object.assign(standIn, { name, settingDesc })
})
route('/stand_in/reset_setting_name_desc', call => describeAnew(call))

const findOpeningLine = job('find an opening line', async (tools, requestId: string, userId: string) => {
  const standIn = standIns(tools.world).get(userId)
  if (!standIn) return
  const lines = [
    `你好，我是${standIn.name}。想聊什么都可以，我一直在。`,
    `嗨，我是${standIn.name}（挥手），今天有什么新鲜事吗？`,
  ]
  standIn.openingLine = lines.find(line => line !== standIn.openingLine)!
  standIn.descAudio = await spokenBy(tools, userId, standIn.speakerId, standIn.openingLine)
  const result = { requestId, descAudio: standIn.descAudio, error: '' }
  tools.push(userId, MQTTMessageType.PushResetAIStandInSettingsDescAudio, result)
})
route('/stand_in/reset_setting_desc_audio', call => {
  const requestId = call.world.newId()
  call.later(editDelay, findOpeningLine, requestId, standInFor(call).userId)
  return { requestId }
})

const paint = edit(
  'paint a stand-in',
  (tools, standIn) => standIn.images.unshift(paintPortrait(tools, personOf(tools.world, standIn.userId))),
  creationDelay,
)
route('/stand_in/create_setting_image', call => paint(call))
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

import { listOf, mapOf, text as textField } from '../../src/model/json'
import { MQTTMessageType } from '../../src/model/push_message'
import { Refusal, route, type Call, type Tools } from '../api'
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

/** The chosen and typed answers of a request, by question; none where that was skipped. */
function answersOf({ body }: Call): Map<string, string[]> {
  const chosen = body.read('selectSetting', mapOf(listOf(textField())))
  const typed = body.read('inputSetting', mapOf(textField()))
  const keys = new Set([...chosen.keys(), ...typed.keys()])
  const answers = [...keys].map(
    key => [key, [...(chosen.get(key) ?? []), typed.get(key) ?? ''].filter(Boolean)] as const,
  )
  return new Map(answers)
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
  const answers = new Map([...answersOf(call)].filter(([, given]) => given.length))
  const requestId = call.world.newId()
  call.later(creationDelay, async tools => {
    const isFirst = !standIns(tools.world).has(call.user.id)
    const standIn = makeStandIn(tools, personOf(tools.world, call.user.id), answers)
    if (isFirst) tools.later(firstVisitorDelay, soon => sendFirstVisitor(soon, standIn))
    const settings = await settingOf(tools, standIn)
    tools.push(call.user.id, MQTTMessageType.PushSetAIStandInSettings, { requestId, settings, error: '' })
  })
  return { requestId }
})

route('/stand_in/set_1setting', async call => {
  const standIn = standInFor(call)
  for (const [key, answers] of answersOf(call))
    if (answers.length) standIn.infos.set(key, answers)
    else standIn.infos.delete(key)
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
    const { name, settingDesc } = describe(personOf(world, standIn.userId), standIn.infos, standIn)
    Object.assign(standIn, { name, settingDesc })
  }),
)
route('/stand_in/reset_setting_desc_audio', call => {
  const requestId = call.world.newId()
  const { userId } = standInFor(call)
  call.later(editDelay, async tools => {
    const standIn = standInFor({ ...tools, user: call.user })
    const lines = [
      `你好，我是${standIn.name}。想聊什么都可以，我一直在。`,
      `嗨，我是${standIn.name}（挥手），今天有什么新鲜事吗？`,
    ]
    standIn.openingLine = lines.find(line => line !== standIn.openingLine)!
    standIn.descAudio = await spokenBy(tools, userId, standIn.speakerId, standIn.openingLine)
    const result = { requestId, descAudio: standIn.descAudio, error: '' }
    tools.push(userId, MQTTMessageType.PushResetAIStandInSettingsDescAudio, result)
  })
  return { requestId }
})

route('/stand_in/create_setting_image', call =>
  edit(
    call,
    (tools, standIn) => standIn.images.unshift(paintPortrait(tools, personOf(tools.world, standIn.userId))),
    creationDelay,
  ),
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

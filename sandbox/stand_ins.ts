import { AIStandInSetting, AIStandInSettingQuestion } from '../src/model/ai_stand_in'
import { Audio } from '../src/model/audio'
import { AISpeakerType } from '../src/model/enum/enums'
import { FailureCode } from '../src/net/response/failure_code'
import { Refusal, type Call, type Tools } from './api'
import { attachSpeech, type Plain } from './attachments'
import type { Person } from './people'
import { portrait, type Look } from './portraits'
import { speakers } from './speakers'
import { speak } from './speech'
import { pictureSizes } from './storage'
import { table, type World } from './world'

/** A persona that answers visitors on its owner's behalf. */
export interface StandIn extends Pick<AIStandInSetting, 'userId' | 'name' | 'settingDesc'> {
  /** Question key to answers. */
  infos: Map<string, string[]>
  /** Keys of portraits, newest first. */
  images: string[]
  selectedImage: string
  openingLine: string
  /** Spoken when somebody first wants to hear it. */
  descAudio?: Plain<Audio>
  speakerId: string
}

/** By their owners' ids. */
export const standIns = table<StandIn>('standIns')

const question = (
  key: string,
  text: string,
  option: string[],
  more: Partial<AIStandInSettingQuestion> = {},
) => AIStandInSettingQuestion.of({ key, question: text, option, maxNum: 3, manualInput: true, ...more })

const signs = '白羊 金牛 双子 巨蟹 狮子 处女 天秤 天蝎 射手 摩羯 水瓶 双鱼'
  .split(' ')
  .map(name => `${name}座`)

export const questions = [
  question('性格', '你是什么样的性格？', ['开朗', '安静', '幽默', '细心', '直爽'], { forceInput: true }),
  question('爱好', '你平时喜欢做什么？', ['音乐', '运动', '旅行', '美食', '游戏', '阅读'], {
    forceInput: true,
  }),
  question('职业', '你是做什么的？', ['学生', '上班族', '自由职业', '创业'], { maxNum: 1 }),
  question('交友偏好', '你想认识什么样的朋友？', ['有趣的人', '同城的人', '爱好相同的人']),
  question('星座', '你是什么星座？', signs, { maxNum: 1, manualInput: false }),
]

export function standInFor({ world, user }: Pick<Call, 'world' | 'user'>): StandIn {
  const standIn = standIns(world).get(user.id)
  if (!standIn) throw new Refusal(FailureCode.NoOwnStandIn, '你还没有创建AI分身')
  return standIn
}

/** The settings as they travel, with the opening line spoken. */
export async function settingOf(tools: Tools, standIn: StandIn): Promise<AIStandInSetting> {
  const { userId, name, settingDesc, infos, images, selectedImage, openingLine, speakerId } = standIn
  const speaker = speakers(tools.world).get(speakerId)
  standIn.descAudio ??= await spokenBy(tools, userId, speakerId, openingLine)
  return AIStandInSetting.fromJson({
    id: userId,
    userId,
    name,
    settingDesc,
    infos: Object.fromEntries(infos),
    keys: questions.map(({ key }) => key),
    descAudio: standIn.descAudio,
    images: images.map(path => ({ path, ...pictureSizes(path) })),
    selectedImagePath: selectedImage,
    selectedImageLarge: selectedImage && pictureSizes(selectedImage).large,
    modelId: speaker?.modelId,
    modelType: speaker?.modelType,
    speakerId,
  })
}

export async function spokenBy(
  tools: Tools,
  ownerId: string,
  speakerId: string,
  text: string,
): Promise<Plain<Audio>> {
  const id = tools.world.newId()
  const speech = await speak(text, speakers(tools.world).get(speakerId)?.pitch)
  return attachSpeech(tools, ownerId, id, speech, text)
}

const backgrounds = ['987BFF', '7FB7BE', 'F7A072', '84A98C', 'D7BCE8']

/** By the owner's gender: unknown, male, female. */
const hairstyles: Look['hairstyle'][][] = [['long', 'short', 'bun'], ['short'], ['long', 'bun']]

export function paintPortrait(
  { world, storage }: Pick<Tools, 'world' | 'storage'>,
  { id, profile }: Person,
): string {
  const look: Look = {
    background: world.pick(backgrounds),
    clothes: world.pick(['3D6FB6', 'F2C94C', 'E76F51', 'F4F1DE', '3D405B']),
    hair: world.pick(['2B2523', '7B4B2A', '4A2F27']),
    hairstyle: world.pick(hairstyles[profile.gender] ?? hairstyles[0]!),
    glasses: world.random() < 0.3,
    size: 540,
    isUpright: true,
  }
  const key = `d/ai_si/${id}/${world.newId()}`
  storage.put(key, portrait(look), 'image/png')
  return key
}

const manners = [
  { title: '的分身', talk: '说话自然亲切，喜欢主动聊自己的生活。' },
  { title: '二号', talk: '反应很快，爱开小玩笑，总能把话接下去。' },
  { title: '的影子', talk: '话不多，很会倾听，常常问对方的感受。' },
]

/** What the app's editors take, in code units. */
const longestName = 15
const longestDescription = 500

/** The beginning of a text, which ends with a whole character. */
const beginning = (text: string, length: number) => text.slice(0, length).replace(/\p{Surrogate}$/u, '')

/** What the server makes of the answers by itself. With the texts as they are, it makes other ones. */
export function describe({ profile }: Person, infos: Map<string, string[]>, present?: StandIn) {
  const last = manners.findIndex(({ talk }) => present?.settingDesc.endsWith(talk))
  const { title, talk } = manners[(last + 1) % manners.length]!
  const about = [...infos].map(([key, answers]) => `${key}：${answers.join('、')}`).join('；')
  const name = beginning(profile.name || '小语', longestName - title.length) + title
  return {
    name,
    settingDesc: [beginning(about, longestDescription - talk.length - 1), talk].filter(Boolean).join('。'),
    openingLine: `你好呀，我是${name}，很高兴认识你，你今天过得怎么样？`,
  }
}

export function makeStandIn(
  tools: Pick<Tools, 'world' | 'storage'>,
  owner: Person,
  infos: Map<string, string[]>,
) {
  const { world } = tools
  const image = paintPortrait(tools, owner)
  const standIn: StandIn = {
    userId: owner.id,
    ...describe(owner, infos),
    infos,
    images: [image],
    selectedImage: image,
    speakerId: world.pick(
      [...speakers(world).values()].filter(({ modelType }) => modelType !== AISpeakerType.User),
    ).id,
  }
  standIns(world).set(owner.id, standIn)
  return standIn
}

/** Those whose stand-ins somebody can meet. */
export const otherStandIns = (world: World, userId: string) =>
  [...standIns(world).values()].filter(standIn => standIn.userId !== userId)

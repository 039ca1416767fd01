import { AISpeaker } from '../src/model/ai_speaker'
import { Audio } from '../src/model/audio'
import { AISpeakerType } from '../src/model/enum/enums'
import { AISpeakerTrainJobState, Language } from '../src/model/enum/named_enums'
import { MQTTMessageType } from '../src/model/push_message'
import { FailureCode } from '../src/net/response/failure_code'
import { TurnsByKey } from '../src/utils/turns'
import { Refusal, type Call, type Tools } from './api'
import { avatarPaths, keepSpeech, type Plain } from './attachments'
import { closedState, personOf, userOf } from './people'
import { speak } from './speech'
import { table, type World } from './world'

/** A line that the owner of a new voice reads aloud. */
export interface TrainingLine {
  num: number
  text: string
  audio?: Plain<Audio>
}

/** A voice that can speak texts. */
export interface Speaker extends Pick<
  AISpeaker,
  'id' | 'modelId' | 'modelType' | 'name' | 'tags' | 'isPublic' | 'createdAt' | 'tryCount'
> {
  ownerId: string
  /** What tells it from the others. */
  pitch: number
  /** The key of its picture, if it has one. */
  avatar: string
  language: Language
  state: AISpeakerTrainJobState
  /** Ready phrases, the first of which is its sample; spoken when somebody first wants to hear them. */
  phrases: Plain<Audio>[]
  trainingLines: TrainingLine[]
  tryAudio?: Plain<Audio>
}

export const speakers = table<Speaker>('speakers')

const phraseTexts = [
  '你好，很高兴认识你。',
  '早上好！',
  '我马上就到。',
  '哈哈，太有意思了。',
  '晚安，做个好梦。',
]

/** Whoever asks while a voice speaks its phrases waits for them: each is there once. */
const speaking = new TurnsByKey()

/** Speaks phrases that nobody has heard yet: all of them, or the sample alone. */
const prepare = (tools: Tools, speaker: Speaker, count: number) =>
  speaking.take(speaker.id, async () => {
    if (speaker.state !== AISpeakerTrainJobState.Available) return
    for (const text of phraseTexts.slice(speaker.phrases.length, count)) {
      const id = tools.world.newId()
      const audioPath = `d/ai_of_spk/${speaker.id}/${id}`
      const voice = keepSpeech(tools, id, await speak(text, speaker.pitch), { userId: '', audioPath, text })
      const { duration, size } = voice
      speaker.phrases.push({ id, audioPath, duration, size, asrContent: text, createdAt: tools.now })
    }
  })

const view = ({ world }: Tools, speaker: Speaker, readerId: string) => {
  const { ownerId, avatar, phrases, trainingLines, tryAudio, pitch: _, ...plain } = speaker
  const record = AISpeaker.of({
    ...plain,
    ...(avatar && avatarPaths(avatar)),
    user: userOf(world, ownerId),
    sampleAudio: Audio.of(phrases[0] ?? {}),
    audioList: phrases.map(phrase => Audio.of(phrase)),
    supportLanguages: ['中文', '英文'],
    trainInfo: { waitingMinutes: 5 },
  })
  // Whoever may use a voice needn't hear the recordings that it was made of.
  const audioResourceList = readerId === ownerId ? trainingLines : []
  // Written by hand, since the app's own records drop what only the server tells.
  return { ...record.toJson(), audioResourceList, tryAudio }
}

/** A voice with all that it has ready to say. */
export async function speakerView(tools: Tools, speaker: Speaker, readerId: string) {
  await prepare(tools, speaker, phraseTexts.length)
  return view(tools, speaker, readerId)
}

/** Voices with their samples. */
export async function speakerViews(tools: Tools, list: Speaker[], readerId: string) {
  for (const speaker of list) await prepare(tools, speaker, 1)
  return list.map(speaker => view(tools, speaker, readerId))
}

/** The voice that a request names, if its sender may use it. */
export function speakerFor({ world, user, body }: Call): Speaker {
  const speaker = speakers(world).get(body.text('speakerId'))
  if (!speaker) throw new Refusal(FailureCode.SpeakerRemoved, 'AI语音机器人已删除')
  if (personOf(world, speaker.ownerId).profile.state === closedState)
    throw new Refusal(FailureCode.AccountClosed, 'AI语音机器人所属用户账号已注销')
  if (speaker.modelType === AISpeakerType.User && !speaker.isPublic && speaker.ownerId !== user.id)
    throw new Refusal(FailureCode.SpeakerForbidden, '没有访问权限')
  return speaker
}

export function ownSpeaker(call: Call): Speaker {
  const speaker = speakerFor(call)
  if (speaker.ownerId !== call.user.id) throw new Refusal(FailureCode.SpeakerForbidden, '没有访问权限')
  return speaker
}

const linesToRead: Partial<Record<Language, string[]>> = {
  [Language.ZH]: [
    '春天来了，公园里的樱花全都开了。',
    '请问去火车站应该坐几路公共汽车？',
    '他把旧自行车修好，又骑了三千公里。',
    '窗外下着小雨，屋里飘着咖啡的香味。',
    '我们约好周六下午两点在图书馆见面。',
    '妈妈做的红烧肉，谁也学不会那个味道。',
    '飞机穿过云层，阳光一下子照了进来。',
    '这道数学题，我想了整整一个晚上。',
    '小猫趴在键盘上，怎么劝也不肯走。',
    '祝你生日快乐，愿望都能慢慢实现！',
  ],
  [Language.EN]: [
    'The morning train was late again, but nobody seemed to mind.',
    'Could you tell me where the nearest library is?',
    'She planted tomatoes on the balcony and talked to them every day.',
    'We watched the storm from the kitchen window.',
    'Please leave a message after the tone.',
    'He has been learning the guitar for three weeks.',
    'There is nothing better than fresh bread in the morning.',
    'My grandfather still writes letters by hand.',
    'The lake was so quiet that we could hear the snow.',
    'Let me know as soon as you get home.',
  ],
  [Language.JA]: [
    '今日はとてもいい天気ですね。',
    '駅までどのくらいかかりますか。',
    '週末に友達と山に登りました。',
    'このお茶は香りがいいです。',
    '明日の朝、早く起きなければなりません。',
    '妹は猫を二匹飼っています。',
    '窓を開けてもいいですか。',
    '映画は七時に始まります。',
    '雨の音を聞くのが好きです。',
    'お誕生日おめでとうございます。',
  ],
}

/** Ten more lines to read, in the voice's language. */
export function addTrainingLines({ trainingLines, language }: Speaker) {
  const texts = linesToRead[language] ?? linesToRead[Language.ZH]!
  const round = trainingLines.length / texts.length
  for (const text of texts)
    trainingLines.push({ num: trainingLines.length + 1, text: round ? `${text}（${round + 1}）` : text })
}

export function addSpeaker(
  { world, now }: Tools,
  speaker: Pick<Speaker, 'ownerId' | 'name'> & Partial<Speaker>,
): Speaker {
  const added: Speaker = {
    id: world.newId(),
    modelId: world.newId(),
    modelType: AISpeakerType.Official,
    tags: [],
    isPublic: true,
    createdAt: now,
    tryCount: 0,
    pitch: 20 + Math.floor(world.random() * 60),
    avatar: '',
    language: Language.ZH,
    state: AISpeakerTrainJobState.Available,
    phrases: [],
    trainingLines: [],
    ...speaker,
  }
  speakers(world).set(added.id, added)
  return added
}

/** Gives somebody a voice that only waits to learn how they sound, and tells them. */
export async function offerNewVoice(tools: Tools, ownerId: string) {
  const speaker = addSpeaker(tools, {
    ownerId,
    name: '我的声音',
    modelType: AISpeakerType.User,
    isPublic: false,
    state: AISpeakerTrainJobState.WaitingAudios,
  })
  addTrainingLines(speaker)
  tools.push(ownerId, MQTTMessageType.PushAIUserSpeakerPrepared, {
    speaker: await speakerView(tools, speaker, ownerId),
  })
}

/** Which voice somebody speaks with, and which ones are awake for them. */
const voicesInUse = table<{ speakerId: string; awakeIds: string[] }>('voicesInUse')

export const voiceInUseOf = (world: World, userId: string): Speaker | undefined =>
  speakers(world).get(voicesInUse(world).get(userId)?.speakerId ?? '')

export const isAwake = (world: World, userId: string, speakerId: string) =>
  voicesInUse(world).get(userId)?.awakeIds.includes(speakerId) ?? false

/** What was asked for last is in use, whichever voice wakes first. */
export function useVoice(world: World, userId: string, speakerId: string) {
  voicesInUse(world).set(userId, { speakerId, awakeIds: voicesInUse(world).get(userId)?.awakeIds ?? [] })
}

export function wakeVoice(world: World, userId: string, speakerId: string) {
  const voices = voicesInUse(world).get(userId)
  if (!voices || voices.awakeIds.includes(speakerId)) return
  voicesInUse(world).set(userId, { ...voices, awakeIds: [...voices.awakeIds, speakerId] })
}

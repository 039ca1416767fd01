import { AISpeakerSampleType, AISpeakerType, NotificationType, ObjectType } from '../../src/model/enum/enums'
import { AISpeakerTrainJobState, toLanguage } from '../../src/model/enum/named_enums'
import { MQTTMessageType } from '../../src/model/push_message'
import { FailureCode } from '../../src/net/response/failure_code'
import { job, numberedPage, Refusal, route, type Call, type Tools } from '../api'
import { recordings } from '../assets'
import { requiredVoiceOf, attachSpeech, uploaded } from '../attachments'
import { codeUrl, scannable } from '../codes'
import { takeGrant } from '../grants'
import { notify } from '../notifications'
import {
  addTrainingLines,
  isAwake,
  offerNewVoice,
  ownSpeaker,
  speakerFor,
  speakers,
  speakerView,
  speakerViews,
  useVoice,
  wakeVoice,
  voiceInUseOf,
  type Speaker,
} from '../speakers'
import { speak } from '../speech'

/** How long things take, in milliseconds. */
const wakingDelay = 3000
const switchingDelay = 500
const trialDelay = 1500
const trainingDelay = 10_000

const mostTrainingClips = 50
/** The head of the directory is the first page of its official voices. */
const headSize = 30

const ofType = ({ world }: Tools, type: AISpeakerType) =>
  [...speakers(world).values()].filter(({ modelType }) => modelType === type)
const ownVoices = (call: Call) =>
  ofType(call, AISpeakerType.User)
    .filter(({ ownerId }) => ownerId === call.user.id)
    .reverse()

const views = (call: Call, list: Speaker[]) => speakerViews(call, list, call.user.id)

route('/speaker/get_head_spks', async call => ({
  officialSpeakers: await views(call, ofType(call, AISpeakerType.Official).slice(0, headSize)),
  userSpeakers: await views(call, ownVoices(call)),
}))

const list = (find: (call: Call) => Speaker[]) => async (call: Call) => ({
  speakers: await views(call, numberedPage(call.body, find(call))),
})
route(
  '/speaker/get_official_spks',
  list(call => ofType(call, AISpeakerType.Official)),
)
route('/speaker/get_user_spks', list(ownVoices))
route(
  '/speaker/get_spks',
  list(call => {
    const open = ofType(call, call.body.integer('modelType')).filter(({ isPublic }) => isPublic)
    return [...new Set([...open, ...ownVoices(call)])]
  }),
)
route(
  '/speaker/get_latest_spks',
  list(call => [...ownVoices(call), ...ofType(call, AISpeakerType.Official)]),
)

const reply = async (call: Call, speaker: Speaker) => ({
  speaker: await speakerView(call, speaker, call.user.id),
})

route('/speaker/get_spk', call => reply(call, speakerFor(call)))

route('/speaker/spk_share_url', call => codeUrl(call, ObjectType.AISpeaker, speakerFor(call).id))
scannable(ObjectType.AISpeaker, ({ world }, { objectId }) => {
  const speaker = speakers(world).get(objectId)
  if (!speaker) throw new Refusal(FailureCode.SpeakerRemoved, 'AI语音机器人已删除')
  return { modelId: speaker.modelId, modelType: speaker.modelType, speakerId: speaker.id }
})

route('/speaker/in_use_spk', async call => {
  const speaker = voiceInUseOf(call.world, call.user.id)
  return speaker ? reply(call, speaker) : {}
})

const wake = job('wake a voice', ({ world, push }, initRequestId: string, userId: string, id: string) => {
  wakeVoice(world, userId, id)
  push(userId, MQTTMessageType.PushUseSpeakerInit, { initRequestId, error: '' })
})

route('/speaker/use_spk', call => {
  const { id } = speakerFor(call)
  const initRequestId = call.world.newId()
  const delay = isAwake(call.world, call.user.id, id) ? switchingDelay : wakingDelay
  useVoice(call.world, call.user.id, id)
  call.later(delay, wake, initRequestId, call.user.id, id)
  return { initRequestId }
})

const tellOfSwitch = job('switch voices', ({ push }, switchRequestId: string, userId: string) =>
  push(userId, MQTTMessageType.PushUseSpeakerSwitch, { switchRequestId, error: '' }),
)

route('/speaker/switch_spk', call => {
  useVoice(call.world, call.user.id, speakerFor(call).id)
  call.later(switchingDelay, tellOfSwitch, call.world.newId(), call.user.id)
})

const change = (edit: (call: Call, speaker: Speaker) => unknown) => async (call: Call) => {
  const speaker = ownSpeaker(call)
  await edit(call, speaker)
  return reply(call, speaker)
}

route(
  '/speaker/update_spk_avatar',
  change((call, speaker) => {
    speaker.avatar = uploaded(call, takeGrant(call, call.body.text('requestId')), call.body.text('avatar'))
  }),
)
route(
  '/speaker/edit_spk_name',
  change(({ body }, speaker) => {
    const name = body.text('name').trim()
    if (!name) throw new Refusal(9002, '名称不能为空')
    speaker.name = name
  }),
)
route(
  '/speaker/set_spk_is_public',
  change(({ body }, speaker) => {
    speaker.isPublic = body.flag('isPublic')
  }),
)
route(
  '/speaker/delete_spk',
  change(({ world }, { id }) => speakers(world).delete(id)),
)

// Training: the owner reads lines, then the voice needs a while.

route('/speaker/create_spk', call => offerNewVoice(call, call.user.id))

route('/speaker/get_waiting_audios_spk', async call => ({
  ...(await reply(call, ownSpeaker(call))),
  maxUploadAudioCount: mostTrainingClips,
}))
route(
  '/speaker/update_spk_train_texts_lan',
  change(({ body }, speaker) => {
    Object.assign(speaker, { language: toLanguage(body.text('language')), trainingLines: [] })
    addTrainingLines(speaker)
  }),
)
route(
  '/speaker/add_spk_train_texts',
  change((_call, speaker) => addTrainingLines(speaker)),
)

function lineOf({ body }: Call, { trainingLines }: Speaker) {
  const line = trainingLines.find(({ text }) => text === body.text('text'))
  if (!line) throw new Refusal(9020, '短句不存在')
  return line
}
route(
  '/speaker/edit_spk_res_audio',
  change(async (call, speaker) => {
    const line = lineOf(call, speaker)
    // The sandbox understands nothing: it trusts that the line was read.
    line.audio = { ...(await requiredVoiceOf(call, call.world.newId())), asrContent: line.text }
  }),
)
route(
  '/speaker/edit_spk_res_audio_content',
  change((call, speaker) => {
    const { audio } = lineOf(call, speaker)
    if (audio) audio.editContent = call.body.text('editContent')
  }),
)

const trial = '你好，这是我的新声音。'
const tryOut = job('try a voice', async (tools, jobId: string, userId: string, speakerId: string) => {
  const speaker = speakers(tools.world).get(speakerId)
  const outputAudio = attachSpeech(tools, userId, jobId, await speak(trial, speaker?.pitch), trial)
  if (speaker) speaker.tryAudio = outputAudio
  tools.push(userId, MQTTMessageType.PushAITtsClone, { jobId, outputAudio, error: '' })
})

route('/speaker/try_spk_audio', call => {
  const speaker = ownSpeaker(call)
  const tryJobId = call.world.newId()
  speaker.tryCount++
  call.later(trialDelay, tryOut, tryJobId, call.user.id, speaker.id)
  return { tryJobId, tryCount: speaker.tryCount }
})

const finishTraining = job('finish a training', async (tools, speakerId: string) => {
  const trained = speakers(tools.world).get(speakerId)
  if (!trained) return
  trained.state = AISpeakerTrainJobState.Available
  const content = { speaker: await speakerView(tools, trained, trained.ownerId) }
  const kind = NotificationType.AISpeakerAvailable
  notify(tools, trained.ownerId, MQTTMessageType.PushSpeakerAvailable, kind, content)
})

function train(call: Call) {
  const speaker = ownSpeaker(call)
  speaker.state = AISpeakerTrainJobState.Training
  call.later(trainingDelay, finishTraining, speaker.id)
}
route('/speaker/start_spk_train', train)
route('/speaker/start_gen_spk', train)
route('/speaker/restart_gen_spk', train)

/** How to record for a voice, and how not to. */
const samples: [
  type: AISpeakerSampleType,
  name: string,
  comment: string,
  recording: keyof typeof recordings,
  uploads: number,
][] = [
  [
    AISpeakerSampleType.Correct,
    '安静的房间',
    '声音清晰，没有杂音，语速自然，生成的声音很像本人。',
    'morning',
    7,
  ],
  [AISpeakerSampleType.Correct, '讲一个故事', '语气有起伏，停顿自然，生成的声音富有感情。', 'song', 1],
  [AISpeakerSampleType.Error, '太短的语音', '语音过短，机器人学不到说话的习惯。', 'short', 2],
]

route('/speaker/get_spk_samples', ({ body, storage, now }) => {
  const rows = samples.filter(([type]) => type === body.integer('sampleType'))
  const speakerSamples = numberedPage(body, rows).map(([sampleType, name, comment, recording, uploads]) => {
    const { bytes, duration, text } = recordings[recording]
    const audioPath = `d/ai_spk_sample/${recording}`
    if (!storage.get(audioPath)) storage.put(audioPath, bytes, 'audio/ogg')
    const audio = { id: recording, audioPath, duration, size: bytes.length, asrContent: text, createdAt: now }
    const id = `sample-${recording}`
    return {
      id,
      name,
      comment,
      sampleType,
      audioSampleList: [audio],
      audioResourceList: Array.from({ length: uploads }, (_, at) => ({ ...audio, id: `${recording}-${at}` })),
      createdAt: now,
    }
  })
  return { speakerSamples }
})

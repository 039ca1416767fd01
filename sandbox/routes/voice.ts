import { MQTTMessageType } from '../../src/model/push_message'
import { FailureCode } from '../../src/net/response/failure_code'
import { job, Refusal, route, type Call } from '../api'
import {
  keepSpeech,
  type KnownVoice,
  knownVoices,
  measureRecording,
  lastingFolder,
  uploaded,
} from '../attachments'
import { grants } from '../grants'
import { isAwake, speakerFor } from '../speakers'
import { speak } from '../speech'

/** How long the two jobs take, in milliseconds. */
const recognitionDelay = 500
const synthesisDelay = 500
const longestText = 200

/** What the sandbox, which understands nothing, hears: as many of these clauses as fit into the time. */
const heard =
  '好的，我知道了。那我们明天下午三点在老地方见吧。记得带上相机，天气预报说会有很好看的晚霞。到了给我打个电话。'
const charactersPerSecond = 4

function transcript(duration: number): string {
  const length = Math.round((duration / 1e6) * charactersPerSecond)
  const [clauses = '好的，'] = heard.slice(0, length).match(/^.*[，。]/) ?? []
  return clauses.replace(/，$/, '。')
}

const tellWhatWasSaid = job(
  'recognise',
  ({ world, push }, id: string, voice: KnownVoice, language: string) => {
    const { userId, ...recognised } = voice
    knownVoices(world).set(id, voice)
    const result = { asrRequestId: id, language, ...recognised, error: '' }
    push(userId, MQTTMessageType.PushAutomaticSpeechRecognition, result)
  },
)

route('/voice/asr', async call => {
  const { body, world, user } = call
  const grant = grants(world).get(body.text('requestId'))
  if (grant?.userId !== user.id || !grant.types.includes(body.integer('ossPutType')))
    throw new Refusal(6010, '请求已失效，请重试')
  const audioPath = uploaded(call, grant, body.text('audioPath'))
  const recording = await measureRecording(call, audioPath)
  const asrRequestId = world.newId()
  const voice = { userId: user.id, audioPath, text: transcript(recording.duration), ...recording }
  call.later(recognitionDelay, tellWhatWasSaid, asrRequestId, voice, body.text('language'))
  return { asrRequestId }
})

const speakText = job(
  'speak a text',
  async (tools, id: string, userId: string, text: string, pitch: number) => {
    const audioPath = `${lastingFolder(userId, id)}/audio/audio`
    const { duration, size } = keepSpeech(tools, id, await speak(text, pitch), { userId, audioPath, text })
    const result = { ttsCloneRequestId: id, text, audioPath, duration, size, error: '' }
    tools.push(userId, MQTTMessageType.PushTextToSpeechClone, result)
  },
)

function synthesise(call: Call) {
  const { body, user, world } = call
  const { id, pitch } = speakerFor(call)
  const text = body.text('text').trim()
  if (!text || text.length > longestText) throw new Refusal(9002, `请输入1到${longestText}个字`)
  if (!isAwake(world, user.id, id)) throw new Refusal(FailureCode.SpeakerNotAwake, 'AI语音机器人正在休息')
  const ttsCloneRequestId = world.newId()
  call.later(synthesisDelay, speakText, ttsCloneRequestId, user.id, text, pitch)
  return { ttsCloneRequestId }
}

route('/voice/tts_clone', synthesise)
route('/voice/tts_speed', synthesise)

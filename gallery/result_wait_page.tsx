import { useEffect, useState } from 'preact/hooks'
import { TtsCloneResultEvent } from '../src/eventbus/events'
import { addressOf, PrefsAISpeakerSetting } from '../src/manager/settings/prefs_ai_speaker_setting'
import { ResultWait } from '../src/answers/result_wait'
import { TtsCloneResult } from '../src/model/job_result'
import { MQTTMessageType } from '../src/model/push_message'
import { HttpApi } from '../src/net/http_api'
import { Openers } from './openers'
import { Shown, Told } from './phone'
import { me, server, speaker } from './sandbox_phone'
import { stage } from './stage'

const speak = () => HttpApi.ttsClone({ text: '你好，今天过得怎么样？', ...addressOf(speaker) })

/** The result is pushed while this reply is still on its way. */
async function speakWithSlowReply() {
  const reply = await speak()
  await new Promise(resolve => setTimeout(resolve, 4000))
  return reply
}

async function speakInVain() {
  await server.reply({ path: HttpApi.ttsClone.path, code: 6100, msg: '今天的次数用完了' })
  return speak()
}

/** The sandbox's own results come before any time-out, so this one is pushed by hand. */
async function speakSlowly() {
  const ttsCloneRequestId = crypto.randomUUID()
  await server.reply({ path: HttpApi.ttsClone.path, data: { ttsCloneRequestId } })
  const result = TtsCloneResult.of({ ttsCloneRequestId, duration: 2_000_000 }).toJson()
  setTimeout(() => void server.push(me.id, MQTTMessageType.PushTextToSpeechClone, result), 4000)
  return speak()
}

export default stage(({ screen }) => {
  const [wait] = useState(() => new ResultWait(screen, TtsCloneResultEvent))
  const [lines, setLines] = useState<string[]>([])
  // A voice that sleeps takes no job.
  useEffect(() => void PrefsAISpeakerSetting.useAISpeaker(speaker), [])

  async function run(name: string, request = speak, timeout = 20_000) {
    const start = Date.now()
    const tell = (what: string) =>
      setLines(before => [...before, `${name}, after ${Date.now() - start} ms: ${what}`])
    const describe = ({ duration }: TtsCloneResult) => `a voice of ${(duration / 1e6).toFixed(1)} s`
    const outcome = await wait.run({
      request,
      matches: (result, reply) => result.ttsCloneRequestId === reply.ttsCloneRequestId,
      timeout,
      onLate: result => tell(`late, ${describe(result)}`),
    })
    if (outcome.kind === 'result') tell(describe(outcome.result))
    else tell(outcome.kind === 'refused' ? `refused, ${outcome.msg}` : outcome.kind)
  }

  const openers = {
    result: () => run('result'),
    beforeItsReply: () => run('beforeItsReply', speakWithSlowReply),
    refused: () => run('refused', speakInVain),
    afterTheTimeOut: () => run('afterTheTimeOut', speakSlowly, 1000),
    replaced: () => Promise.all([run('replaced'), run('its successor')]),
  }
  return (
    <Shown name="ResultWait: the sandbox speaks a text, and pushes the voice">
      <Openers openers={openers} />
      <Told>{lines.join('\n')}</Told>
    </Shown>
  )
})

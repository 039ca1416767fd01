import { job, type Tools } from './api'
import { attachSpeech } from './attachments'
import { isPlayed, pitchOf } from './demo_people'
import { groups } from './chat_groups'
import { participantsOf, type Session } from './messages'
import { speak } from './speech'
import { addVoice, sessionFor, startTopic, stopTopic, type TopicRow, topics } from './topics'

/** In milliseconds. */
const answerDelay = 2000
const secondsBetweenVoices = 40

const answers = [
  '说得好，我也这么觉得。',
  '有意思，再多讲一点吧。',
  '听到了，让我想一想。',
  '这个话题我喜欢。',
]

/** Each by the speaker's place among the group's other members. */
const aboutDinner: [number, string][] = [
  [0, '周五晚上吃什么？大家说说看。'],
  [0, '我先提一个，巷子口的火锅。'],
  [1, '上周刚吃过，换个清淡的吧。'],
  [2, '湖边新开了一家粤菜，听说不错。'],
  [0, '那就粤菜，我去订位子。'],
]

async function speakInTopic(tools: Tools, topic: TopicRow, senderId: string, text: string) {
  const speech = await speak(text, pitchOf(senderId))
  const id = tools.world.newId()
  addVoice(tools, topic, { id, senderId, audio: attachSpeech(tools, senderId, id, speech, text) })
}

/**
 * A topic that the others of a group have held and closed; its notices lead to it. Its voices take a while to make,
 * so that is left to the function that it gives.
 */
export function holdTopic(tools: Tools, session: Session, userId: string) {
  const others = groups(tools.world)
    .get(session.sessionId)!
    .memberIds.filter(id => id !== userId)
  const at = (turn: number) => ({ ...tools, now: tools.now + turn * secondsBetweenVoices })
  const topic = startTopic(tools, others[0]!, session)
  stopTopic(at(aboutDinner.length + 1), others[0]!, topic)
  return async () => {
    for (const [turn, [speaker, text]] of aboutDinner.entries())
      await speakInTopic(at(turn + 1), topic, others[speaker]!, text)
  }
}

const speakWhileItRuns = job('speak in a topic', (tools, topicId: string, senderId: string, text: string) => {
  const topic = topics(tools.world).get(topicId)
  return topic?.endedAt === 0 && speakInTopic(tools, topic, senderId, text)
})

/** One of the demo people answers what somebody real has said. */
export function answerInTopic({ world, later }: Tools, topic: TopicRow, speakerId: string) {
  const listeners = participantsOf(world, speakerId, sessionFor(speakerId, topic))
  const played = listeners.filter(id => isPlayed(world, id))
  if (!played.length || played.includes(speakerId)) return
  later(answerDelay, speakWhileItRuns, topic.id, world.pick(played), world.pick(answers))
}

import { afterEach, expect, test, vi } from 'vitest'
import { Audio } from '../../../../model/audio'
import { ChatType } from '../../../../model/enum/chat_type'
import { nowInSeconds } from '../../../../model/time'
import { recordedVoice } from '../../../../model/voice'
import { HttpErrorResponse } from '../../../../net/network'
import { answerRequests, newPhone, signIn } from '../../../../testing/account'
import { fromLi, withLi } from '../../../../testing/conversation'
import { hearMessages } from '../../../../testing/messages'
import { pause } from '../../../../utils/pause'
import { TopicPlayerPageState } from './topic_player_page_state'

afterEach(() => vi.restoreAllMocks())

test('a voice in a topic that got lost isn’t taken for the next one, which says the same and is on its way', async () => {
  const phone = await newPhone()
  phone.methods.set('speech voices', () => [])
  for (const channel of ['speech', 'audio player']) phone.methods.set(`${channel} stop`, () => {})
  await signIn('me')
  hearMessages()
  const spoken: unknown[] = []
  const audio = Audio.of({ id: 'v', audioPath: 'd/v', asrContent: '嗯' })
  let requests = 0
  answerRequests({
    '/topic/check_topic_mode': { is_on_topic_mode: true, topic: { id: 'topic' } },
    // Half a second from here to the server and back.
    '/topic/get_session_topic_chats': async () => {
      await pause(250)
      const chats = [...spoken]
      await pause(250)
      return { chats, lastScore: String(chats.length), noMoreData: true }
    },
    '/topic/add_session_topic_ai_chat': async () => {
      if (++requests === 1) return HttpErrorResponse.unexpected
      await pause(200)
      const fields = {
        chatType: ChatType.Audio,
        sender: { id: 'me' },
        audio: audio.toJson(),
        createdAt: nowInSeconds(),
      }
      const chat = fromLi('second', fields).toJson()
      spoken.push(chat)
      await pause(400)
      return { chat }
    },
  })
  const screen = new TopicPlayerPageState().start({ session: withLi(), topicId: 'topic' })
  await pause(1000)
  const say = () => screen.addSessionTopicAIAudioChat(recordedVoice('job', audio))
  expect(await Promise.all([say(), say()])).toEqual([false, true])
  screen.end()
})

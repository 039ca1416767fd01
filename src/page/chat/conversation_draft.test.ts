import { afterEach, expect, test, vi } from 'vitest'
import { confirmMessage } from '../../manager/messages/sending'
import { addAIAudioChat, addTextChat } from '../../manager/messages/send_chat'
import { Audio } from '../../model/audio'
import { ChatType } from '../../model/enum/chat_type'
import { nowInSeconds } from '../../model/time'
import { spokenVoice } from '../../model/voice'
import { appNavigator } from '../../navigation/navigator'
import { HttpErrorResponse } from '../../net/network'
import { BaseResponse } from '../../net/response/base_response'
import { answerRequests, newPhone, signIn } from '../../testing/account'
import { toLi, withLi } from '../../testing/conversation'
import { hearMessages } from '../../testing/messages'
import { eventsDelivered, soon } from '../../testing/waiting'
import { draftOf, writeVoiceTo } from './conversation_draft'

afterEach(() => vi.restoreAllMocks())

test('a text whose reply was lost leaves the composer once a push tells that it arrived', async () => {
  await newPhone()
  await signIn('me')
  answerRequests({ '/chat/add_ai_audio_chat': HttpErrorResponse.unexpected })
  const audio = Audio.of({ id: 'v', audioPath: 'd/v', asrContent: '晚上七点见' })
  vi.spyOn(appNavigator, 'show').mockResolvedValue(spokenVoice('job', audio, new Map()))
  const session = withLi()
  await writeVoiceTo(session, voice => addAIAudioChat(session, voice, () => {}))
  expect(draftOf(session).text).toBe('晚上七点见')

  const copy = { chatType: ChatType.Audio, content: '', audio: audio.toJson(), createdAt: nowInSeconds() }
  await confirmMessage(toLi('copy', copy))
  await soon(() => expect(draftOf(session).text).toBe(''))
})

test('of two equal texts on their way, the one that fails goes back to the composer', async () => {
  await newPhone()
  await signIn('me')
  hearMessages()
  const copy = toLi('copy', { content: '哈哈', createdAt: nowInSeconds() })
  const replies = [{ chat: copy.toJson() }, new BaseResponse(6000, '不行')]
  answerRequests({
    '/user/get_publish_permission': { requestId: 'r' },
    '/chat/add_text_chat': async () => {
      await eventsDelivered()
      return replies.shift()
    },
  })
  const draft = draftOf(withLi())
  const say = () => draft.sendOrKeep('哈哈', () => addTextChat(withLi(), '哈哈', () => {}))
  await Promise.all([say(), say()])
  expect(draft.text).toBe('哈哈')
})

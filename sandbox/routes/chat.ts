import { ChatType } from '../../src/model/enum/chat_type'
import { Refusal, route, type Call } from '../api'
import { messageFolder, pictureOf, requiredVoiceOf, videoOf } from '../attachments'
import { takeGrant } from '../grants'
import { messages, participantsOf, recall, say, sessionOf, type Draft } from '../messages'
import { commentOn, likePost, recallComment } from '../post_notices'

/** Sends what the request holds into the conversation that it names. */
function send(call: Call, chatType: ChatType, parts: Partial<Draft>) {
  return { chat: say(call, { ...sessionOf(call.body), senderId: call.user.id, chatType, ...parts }) }
}

/** The mentioned, as messages carry them. */
export function mentionsOf({ body }: Pick<Call, 'body'>): string {
  const mentions = body.object('atUsers')
  return Object.keys(mentions).length ? JSON.stringify(mentions) : ''
}

function textOf({ body }: Call): string {
  const text = body.text('text').trim()
  if (!text) throw new Refusal(6034, '不支持发送空白文本')
  return text
}

/** Refuses before the grant is spent. */
const checkSession = (call: Call) => participantsOf(call.world, call.user.id, sessionOf(call.body))

route('/chat/add_text_chat', call => {
  checkSession(call)
  const content = textOf(call)
  const { objectId: id } = takeGrant(call, call.body.text('requestId'))
  return send(call, ChatType.Text, { id, content, atUsers: mentionsOf(call) })
})

route('/chat/add_image_chat', call => {
  checkSession(call)
  const grant = takeGrant(call, call.body.text('requestId'))
  return send(call, ChatType.Image, {
    id: grant.objectId,
    image: pictureOf(call, grant, call.body.object('image')),
  })
})

route('/chat/add_video_chat', call => {
  checkSession(call)
  const grant = takeGrant(call, call.body.text('requestId'))
  return send(call, ChatType.Video, {
    id: grant.objectId,
    video: videoOf(call, grant, call.body.object('video')),
  })
})

async function sendVoice(call: Call) {
  checkSession(call)
  const id = call.world.newId()
  const audio = await requiredVoiceOf(call, id, messageFolder)
  return send(call, ChatType.Audio, { id, audio, atUsers: mentionsOf(call) })
}

route('/chat/add_ai_audio_chat', sendVoice)
route('/chat/add_audio_chat', sendVoice)

route('/chat/add_condition_chat', call =>
  send(call, ChatType.Condition, { content: call.body.text('condition') }),
)

/** A comment also stands in the conversation with the post's author, where it can be taken back, too. */
route('/chat/withdraw_chat', call => {
  const id = call.body.text('chatId')
  if (messages(call.world).get(id)?.mediaId) recallComment(call)
  else recall(call, call.user.id, id)
})

route('/chat/add_media_text_chat', call => {
  const content = textOf(call)
  const { objectId: id } = takeGrant(call, call.body.text('requestId'))
  return { chat: commentOn(call, { id, content, atUsers: mentionsOf(call) }) }
})

route('/chat/add_media_ai_audio_chat', async call => {
  const id = call.world.newId()
  return { chat: commentOn(call, { id, audio: await requiredVoiceOf(call, id), atUsers: mentionsOf(call) }) }
})

route('/chat/withdraw_media_chat', recallComment)

route('/chat/set_media_like', likePost)

// How each kind of message gets to the server, its files first. For `sendMessage`.
import type { Chat } from '../model/chat'
import { ChatType } from '../model/enum/chat_type'
import type { VoiceFields } from '../model/voice'
import { HttpApi } from '../net/http_api'
import type { Delivery } from './sending'
import { upload, type VideoFiles } from './upload'

const conversationOf = ({ sessionId, sessionType }: Chat) => ({ sessionId, sessionType })

export const textDelivery: Delivery = async chat => {
  const grant = await HttpApi.getPublishPermission({ ossPutTypes: [] })
  if (grant.code !== 0) return undefined
  const { requestId } = grant
  return HttpApi.addChat(ChatType.Text, { ...conversationOf(chat), text: chat.content, requestId })
}

/** The voice is on the server already; `voice` says by which of its ids. */
export const voiceDelivery =
  (voice: VoiceFields): Delivery =>
  chat =>
    HttpApi.addAIAudioChat({ ...conversationOf(chat), ...voice, atUsers: chat.getAtUserMap() })

/** `info` is what the phone has measured. */
export const pictureDelivery =
  (path: string, info: object): Delivery =>
  async chat => {
    const uploaded = await upload.chatPicture(chat.id, path)
    if (!uploaded) return undefined
    const image = { ...info, imagePath: uploaded.key }
    const { requestId } = uploaded
    return HttpApi.addChat(ChatType.Image, { ...conversationOf(chat), image, requestId })
  }

export const videoDelivery =
  (files: VideoFiles): Delivery =>
  async chat => {
    const uploaded = await upload.chatVideo(chat.id, files)
    if (!uploaded) return undefined
    const { requestId } = uploaded
    const video = { ...uploaded.video }
    return HttpApi.addChat(ChatType.Video, { ...conversationOf(chat), video, requestId })
  }

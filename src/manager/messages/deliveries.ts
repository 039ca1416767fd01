// How each kind of message gets to the server, its files first. For `sendMessage`.
import { ChatCache } from '../../cache/conversations/chat_cache'
import { phone } from '../../channel/phone'
import { account } from '../../model/account'
import type { Chat } from '../../model/chat'
import { ChatType } from '../../model/enum/chat_type'
import type { VoiceFields } from '../../model/voice'
import { HttpApi } from '../../net/http_api'
import type { ChatResponse } from '../../net/response/chat_responses'
import { longestTurn, TurnsByKey } from '../../utils/turns'
import { cachePath } from '../files/source_url'
import { upload, type VideoFiles } from '../files/upload'
import type { Delivery } from './sending'

const conversationOf = ({ sessionId, sessionType }: Chat) => ({ sessionId, sessionType })

/** By session id. */
const turns = new TurnsByKey()

/**
 * The server gets the messages of a conversation one after another, in the order in which they were written. A picture
 * or a video joins them once it has been uploaded, which can take minutes: nothing written meanwhile waits for it.
 */
export function inTurn<Reply>(
  { sessionId }: Pick<Chat, 'sessionId'>,
  handOver: () => Promise<Reply>,
): Promise<Reply | undefined> {
  const isSameAccount = account.watch()
  return turns.take(sessionId, () => (isSameAccount() ? handOver() : undefined), longestTurn)
}

export const textDelivery: Delivery = chat => {
  // At once: of several texts on a slow network, none waits for the grants of the others.
  const granted = HttpApi.getPublishPermission({ ossPutTypes: [] })
  return inTurn(chat, async () => {
    const grant = await granted
    if (grant.code !== 0) return undefined
    const { requestId } = grant
    return HttpApi.addChat(ChatType.Text, { ...conversationOf(chat), text: chat.content, requestId })
  })
}

/** The voice is on the server already; `voice` says by which of its ids. */
export const voiceDelivery =
  (voice: VoiceFields): Delivery =>
  chat =>
    inTurn(chat, () =>
      HttpApi.addAIAudioChat({ ...conversationOf(chat), ...voice, atUsers: chat.getAtUserMap() }),
    )

/** `info` is what the phone has measured. */
export const pictureDelivery =
  (path: string, info: object): Delivery =>
  async chat => {
    const uploaded = await upload.chatPicture(chat.id, path)
    if (!uploaded) return undefined
    const image = { ...info, imagePath: uploaded.key }
    const { requestId } = uploaded
    const reply = await inTurn(chat, () =>
      HttpApi.addChat(ChatType.Image, { ...conversationOf(chat), image, requestId }),
    )
    if (reply?.code === 0) keepPhoto(chat, path, reply).catch(() => {})
    return reply
  }

/**
 * The server's copy of a message names another file than the one that was sent. It is on the phone, too, so that nobody
 * fetches back what he has just sent. A full phone goes without it, and so does a message that was deleted meanwhile.
 */
async function keepPhoto({ id }: Chat, path: string, { chat }: ChatResponse) {
  const { files } = phone()
  const key = chat.image?.largePath
  if (key && (await ChatCache.isChatExist(id))) await files.write(cachePath(key), await files.read(path))
}

export const videoDelivery =
  (files: VideoFiles): Delivery =>
  async chat => {
    const uploaded = await upload.chatVideo(chat.id, files)
    if (!uploaded) return undefined
    const { requestId } = uploaded
    const video = { ...uploaded.video }
    return inTurn(chat, () => HttpApi.addChat(ChatType.Video, { ...conversationOf(chat), video, requestId }))
  }

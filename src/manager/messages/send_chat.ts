// Each kind of message that the user can write, into any conversation. `onStored` is the moment to show its row.
import type { ChatRow } from '../../cache/conversations/chat_rows'
import { keepChosen } from '../../cache/conversations/unsent_files'
import { OSSPlugin } from '../../channel/oss_plugin'
import { account } from '../../model/account'
import { ChatDataState } from '../../model/chat_data'
import { ChatType } from '../../model/enum/chat_type'
import { Image } from '../../model/image'
import { mentionsIn } from '../../model/mentions'
import type { Session } from '../../model/session'
import { Video } from '../../model/video'
import type { Voice } from '../../model/voice'
import { DirectoryInfo } from '../../utils/directory_info'
import { showErrorSnackBar, showSnackBar } from '../../utils/message'
import { deleteIfExists, exists } from '../../utils/files'
import { pictureDelivery, textDelivery, videoDelivery, voiceDelivery } from './deliveries'
import { type Delivery, dropSmallPicture, newMessage, sendMessage } from './sending'

type OnStored = (row: ChatRow) => void

/** Answers whether it was sent, as far as this phone knows. */
async function send(row: ChatRow, deliver: Delivery, onStored: OnStored): Promise<boolean> {
  await sendMessage(row, deliver, () => onStored(row))
  return row.state !== ChatDataState.Failed
}

export async function addTextChat(session: Session, text: string, onStored: OnStored): Promise<boolean> {
  const content = text.trim()
  if (content) return send(newMessage(session, ChatType.Text, { content }), textDelivery, onStored)
  showSnackBar('不支持发送空白文本', { iconData: 'error' })
  return false
}

export async function addAIAudioChat(session: Session, voice: Voice, onStored: OnStored) {
  const { audio, fields } = voice
  const atUsers = JSON.stringify(Object.fromEntries(mentionsIn(voice.atUsers, audio.asrContent)))
  return send(newMessage(session, ChatType.Audio, { audio, atUsers }), voiceDelivery(fields), onStored)
}

/** One after another, so that the pictures of one pick stand in its order on every phone. */
export function addImageChats(session: Session, paths: string[], onStored: OnStored) {
  const isCurrent = account.watch()
  return keepChosen(paths, async () => {
    for (const path of paths) if (isCurrent()) await addImageChat(session, path, onStored)
  })
}

export async function addImageChat(session: Session, path: string, onStored: OnStored) {
  const isCurrent = account.watch()
  const row = newMessage(session, ChatType.Image, {})
  const { id, createdAt } = row.chat
  const thumbnailPath = temporaryKey(`ci_${id}/thumbnail`)
  const info = await measure(
    async () => (await makeThumbnail(path, thumbnailPath)) && OSSPlugin.getImageInfo(path),
  )
  if (!info) return showErrorSnackBar('发送图片失败')
  row.chat.image = Image.of({ id, createdAt, ...info, largePath: path, mediumPath: path, thumbnailPath })
  if (isCurrent()) await send(row, pictureDelivery(path, info), onStored)
  if (isCurrent()) await dropIfSent(row)
}

export function addVideoChat(session: Session, videoPath: string, onStored: OnStored) {
  const isCurrent = account.watch()
  const row = newMessage(session, ChatType.Video, {})
  const { id, createdAt } = row.chat
  const coverPath = DirectoryInfo.objectCacheFilePath(temporaryKey(`cvc_${id}/large`))
  const coverThumbnailPath = temporaryKey(`cvc_${id}/thumbnail`)
  return keepChosen([videoPath, coverPath], async () => {
    try {
      const info = await measure(async () => {
        const hasCover = (await OSSPlugin.getVideoCover(coverPath, videoPath)) && (await exists(coverPath))
        const hasThumbnail = hasCover && (await makeThumbnail(coverPath, coverThumbnailPath))
        return hasThumbnail && OSSPlugin.getVideoInfo(coverPath, videoPath)
      })
      if (!info) return showErrorSnackBar('视频封面读取失败')
      const covers = { coverLargePath: coverPath, coverMediumPath: coverPath, coverThumbnailPath }
      row.chat.video = Video.of({ id, createdAt, videoPath, ...info, ...covers })
      if (isCurrent()) await send(row, videoDelivery({ videoPath, coverPath }), onStored)
      if (isCurrent()) await dropIfSent(row)
    } finally {
      await deleteIfExists(coverPath)
    }
  })
}

/** A file under this key lies where a downloaded object would, so a message can name it by the key alone. */
const temporaryKey = (name: string) => `d/${account.loginUserId}/temp/${name}`

/** A file that the phone can't read is one more way of getting no answer. */
const measure = <Info>(read: () => Promise<Info | false>) => read().catch(() => false as const)

async function makeThumbnail(picturePath: string, key: string): Promise<boolean> {
  const path = DirectoryInfo.objectCacheFilePath(key)
  return (await OSSPlugin.getResizedImage(picturePath, path)) && exists(path)
}

/** A failed message goes on showing its small picture; so does one that a sign-out has cut off. */
async function dropIfSent({ state, chat }: ChatRow) {
  if (state !== ChatDataState.Failed) await dropSmallPicture(chat)
}

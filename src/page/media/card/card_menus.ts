import type { ChatRow } from '../../../cache/conversations/chat_rows'
import { VideoConfig } from '../../../manager/sound/video_config'
import type { Media } from '../../../model/chat'
import { ChatDataState } from '../../../model/chat_data'
import { EditMenuType, MenuSourceType } from '../../../model/enum/edit_menu_type'
import type { Voice } from '../../../model/voice'
import { copyText } from '../../../utils/clipboard'
import { clearActionButton } from '../../../widget/audio/audio_chat_button'
import { showChatItemDetail } from '../../../widget/chat/chat_item_detail_dialog'
import type { DetailSubject } from '../../../widget/chat/chat_item_detail_state'
import { showReplyActionDialog, showSendActionDialog } from '../action_dialogs'
import { showPostMenu } from '../post_menu'
import type { PostState } from '../post_state'

const { Like, Collection, Copy, Reply, Withdraw, Delete } = EditMenuType

/** In milliseconds. */
const knock = 40

/** The overlay sees to liking and collecting itself. */
async function showMenu(subject: DetailSubject, entries: EditMenuType[], held: Element) {
  navigator.vibrate?.(knock)
  if (!entries.length) return undefined
  VideoConfig.pause()
  return showChatItemDetail(subject, entries, held)
}

export async function showContentMenus(media: Media, held: Element) {
  const choice = await showMenu(
    { menuSource: MenuSourceType.MediaContent, media },
    [Like, Collection, Copy],
    held,
  )
  if (choice === Copy) await copyText(media.content)
}

export const showAudioMenus = (media: Media, held: Element) =>
  showMenu({ menuSource: MenuSourceType.MediaAudio, media }, [Like, Collection], held)

export const showVideoMenus = (media: Media, held: Element) =>
  showMenu({ menuSource: MenuSourceType.MediaVideo, media }, [Collection], held)

export const showAlbumMenus = (media: Media, albumIndex: number, held: Element) =>
  showMenu({ menuSource: MenuSourceType.MediaAlbum, media, albumIndex }, [Collection], held)

/** What a comment offers, in order. */
export function commentMenuOf({ chat, state }: ChatRow): EditMenuType[] {
  if (state === ChatDataState.Sending) return []
  if (state === ChatDataState.Failed) return [Delete]
  const entries = chat.isSender ? [Like, Collection, Withdraw] : [Reply, Like, Collection]
  return chat.content ? [...entries, Copy] : entries
}

export async function showCommentMenus(post: PostState, chatData: ChatRow, held: Element) {
  const subject: DetailSubject = { menuSource: MenuSourceType.MediaChat, media: post.media, chatData }
  switch (await showMenu(subject, commentMenuOf(chatData), held)) {
    case Delete:
      return post.removeMediaChat(chatData)
    case Copy:
      return copyText(chatData.chat.content)
    case Withdraw:
      return post.withdrawMediaChat(chatData)
    case Reply:
      return showReplyActionWidget(post, chatData)
  }
}

async function showReplyActionWidget(post: PostState, { chat }: ChatRow) {
  const { id: chatId, sender: replyUser } = chat
  if (!replyUser) return
  const send = (voice: Voice) => post.addMediaAIAudioChat(voice, chat)
  await showReplyActionDialog({ mediaId: post.media.id, chatId, replyUser, send })
}

/** What the action button of a card opens. */
export async function showSendActionWidget(post: PostState) {
  const { media } = post
  const result = await showSendActionDialog(media.id, voice => post.addMediaAIAudioChat(voice))
  if (result === 'more') await showPostMenu(media)
  clearActionButton()
}

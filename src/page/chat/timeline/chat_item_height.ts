import type { Chat } from '../../../model/chat'
import type { ChatData } from '../../../model/chat_data'
import { SessionType } from '../../../model/enum/enums'
import type { Session } from '../../../model/session'
import { type Content, contentOf } from '../../../widget/chat/chat_kinds'
import { pictureSize } from '../../../widget/chat/chat_picture'
import { plainText } from '../../../widget/chat/notice_lines'
import { hasPictures } from '../../../widget/chat/post_card'
import { screenWidth } from '../../../widget/screen'
import { getContentDetailText } from '../../../widget/text/mention_text'
import {
  calculateEmojiTextHeight,
  calculateTextHeight,
  type TextStyle,
} from '../../../widget/text/text_measure'
import { nothingRecognised } from '../../../widget/text/whole_texts'

// The sizes of chat_item.module.css, in units. A test holds the two together.
const chatItemMargin = 6
const headerHeight = 37.5
const centerChatMsgPadding = headerHeight + 20
const tipHeight = 20
const tagHeight = 35
const mediaItemHeight = 74
const mediaWithoutVideoItemHeight = 40
const systemTextStyle: TextStyle = { fontSize: 14 }
const chatTextStyle: TextStyle = { fontSize: 18 }
/** That a message can't be shown is said in one line. */
const fallbackHeight = systemTextStyle.fontSize * 1.4 + 30

const centerChatMsgWidth = () => screenWidth() - 2 * (centerChatMsgPadding + chatItemMargin)
const maxTextWidth = () => screenWidth() - 150

/** Of a text with mentions, which are shown with the user's remarks. */
const textHeight = (chat: Chat, text: string, style = chatTextStyle, width = maxTextWidth()) =>
  calculateEmojiTextHeight(getContentDetailText(chat.getAtUserMap(), text), style, width)

/** The box of a transcript is 40 wider than a text, of which its padding takes 30, or 10 when it has no words. */
const transcriptHeight = (chat: Chat, transcript: string) =>
  transcript
    ? textHeight(chat, transcript, chatTextStyle, maxTextWidth() + 10)
    : textHeight(chat, nothingRecognised, { ...chatTextStyle, isItalic: true }, maxTextWidth() + 30)

function heightOf(chat: Chat, { post, body }: Content): number {
  const name = (height: number) => (chat.sessionType === SessionType.Group ? height : 0)
  const tagAndPost =
    post && tagHeight + (hasPictures(post.media) ? mediaItemHeight : 20 + mediaWithoutVideoItemHeight)
  switch (body.type) {
    case 'unsupported':
    case 'unreadable':
      return fallbackHeight
    case 'system':
      return calculateEmojiTextHeight(chat.content, systemTextStyle, centerChatMsgWidth()) + 30
    case 'notice':
      return (
        calculateTextHeight(plainText(body.runs), systemTextStyle, centerChatMsgWidth()) +
        (body.quote ? 80 : 50)
      )
    case 'announcement':
      return tagHeight + calculateTextHeight(chat.content, chatTextStyle, maxTextWidth()) + 70
    case 'text':
      return textHeight(chat, chat.content) + (tagAndPost ? tagAndPost + 55 : 60 + name(15))
    case 'voice':
      return transcriptHeight(chat, body.audio.asrContent) + 92 + (tagAndPost ?? name(20))
    case 'image':
      return pictureSize(body.image).height + 30 + name(20)
    case 'video':
      return pictureSize(body.video).height + 30 + name(20)
    case 'none':
      return (tagAndPost ?? 0) + (post?.showHeart ? 30 : 20)
  }
}

/**
 * How high a row will be, in units, before it is drawn. Most rows cost a layout of their text: ask about a screenful,
 * never about all that are loaded.
 */
export const chatItemHeight = (session: Session, { chat }: ChatData): number =>
  chat ? heightOf(chat, contentOf(chat, session)) : tipHeight

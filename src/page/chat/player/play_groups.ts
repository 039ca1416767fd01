// A conversation is played in groups: runs of messages that belong together, each opened by a spoken summary.
import type { ChatRow } from '../../../cache/conversations/chat_rows'
import type { Chat, Media } from '../../../model/chat'
import { ChatDataState } from '../../../model/chat_data'
import type { Session } from '../../../model/session'
import { needed, plainText, type Run } from '../../../widget/chat/notice_lines'
import type { PlayGroup, PlayItem, TextItem } from '../../../widget/player/play_items'
import { getContentDetailText } from '../../../widget/text/mention_text'
import { belongTogether, type Content, familyOf, unsupported } from './families'

/** Something below the summary, with the message that it comes from. */
export interface Entry {
  row: ChatRow
  content: Content
  item: PlayItem
}

export interface ChatsGroupData extends PlayGroup {
  /** The oldest first; never empty. */
  chats: ChatRow[]
  summary: Run[]
  /** Speaks the summary. It's the first of the items; the others are those of the entries. */
  brief: TextItem
  post?: { media: Media; isLiked: boolean }
  entries: Entry[]
  /** Each entry stands under its number and time. */
  isNumbered: boolean
}

/** Stays the same when a message that was being sent gets the server's id. */
export const keyOf = ({ rowId, chat }: ChatRow) => (rowId ? `row${rowId}` : chat.id)

function itemOf(row: ChatRow, content: Content, chats: ChatRow[]): PlayItem {
  const key = keyOf(row)
  switch (content.type) {
    case 'voice': {
      // The voice that a like or a mention quotes isn't that of its message.
      const isOwn = content.audio === row.chat.audio
      return { key, type: 'voice', audio: content.audio, chat: isOwn ? row.chat : undefined }
    }
    case 'text':
      return { key, type: 'text', text: getContentDetailText(content.atUserMap, content.text) }
    case 'notice':
      return { key, type: 'text', text: plainText(content.runs) }
    case 'strip': {
      const medias = chats.map(one => {
        const { image, video, isExpired } = one.chat
        return { key: keyOf(one), image, video, isExpired, isFailed: one.state === ChatDataState.Failed }
      })
      return { key: 'strip', type: 'media', medias }
    }
  }
}

function read(chats: ChatRow[], session: Session, family = familyOf(chats[0]!.chat)): ChatsGroupData {
  const messages = chats.map(({ chat }) => chat)
  const first = messages[0]!
  const summary = family.summary(first, messages, session).filter((run): run is Run => !!run)
  const brief: TextItem = { key: 'brief', type: 'text', text: plainText(summary) }
  const entries = (family.playsOnce ? chats.slice(0, 1) : chats).flatMap(row => {
    const content = family.content?.(row.chat, session)
    return content ? { row, content, item: itemOf(row, content, chats) } : []
  })
  const isLike = ({ chatType }: Chat) => family.post !== 'plain' && chatType === family.post?.likedBy
  const post = family.post && { media: needed(first.media), isLiked: messages.some(isLike) }
  const items = [brief, ...entries.map(({ item }) => item)]
  return { chats, summary, brief, post, entries, items, isNumbered: !family.playsOnce }
}

/** Of rows that belong together. Never fails: a malformed message must not keep the others from being played. */
export function groupOf(chats: ChatRow[], session: Session): ChatsGroupData {
  try {
    return read(chats, session)
  } catch {
    return read(chats, session, unsupported)
  }
}

/** The rows from that at `index` on, or back from it, for as long as they belong together; the oldest first. */
export function runFrom(rows: readonly ChatRow[], index: number, step: 1 | -1, session: Session): ChatRow[] {
  const first = rows[index]
  if (!first) return []
  const run = [first]
  for (let at = index + step; rows[at] && belongTogether(first.chat, rows[at]!.chat, session); at += step)
    run.push(rows[at]!)
  return step > 0 ? run : run.reverse()
}

/** Cuts rows into groups. One of them begins at `splitAt`, even if that belongs with the rows before it. */
export function generateChatsGroup(
  rows: readonly ChatRow[],
  session: Session,
  splitAt = 0,
): ChatsGroupData[] {
  return [rows.slice(0, splitAt), rows.slice(splitAt)].flatMap(part => {
    const groups: ChatsGroupData[] = []
    for (let index = 0; index < part.length; index += groups.at(-1)!.chats.length)
      groups.push(groupOf(runFrom(part, index, 1, session), session))
    return groups
  })
}

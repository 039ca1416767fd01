// What is played of a post, in order: a summary, its voice, text and pictures, who likes it, and its comments.
import type { Chat, Media } from '../../../model/chat'
import { ChatType } from '../../../model/enum/chat_type'
import { postContents } from '../../../model/post_summary'
import { listed, person, plainText, type Run } from '../../../widget/chat/notice_lines'
import type { MediaItem, PlayGroup, PlayItem, TextItem, VoiceItem } from '../../../widget/player/play_items'
import { getContentDetailText } from '../../../widget/text/mention_text'

/** A sentence that the player makes up. */
export interface Line {
  runs: Run[]
  item: TextItem
}

/** What the writer of a post or a comment has said. */
export interface Saying<Source extends Media | Chat = Media | Chat> {
  source: Source
  voice?: VoiceItem
  text?: TextItem
}

/** Comments in a row from one person to one person. */
export interface CommentRun {
  brief: Line
  comments: Saying<Chat>[]
}

export interface PostGroup extends PlayGroup {
  media: Media
  brief: Line
  saying: Saying
  strip?: MediaItem
  likers?: Line
  runs: CommentRun[]
}

const lineOf = (key: string, runs: Run[]): Line => ({
  runs,
  item: { key, type: 'text', text: plainText(runs) },
})

function sayingOf<Source extends Media | Chat>(source: Source, kind: 'Media' | 'Chat'): Saying<Source> {
  const { id, audio, content } = source
  const text = getContentDetailText(source.getAtUserMap(), content)
  return {
    source,
    voice: audio && { key: `${id}${kind}AudioPlayer`, type: 'voice', audio },
    text: text ? { key: `${id}${kind}ContentPlayer`, type: 'text', text } : undefined,
  }
}

function stripOf({ id, albumPaths, video }: Media): MediaItem | undefined {
  const medias = [
    ...albumPaths.map((image, index) => ({ key: `mediaAlbum${index}`, image })),
    ...(video ? [{ key: `mediaVideo${video.id}`, video }] : []),
  ]
  return medias.length ? { key: `${id}MediaDataPlayer`, type: 'media', medias } : undefined
}

function likersOf({ id, likeUsers, totalLikeCount }: Media): Line | undefined {
  if (!likeUsers.length) return undefined
  const others = likeUsers.length < totalLikeCount ? `等${likeUsers.length}位好友` : ''
  return lineOf(`${id}MediaLikeUsersPlayer`, [...listed(likeUsers.map(person)), `${others}点赞了动态`])
}

function commentRunOf(chats: Chat[], media: Media): CommentRun {
  const { id, sender, chatUser = media.user } = chats[0]!
  const comments = chats.map(chat => sayingOf(chat, 'Chat'))
  const count = (part: 'voice' | 'text', unit: string) => {
    const { length } = comments.filter(comment => comment[part])
    return length ? [length + unit] : []
  }
  const verb = chatUser.id === media.user.id ? '发送了' : `回复了${chatUser.displayName}`
  const contents = [...count('voice', '条语音'), ...count('text', '段文字')].join('和')
  return { brief: lineOf(`chatBrief${id}`, [person(sender), verb + contents]), comments }
}

function commentRunsOf(chats: Chat[], media: Media): CommentRun[] {
  const runs: Chat[][] = []
  for (const chat of chats) {
    if (!chat.sender || chat.deletedAt || chat.chatType === ChatType.Withdraw) continue
    const first = runs.at(-1)?.[0]
    if (first?.sender?.id === chat.sender.id && first.chatUser?.id === chat.chatUser?.id)
      runs.at(-1)!.push(chat)
    else runs.push([chat])
  }
  return runs.map(run => commentRunOf(run, media))
}

export function postGroupOf(media: Media, chats: Chat[] = []): PostGroup {
  const brief = lineOf('brief', [person(media.user), postContents(media)])
  const saying = sayingOf(media, 'Media')
  const strip = stripOf(media)
  const likers = likersOf(media)
  const runs = commentRunsOf(chats, media)
  const itemsOf = ({ voice, text }: Saying) => [voice, text]
  const items: (PlayItem | undefined)[] = [
    brief.item,
    ...itemsOf(saying),
    strip,
    likers?.item,
    ...runs.flatMap(run => [run.brief.item, ...run.comments.flatMap(itemsOf)]),
  ]
  return { media, brief, saying, strip, likers, runs, items: items.filter(item => item !== undefined) }
}

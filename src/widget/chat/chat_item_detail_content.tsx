import type { JSX } from 'preact'
import type { ChatRow } from '../../cache/conversations/chat_rows'
import type { Audio } from '../../model/audio'
import type { Chat, Media } from '../../model/chat'
import { ChatDataState } from '../../model/chat_data'
import { chatTraitsOf } from '../../model/enum/chat_type'
import { MenuSourceType } from '../../model/enum/edit_menu_type'
import type { Session } from '../../model/session'
import type { SimpleUser } from '../../model/user'
import { AudioSeekBarChatControl } from '../audio/audio_seek_bar_chat_control'
import { openProfile } from '../people/open_profile'
import { CachedImage } from '../pictures/cached_image'
import { EmojiText } from '../text/emoji_text'
import { type AtUserMap, MentionText } from '../text/mention_text'
import { RemarkText } from '../text/remark_text'
import { nothingRecognised } from '../text/whole_texts'
import styles from './chat_item_detail_content.module.css'
import type { DetailSubject } from './chat_item_detail_state'
import { chatKindOf, type Content, contentOf, type Quote, unreadableMessage, voicePlayId } from './chat_kinds'
import { openImage, PictureBox, PlayBadge } from './chat_picture'
import { NoticeLine } from './notice_line'
import type { Run } from './notice_lines'
import { PostCard } from './post_card'
import { TtsChatControl } from './tts_chat_control'

const Unsupported = () => <p class={styles.unsupported}>当前版本不支持显示该消息</p>
const Unreadable = () => <p class={styles.unsupported}>{unreadableMessage}</p>

interface Written {
  /** Of the message or post. */
  id: string
  text: string
  atUserMap: AtUserMap
}

const writtenOf = (source: Chat | Media): Written => ({
  id: source.id,
  text: source.content,
  atUserMap: source.getAtUserMap(),
})

const ReadAloud = ({ id, text, atUserMap }: Written) => (
  <TtsChatControl id={`${id}tts`} text={text} atUsers={atUserMap} />
)

const TextBlock = (written: Written) => (
  <>
    <ReadAloud {...written} />
    <p class={styles.text}>
      <MentionText text={written.text} atUserMap={written.atUserMap} look="green" />
    </p>
  </>
)

interface VoiceProps {
  audio: Audio
  playId: string
  isRound?: boolean
}

const VoiceBar = ({ audio, playId, isRound }: VoiceProps) => (
  <AudioSeekBarChatControl
    audioId={playId}
    audio={audio}
    text=""
    borderRadius={isRound ? undefined : '5px 20px 20px'}
  />
)

const VoiceBlock = (voice: VoiceProps) => (
  <>
    <VoiceBar {...voice} />
    <p class={styles.transcript} data-empty={!voice.audio.asrContent}>
      <MentionText text={voice.audio.asrContent || nothingRecognised} atUserMap={new Map()} />
    </p>
  </>
)

const Line = ({ runs }: { runs: Run[] }) => (
  <p class={styles.line}>
    <NoticeLine runs={runs} linkClass={styles.link} announcementClass={styles.announcement} />
  </p>
)

function Quoted({ quote: { id, text, atUserMap, audio, playId } }: { quote: Quote }) {
  if (audio && playId) {
    return (
      <div class={styles.quotedVoice}>
        <VoiceBar audio={audio} playId={playId} />
      </div>
    )
  }
  return text ? (
    <blockquote class={styles.quote}>
      <TextBlock id={id} text={text} atUserMap={atUserMap} />
    </blockquote>
  ) : null
}

interface MessageProps {
  chatData: ChatRow
}

function MessageBody({
  chatData: { chat, state },
  content: { post, body },
}: MessageProps & { content: Content }): JSX.Element | null {
  switch (body.type) {
    case 'none':
      return null
    case 'unsupported':
      return <Unsupported />
    case 'unreadable':
      return <Unreadable />
    case 'system':
      return (
        <p class={styles.line}>
          <EmojiText text={chat.content} />
        </p>
      )
    case 'text':
      return <TextBlock {...writtenOf(chat)} />
    case 'voice':
      return <VoiceBlock audio={body.audio} playId={`${voicePlayId(chat.id)}SeekBar`} isRound={!post} />
    case 'image':
      return (
        <button
          aria-label="图片"
          disabled={state !== ChatDataState.Sent}
          onClick={() => openImage(body.image, chat)}
        >
          <PictureBox url={body.image.thumbnailPath} size={body.image} fit="cover" />
        </button>
      )
    case 'video':
      return (
        <PictureBox url={body.video.coverThumbnailPath} size={body.video} fit="fill">
          <PlayBadge />
        </PictureBox>
      )
    case 'announcement':
      return (
        <>
          <ReadAloud {...writtenOf(chat)} />
          <Line runs={body.runs} />
        </>
      )
    case 'notice':
      return (
        <>
          <Line runs={body.runs} />
          {body.quote && <Quoted quote={body.quote} />}
        </>
      )
  }
}

function Message({ chatData, session }: MessageProps & { session: Session }) {
  if (!chatKindOf(chatData.chat).hasMenu) return <Unsupported />
  const content = contentOf(chatData.chat, session)
  const { tag, post } = content
  return (
    <>
      {post && (
        <header class={styles.post}>
          <h3>{tag}</h3>
          <PostCard {...post} />
        </header>
      )}
      <MessageBody chatData={chatData} content={content} />
    </>
  )
}

const ReplyLine = ({ user }: { user: SimpleUser }) => (
  <p class={styles.reply}>
    <span>回复</span>
    <button onClick={() => openProfile(user)}>
      <RemarkText user={user} withAt />
    </button>
  </p>
)

/** Under its own post a comment needs neither label nor card. */
function Comment({ chat }: { chat: Chat }) {
  const { id, chatUser, audio } = chat
  const { isComment, isReply, holds } = chatTraitsOf(chat)
  if (!isComment) return <Unsupported />
  return (
    <>
      {isReply && chatUser && <ReplyLine user={chatUser} />}
      {holds === 'text' ? (
        <TextBlock {...writtenOf(chat)} />
      ) : audio ? (
        <VoiceBlock audio={audio} playId={`${id}mediaAudioReplySeekBar`} />
      ) : (
        <Unreadable />
      )}
    </>
  )
}

function Subject({ subject }: { subject: DetailSubject }) {
  switch (subject.menuSource) {
    case MenuSourceType.Chat:
      return <Message chatData={subject.chatData} session={subject.session} />
    case MenuSourceType.MediaChat:
      return <Comment chat={subject.chatData.chat} />
    case MenuSourceType.MediaContent:
      return <TextBlock {...writtenOf(subject.media)} />
    case MenuSourceType.MediaAudio: {
      const { audio } = subject.media
      return audio ? (
        <VoiceBlock audio={audio} playId={`${audio.id}mediaAudioDetailSeekBar`} />
      ) : (
        <Unreadable />
      )
    }
    case MenuSourceType.MediaVideo:
      return (
        <PictureBox url={subject.media.video?.coverLargePath ?? ''} size={{ width: 1, height: 1 }} fit="fill">
          <PlayBadge />
        </PictureBox>
      )
    case MenuSourceType.MediaAlbum: {
      const paths = subject.media.albumPaths[subject.albumIndex]
      if (!paths) return <Unreadable />
      return (
        <button class={styles.album} aria-label="图片" onClick={() => openImage(paths)}>
          <CachedImage url={paths.largePath} />
        </button>
      )
    }
  }
}

/** The held thing in full. */
export const DetailContent = ({ subject }: { subject: DetailSubject }) => (
  <div class={styles.content}>
    <Subject subject={subject} />
  </div>
)

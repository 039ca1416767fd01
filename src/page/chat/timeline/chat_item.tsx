import { Component, type JSX } from 'preact'
import { useRef } from 'preact/hooks'
import { type Cancel, eventBus } from '../../../eventbus/event_bus'
import { ChatEvent, FriendRemarkSynchronizedEvent, FriendRemarkUpdateEvent } from '../../../eventbus/events'
import { AudioPlayerManager } from '../../../manager/sound/audio_player_manager'
import type { Chat } from '../../../model/chat'
import type { ChatData } from '../../../model/chat_data'
import { unsupportedMessage } from '../../../model/chat_preview'
import { SessionType } from '../../../model/enum/enums'
import type { Session } from '../../../model/session'
import type { SimpleUser } from '../../../model/user'
import { Header } from '../../../widget/avatars/header'
import {
  AnnouncementBubble,
  type BubbleProps,
  ImageBubble,
  TextBubble,
  VideoBubble,
  VoiceBubble,
} from '../../../widget/chat/chat_bubbles'
import { type Body, contentOf, unreadableMessage, voicePlayId } from '../../../widget/chat/chat_kinds'
import { NoticeLine } from '../../../widget/chat/notice_line'
import { hasPictures, PostCard } from '../../../widget/chat/post_card'
import { Glyph } from '../../../widget/icons/glyph'
import { openProfile } from '../../../widget/people/open_profile'
import { EmojiText } from '../../../widget/text/emoji_text'
import { TimeLabel } from '../../../widget/text/time_label'
import { useLongPress } from '../../../widget/gestures/use_long_press'
import styles from './chat_item.module.css'
import { QuoteCapsule } from './quote_capsule'

interface ChatItemProps {
  session: Session
  chatData: ChatData
  /** The list lets its rows be selected. */
  isMultiple?: boolean
  isSelected?: boolean
  onSelected?: () => void
  /** A message is held, anywhere in its row. */
  onLongPress?: (row: HTMLElement) => void
}

/** Such a row must stay drawn out of sight, or its voice would stop. */
export const isPlaying = ({ chat }: ChatData) =>
  !!chat && AudioPlayerManager.isPlayAudio(voicePlayId(chat.id))

/** What the sender is called above a message; only groups have such a line. */
function senderName({ sessionType, chatGroup, sender }: Chat, session: Session): string | undefined {
  if (sessionType !== SessionType.Group) return undefined
  return sender ? ((chatGroup ?? session.chatGroup)?.memberDisplayName(sender) ?? sender.displayName) : ''
}

/** Records change in place, so a row remembers what it has drawn of them. */
function looksOf({ session, isMultiple, isSelected }: ChatItemProps, chatData: ChatData): unknown[] {
  const { chat, state, isPlayed, imageUploadProgress, videoProcessProgress, videoUploadProgress } = chatData
  const progress = [imageUploadProgress, videoProcessProgress, videoUploadProgress]
  const message = chat && [chat.chatType, chat.deletedAt, chat.chatGroup, senderName(chat, session)]
  const sender = [chat?.sender?.name, chat?.sender?.avatarThumbnail]
  return [chatData, chat, isMultiple, isSelected, state, isPlayed, progress, message, sender].flat()
}

/**
 * A row of a message list: a message of any kind, or a line between messages. It is drawn again only when it would
 * look different, and follows its message's `ChatEvent` without its list.
 */
export class ChatItem extends Component<ChatItemProps> {
  #data = this.props.chatData
  #drawn: unknown[] = []
  #cancels: Cancel[] = []

  override componentDidMount() {
    const redraw = () => this.forceUpdate()
    this.#cancels = [
      eventBus.on(ChatEvent, ({ chatId, chatData }) => {
        if (chatId !== this.#data.chat?.id) return
        this.#data = chatData
        redraw()
      }),
      // Names stand in lines and mentions, too.
      eventBus.on(FriendRemarkUpdateEvent, redraw),
      eventBus.on(FriendRemarkSynchronizedEvent, redraw),
    ]
  }

  override componentWillUnmount() {
    for (const cancel of this.#cancels) cancel()
  }

  override componentWillReceiveProps({ chatData }: ChatItemProps) {
    if (chatData !== this.props.chatData) this.#data = chatData
  }

  override shouldComponentUpdate(props: ChatItemProps) {
    return looksOf(props, this.#data).some((look, index) => look !== this.#drawn[index])
  }

  override render() {
    const chatData = this.#data
    this.#drawn = looksOf(this.props, chatData)
    if (!chatData.chat) {
      const { content = '', time } = chatData.tipsData
      return <p class={styles.tip}>{time ? <TimeLabel at={time} /> : <EmojiText text={content} />}</p>
    }
    // The callbacks are looked up when they are needed: newer ones don't draw the row again.
    return (
      <MessageRow
        {...this.props}
        chatData={chatData}
        chat={chatData.chat}
        onSelected={() => this.props.onSelected?.()}
        onLongPress={this.props.onLongPress && (row => this.props.onLongPress?.(row))}
      />
    )
  }
}

type RowProps = ChatItemProps & BubbleProps

const hasControl = new Set<Body['type']>(['voice', 'image', 'video', 'none'])

function MessageRow(props: RowProps) {
  const { session, chat, onLongPress } = props
  const row = useRef<HTMLElement>(null)
  const held = useLongPress(onLongPress && (() => onLongPress(row.current!)))
  const { tag, post, body } = contentOf(chat, session)
  // Where nothing else takes the focus, the message itself does: its menu opens by keys, too.
  const tabIndex = onLongPress && !hasControl.has(body.type) ? 0 : undefined
  const frame = { ref: row, 'data-body': body.type, tabIndex, ...held }
  switch (body.type) {
    case 'unsupported':
    case 'unreadable':
      return (
        <article class={styles.unsupported} {...frame}>
          <Glyph name="error" size={24} color="var(--accent)" />
          <p>{body.type === 'unsupported' ? unsupportedMessage : unreadableMessage}</p>
        </article>
      )
    case 'system':
      return (
        <article class={styles.centred} {...frame}>
          <p>
            <EmojiText text={chat.content} />
          </p>
        </article>
      )
    case 'notice':
      return (
        <article class={styles.centred} data-quoting={body.quote !== undefined} {...frame}>
          <SelectionMark {...props} />
          <p>
            <NoticeLine runs={body.runs} linkClass={styles.link} />
          </p>
          {body.quote && <QuoteCapsule quote={body.quote} />}
        </article>
      )
  }
  const name = tag ? undefined : senderName(chat, session)
  return (
    <article
      class={styles.sided}
      data-own={chat.isSender}
      data-post={post && (hasPictures(post.media) ? 'pictures' : 'words')}
      data-liked={post?.showHeart}
      data-named={name !== undefined}
      {...frame}
    >
      {tag && <h3 class={styles.tag}>{tag}</h3>}
      <SelectionMark {...props} />
      {chat.sender && <Avatar user={chat.sender} />}
      <div class={styles.content}>
        {name !== undefined && (
          <p class={styles.name}>
            <EmojiText text={name} />
          </p>
        )}
        {post && <PostCard {...post} />}
        <Bubble chatData={props.chatData} chat={chat} body={body} />
      </div>
    </article>
  )
}

function Bubble({ body, ...message }: BubbleProps & { body: Body }): JSX.Element | null {
  switch (body.type) {
    case 'text':
      return <TextBubble {...message} />
    case 'voice':
      return <VoiceBubble {...message} audio={body.audio} />
    case 'image':
      return <ImageBubble {...message} image={body.image} />
    case 'video':
      return <VideoBubble {...message} video={body.video} />
    case 'announcement':
      return <AnnouncementBubble chat={message.chat} />
    // All label and post, or rows of their own.
    case 'none':
    case 'unsupported':
    case 'unreadable':
    case 'system':
    case 'notice':
      return null
  }
}

const SelectionMark = ({ isMultiple, isSelected = false, onSelected }: ChatItemProps) =>
  isMultiple ? (
    <button
      class={styles.mark}
      role="checkbox"
      aria-checked={isSelected}
      aria-label="选择消息"
      onClick={onSelected}
    >
      <span>{isSelected && <Glyph name="done" size={18} color="#fff" />}</span>
    </button>
  ) : null

const Avatar = ({ user }: { user: SimpleUser }) => (
  <button class={styles.avatar} aria-label={`${user.displayName}的头像`} onClick={() => openProfile(user)}>
    <Header avatar={user.avatarThumbnail} size={37.5} />
  </button>
)

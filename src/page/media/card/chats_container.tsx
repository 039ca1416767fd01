import type { ChatRow } from '../../../cache/conversations/chat_rows'
import { ChatDataState } from '../../../model/chat_data'
import { chatTraitsOf, ChatType } from '../../../model/enum/chat_type'
import { ObjectType } from '../../../model/enum/enums'
import { Header } from '../../../widget/avatars/header'
import { FailedMark } from '../../../widget/chat/chat_bubbles'
import { Glyph } from '../../../widget/icons/glyph'
import { openProfile } from '../../../widget/people/open_profile'
import { Spinner } from '../../../widget/waiting/spinner'
import { RemarkText } from '../../../widget/text/remark_text'
import { AsrContentItem } from '../../../widget/text/whole_texts'
import { TipChat } from './bubbles'
import type { PostState } from '../post_state'
import { LikeMarker, TextBubble, VoiceBubble } from './bubbles'
import { showCommentMenus } from './card_menus'
import styles from './chats_container.module.css'

/** In characters. */
const shownLength = 25

interface ChatsContainerProps {
  post: PostState
  sourceTag: string
}

type CommentProps = ChatsContainerProps & { row: ChatRow }

function voiceOf({ chat }: ChatRow) {
  const { isComment, holds } = chatTraitsOf(chat)
  return isComment && holds === 'voice' && !chat.deletedAt ? chat.audio : undefined
}

function Content({ post, row, sourceTag }: CommentProps) {
  const { chat } = row
  const { isComment, holds } = chatTraitsOf(chat)
  const audio = voiceOf(row)
  const bubble = { isOwn: chat.isSender, onMenu: (held: Element) => showCommentMenus(post, row, held) }
  if (chat.deletedAt) return <TipChat isSender={chat.isSender} />
  if (audio) return <VoiceBubble {...bubble} audio={audio} playId={`${audio.id}AudioChat${sourceTag}`} />
  if (isComment && holds === 'text') return <TextBubble {...bubble} of={chat} maxLength={shownLength} />
  if (chat.chatType === ChatType.Withdraw) return <p class={styles.notice}>已撤回</p>
  return (
    <p class={styles.notice}>
      当前版本不支持查看该动态
      <Glyph name="errorOutline" size={15} />
    </p>
  )
}

function Comment(props: CommentProps) {
  const { chat, state } = props.row
  const { sender, chatUser, isSender } = chat
  const audio = voiceOf(props.row)
  // Every comment is addressed to the post's author: that goes without saying.
  const isReply = chatTraitsOf(chat).isReply && chatUser?.id !== props.post.media.user.id
  if (!sender) return null
  return (
    <li class={styles.comment}>
      <Header avatar={sender.avatarThumbnail} size={25} onTap={() => openProfile(sender)} />
      <div class={styles.body}>
        <button class={styles.name} onClick={() => openProfile(sender)}>
          <RemarkText user={sender} />
        </button>
        {isReply && chatUser && (
          <p class={styles.reply}>
            回复
            <button onClick={() => openProfile(chatUser)}>
              <RemarkText user={chatUser} withAt />
            </button>
          </p>
        )}
        <div class={styles.line}>
          <Content {...props} />
          <LikeMarker
            objectId={chat.id}
            objectType={ObjectType.MediaChat}
            isOwn={isSender}
            likeCount={chat.likeCount}
          />
          {state === ChatDataState.Failed && <FailedMark size={20} class={styles.mark} />}
          {state === ChatDataState.Sending && (
            <span class={styles.mark}>
              <Spinner size={15} color="var(--text-faint)" track="var(--shade)" />
            </span>
          )}
        </div>
        {audio && <AsrContentItem text={audio.asrContent} atUserMap={chat.getAtUserMap()} />}
      </div>
    </li>
  )
}

/** The comments under a post. A row is its own key: its id changes when the server takes it. */
export const ChatsContainer = ({ post, sourceTag }: ChatsContainerProps) =>
  post.chats.length ? (
    <ul class={styles.comments} aria-label="评论">
      {post.chats.map(row => (
        <Comment key={row} {...{ post, row, sourceTag }} />
      ))}
    </ul>
  ) : null

import { Component, type ComponentChildren } from 'preact'
import { account } from '../../../model/account'
import type { AIActorChat } from '../../../model/ai_actor'
import { Audio } from '../../../model/audio'
import { AIActorChatType, toAIActorChatType } from '../../../model/enum/named_enums'
import { changed } from '../../../model/json'
import { appNavigator } from '../../../navigation/navigator'
import { showToast } from '../../../utils/message'
import { aiBubbleColors, AIVoiceBubble, ownBubbleColors } from '../../../widget/chat/ai_voice_bubble'
import { Glyph } from '../../../widget/icons/glyph'
import { CachedImage } from '../../../widget/pictures/cached_image'
import { Spinner } from '../../../widget/waiting/spinner'
import { nothingRecognised, SplitTextItem } from '../../../widget/text/whole_texts'
import { type ActorChatList, ChatState } from './actor_chat_list'
import styles from './chat_rows.module.css'

interface RowProps {
  chat: AIActorChat
  /** It is the last message, and a send is running. */
  isOnItsWay: boolean
}

const isOwn = (chat: AIActorChat) => chat.senderId === account.loginUserId

export const Waiting = () => <Spinner size={16} color="#000" track="var(--text-dim)" />

/** A bubble at its sender's side, with the mark of its state towards the middle. */
const Message = ({ chat, children }: { chat: AIActorChat; children: ComponentChildren }) => (
  <div class={styles.message} data-own={isOwn(chat)}>
    {children}
    {chat.state === ChatState.Sending && <Waiting />}
    {chat.state === ChatState.Failed && (
      <span class={styles.failed} role="img" aria-label="发送失败">
        <Glyph name="info" size={16} />
      </span>
    )}
  </div>
)

function TextRow({ chat }: RowProps) {
  const colors = isOwn(chat) ? ownBubbleColors : aiBubbleColors
  return (
    <Message chat={chat}>
      <p class={styles.text} style={{ background: `linear-gradient(to bottom right, ${colors.join()})` }}>
        <SplitTextItem text={chat.content} />
      </p>
    </Message>
  )
}

function ImageRow({ chat, isOnItsWay }: RowProps) {
  const { imageLarge: largePath, imageThumbnail: thumbnailPath } = chat
  return (
    <Message chat={chat}>
      <button
        class={styles.picture}
        aria-label="图片"
        onClick={() => void appNavigator.push('/imageDetail', { largePath, thumbnailPath, isLocal: true })}
      >
        <CachedImage url={chat.imageMedium} height={120} />
        {isOnItsWay && isOwn(chat) && chat.state !== ChatState.Generated && <i class={styles.sweep} />}
      </button>
    </Message>
  )
}

function AudioRow({ chat }: RowProps) {
  const { id, state } = chat
  const own = isOwn(chat)
  const isFailed = state === ChatState.Failed
  const isTimeout = !own && state === ChatState.Timeout
  const isGenerating = !own && !isTimeout && !isFailed && state !== ChatState.Generated
  const sent = chat.audio ?? new Audio()
  const audio = own && !sent.asrContent ? changed(sent, { asrContent: nothingRecognised }) : sent
  const bubble = <AIVoiceBubble {...{ id, audio, isGenerating, isTimeout, isFailed }} isOwn={own} />
  const excuse = isTimeout ? '资源紧张，语音生成超时' : '资源紧张，语音玩命生成中，预计60秒生成...៷>ᴗ<៷'
  return (
    <Message chat={chat}>
      {isGenerating || isTimeout ? (
        <button class={styles.voice} aria-busy={isGenerating} onClick={() => showToast(excuse)}>
          {bubble}
          {isGenerating && (
            <>
              <i class={`${styles.sweep} ${styles.limeFromAbove}`} />
              <i class={`${styles.sweep} ${styles.limeFromBelow}`} />
              <i class={styles.sweep} />
            </>
          )}
        </button>
      ) : (
        <div class={styles.voice}>{bubble}</div>
      )}
    </Message>
  )
}

const rows: Record<AIActorChatType, (props: RowProps) => ComponentChildren> = {
  [AIActorChatType.Text]: TextRow,
  [AIActorChatType.Image]: ImageRow,
  [AIActorChatType.Audio]: AudioRow,
  [AIActorChatType.NewSession]: () => <p class={styles.notice}>开启新对话</p>,
  [AIActorChatType.UnKnown]: () => (
    <p class={`${styles.notice} ${styles.unknown}`}>
      <Glyph name="info" size={16} />
      当前版本不支持查看该消息
    </p>
  ),
}

/** Drawn again only when its message has changed: a reply grows many times a second. */
export class ChatRow extends Component<RowProps & { list: ActorChatList }> {
  override shouldComponentUpdate({ chat, isOnItsWay }: RowProps) {
    return chat !== this.props.chat || isOnItsWay !== this.props.isOnItsWay
  }

  override render() {
    const { list, chat } = this.props
    list.drawWith(chat, () => this.forceUpdate())
    return rows[toAIActorChatType(chat.chatType)](this.props)
  }
}

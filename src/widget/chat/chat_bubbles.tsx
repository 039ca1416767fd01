import type { ComponentChildren } from 'preact'
import { useRef } from 'preact/hooks'
import { eventBus } from '../../eventbus/event_bus'
import { AudioStateChangeEvent, ChatRemoveEvent } from '../../eventbus/events'
import { AudioPlayerManager } from '../../manager/sound/audio_player_manager'
import type { Audio } from '../../model/audio'
import type { Chat } from '../../model/chat'
import { type ChatData, ChatDataState } from '../../model/chat_data'
import type { Image } from '../../model/image'
import type { Video } from '../../model/video'
import { AudioChatControl } from '../audio/audio_chat_control'
import { ownColors } from '../audio/voice_look'
import { Glyph } from '../icons/glyph'
import { Spinner } from '../waiting/spinner'
import { MentionText } from '../text/mention_text'
import { AsrContentItem } from '../text/whole_texts'
import { useEvent, useRedraw } from '../use_event'
import styles from './chat_bubbles.module.css'
import { voicePlayId } from './chat_kinds'
import { openImage, openVideo, PictureBox, PlayBadge } from './chat_picture'

// A bubble takes its corners from the row, as `--corners`.

export interface BubbleProps {
  chatData: ChatData
  chat: Chat
}

export const FailedMark = ({ size, class: className = '' }: { size: number; class?: string }) => (
  <span class={`${styles.failed} ${className}`} role="img" aria-label="发送失败">
    <Glyph name="error" size={size} />
  </span>
)

/** A bubble with what stands beside it. */
const Line = ({ chatData, children }: { chatData: ChatData; children: ComponentChildren }) => (
  <div class={styles.line}>
    {chatData.state === ChatDataState.Failed && <FailedMark size={20} class={styles.beside} />}
    {children}
  </div>
)

export const TextBubble = ({ chatData, chat }: BubbleProps) => (
  <Line chatData={chatData}>
    <p class={styles.text} data-own={chat.isSender}>
      <MentionText
        text={chat.content}
        atUserMap={chat.getAtUserMap()}
        look={chat.isSender ? 'underlined' : 'plain'}
      />
    </p>
  </Line>
)

export const AnnouncementBubble = ({ chat }: { chat: Chat }) => (
  <p class={styles.announcement}>{chat.content}</p>
)

/** The id under which a voice plays. One that is being heard, or fetched, goes on when its message gets the server's id. */
function usePlayId(chatId: string): string {
  const playId = voicePlayId(chatId)
  const last = useRef(playId)
  if (AudioPlayerManager.isPlayAudio(last.current)) AudioPlayerManager.currentAudioId = playId
  last.current = playId
  return playId
}

/** A voice, the dot that says it hasn't been heard, and what was recognised in it. */
export function VoiceBubble({ chatData, chat, audio }: BubbleProps & { audio: Audio }) {
  const playId = usePlayId(chat.id)
  const redraw = useRedraw()
  useEvent(AudioStateChangeEvent, ({ audioId }) => {
    if (audioId !== playId) return
    chatData.isPlayed = true
    redraw()
  })
  const isUnheard = !chatData.isPlayed && !chat.isSender && !chat.deletedAt
  return (
    <>
      <Line chatData={chatData}>
        {chat.deletedAt ? (
          <span class={styles.deleted} data-own={chat.isSender} data-comment={chat.media !== undefined}>
            已删除
          </span>
        ) : (
          <AudioChatControl
            audioId={playId}
            audio={audio}
            isSender={chat.isSender}
            colors={ownColors}
            borderRadius="var(--corners)"
            widthByDuration
            voiceKey={chatData.rowId || undefined}
            onDeleted={() => eventBus.fire(new ChatRemoveEvent(chat.id, chat))}
          />
        )}
        {isUnheard && <i class={styles.unheard} role="img" aria-label="未播放" />}
      </Line>
      <AsrContentItem text={audio.asrContent} atUserMap={chat.getAtUserMap()} />
    </>
  )
}

interface ProgressProps {
  percent: number
  label: string
  class: string | undefined
}

const Progress = ({ percent, label, class: className }: ProgressProps) => (
  <span
    class={className}
    style={{ '--done': `${percent}%` }}
    role="progressbar"
    aria-label={label}
    aria-valuenow={Math.round(percent)}
  />
)

/** It is never full: after the upload the server has still to take the message. */
const UploadPie = ({ percent }: { percent: number }) => (
  <Progress class={styles.pie} label="正在上传" percent={Math.min(percent, 99)} />
)

export function ImageBubble({ chatData, chat, image }: BubbleProps & { image: Image }) {
  const { state, imageUploadProgress } = chatData
  return (
    <Line chatData={chatData}>
      {state === ChatDataState.Sending &&
        (imageUploadProgress ? (
          <UploadPie percent={imageUploadProgress} />
        ) : (
          <span class={styles.waiting}>
            <Spinner size={16} color="#fff" track="var(--shade)" />
          </span>
        ))}
      <button
        aria-label="图片"
        disabled={state !== ChatDataState.Sent}
        onClick={() => openImage(image, chat)}
      >
        <PictureBox url={image.thumbnailPath} size={image} fit="cover" />
      </button>
    </Line>
  )
}

export function VideoBubble({ chatData, chat, video }: BubbleProps & { video: Video }) {
  const { state, videoProcessProgress, videoUploadProgress } = chatData
  const isSending = state === ChatDataState.Sending
  return (
    <Line chatData={chatData}>
      {isSending && videoUploadProgress > 0 && <UploadPie percent={videoUploadProgress} />}
      <button
        aria-label="视频"
        disabled={state !== ChatDataState.Sent}
        onClick={() => openVideo(video, chat)}
      >
        <PictureBox url={video.coverThumbnailPath} size={video} fit="fill">
          {isSending && !videoUploadProgress ? (
            <Progress class={styles.ring} label="正在处理" percent={videoProcessProgress} />
          ) : (
            <PlayBadge />
          )}
        </PictureBox>
      </button>
    </Line>
  )
}

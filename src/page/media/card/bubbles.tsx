import { useRef } from 'preact/hooks'
import { LikeCache } from '../../../cache/posts/like_cache'
import type { Audio } from '../../../model/audio'
import type { Chat, Media } from '../../../model/chat'
import { ObjectType } from '../../../model/enum/enums'
import { AudioChatControl } from '../../../widget/audio/audio_chat_control'
import { ownColors } from '../../../widget/audio/voice_look'
import { CustomIcon } from '../../../widget/icons/custom_icon'
import { IconType } from '../../../widget/icons/icon_type'
import { ReadMoreText } from '../../../widget/text/whole_texts'
import { useLongPress } from '../../../widget/gestures/use_long_press'
import { openLikers } from '../post_menu'
import styles from './bubbles.module.css'

// What posts and their comments are both made of.

interface BubbleProps {
  isOwn: boolean
  /** Gets the element from which the menu comes. */
  onMenu: (held: Element) => unknown
}

/** The beginning of a text. Its menu shows the whole, so a tap opens that, too. */
export function TextBubble({
  of,
  maxLength,
  isOwn,
  onMenu,
}: BubbleProps & { of: Media | Chat; maxLength: number }) {
  const bubble = useRef<HTMLButtonElement>(null)
  const open = () => void onMenu(bubble.current!)
  return (
    <button ref={bubble} class={styles.text} data-own={isOwn} onClick={open} {...useLongPress(open)}>
      <ReadMoreText text={of.content} atUserMap={of.getAtUserMap()} maxLength={maxLength} underline={isOwn} />
    </button>
  )
}

export function VoiceBubble({
  audio,
  playId,
  isOwn,
  onMenu,
}: BubbleProps & { audio: Audio; playId: string }) {
  const place = useRef<HTMLSpanElement>(null)
  return (
    <span ref={place} class={styles.voice}>
      <AudioChatControl
        audioId={playId}
        audio={audio}
        isSender={isOwn}
        colors={ownColors}
        widthByDuration
        onLongPress={() => onMenu(place.current!)}
      />
    </span>
  )
}

interface LikeMarkerProps {
  objectId: string
  objectType: ObjectType
  isOwn: boolean
  likeCount: number
}

/** Beside what is the user's own, how many like it; beside anything else, that the user does. */
export function LikeMarker({ objectId, objectType, isOwn, likeCount }: LikeMarkerProps) {
  const isCounted = isOwn && likeCount > 0
  if (!isCounted && !LikeCache.isLike(objectId, objectType)) return null
  const marker = {
    class: styles.likes,
    'aria-label': isCounted ? `${likeCount}个赞` : '已赞',
    children: (
      <>
        <CustomIcon iconType={IconType.Heart} iconWidth={10} iconColor="#000" strokeWidth={1.6} />
        {isCounted && likeCount}
      </>
    ),
  }
  // Only its writer may see who likes a comment, so this heart opens nothing, not even the post that it lies on.
  if (!isOwn && objectType === ObjectType.MediaChat)
    return <span {...marker} role="img" onClick={event => event.stopPropagation()} />
  return <button {...marker} onClick={() => openLikers(objectId, objectType)} />
}

/** Stands in for a comment that was deleted. */
export const TipChat = ({ isSender }: { isSender: boolean }) => (
  <div class={styles.deleted} data-sender={isSender}>
    已删除
  </div>
)

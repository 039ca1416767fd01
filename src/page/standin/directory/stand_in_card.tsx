import type { AIStandInSetting } from '../../../model/ai_stand_in'
import type { SimpleUser } from '../../../model/user'
import { Header } from '../../../widget/avatars/header'
import { AIVoiceBubble } from '../../../widget/chat/ai_voice_bubble'
import { CachedImage } from '../../../widget/pictures/cached_image'
import { ChatIcon, Pill, RobotBadge, toStandInChat } from '../parts'
import styles from './stand_in_card.module.css'

/** Somebody's picture, marked as that of his stand-in. */
export const StandInAvatar = ({ user, size }: { user: SimpleUser; size: number }) => (
  <span class={styles.avatar}>
    <Header avatar={user.avatarThumbnail} size={size} borderColor="#fff" borderWidth={1.5} />
    <RobotBadge size={Math.round(size * 0.4)} />
  </span>
)

interface StandInCardProps {
  /** Without its owner the card is empty. */
  user: SimpleUser | undefined
  settings: AIStandInSetting
  buttonText?: string
}

export function StandInCard({ user, settings, buttonText = '开始聊天' }: StandInCardProps) {
  if (!user) return <div class={styles.card} />
  const { selectedImageLarge, descAudio } = settings
  return (
    <article class={styles.card} aria-label={`${user.displayName}的AI分身`}>
      <div class={styles.backdrop}>
        <CachedImage url={selectedImageLarge} />
      </div>
      <header class={styles.owner}>
        <StandInAvatar user={user} size={46} />
        <div>
          <h2 class={styles.name}>{user.displayName}</h2>
          的AI分身
        </div>
      </header>
      {descAudio && (
        <div class={styles.voice}>
          <AIVoiceBubble id={descAudio.id} audio={descAudio} isOwn={false} />
        </div>
      )}
      <Pill onTap={() => toStandInChat(user)}>
        <ChatIcon size={18} />
        {buttonText}
      </Pill>
    </article>
  )
}

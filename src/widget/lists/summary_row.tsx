import type { ComponentChildren } from 'preact'
import type { UserAIActorSession } from '../../model/ai_actor'
import { appNavigator } from '../../navigation/navigator'
import { Header } from '../avatars/header'
import styles from './summary_row.module.css'

interface SummaryRowProps {
  /** 50 units wide. */
  picture: ComponentChildren
  title: string
  preview: string
  onTap?: () => void
}

/** Somebody to talk to, with one line of what was said. `--title-size` enlarges the title. */
export const SummaryRow = ({ picture, title, preview, onTap }: SummaryRowProps) => (
  <button class={styles.row} disabled={!onTap} onClick={onTap}>
    {picture}
    <span class={styles.texts}>
      <span class={styles.title}>{title}</span>
      <span class={styles.preview}>{preview}</span>
    </span>
  </button>
)

export const toActorChat = (actorId: string) =>
  void appNavigator.push('/ai_actor_chat', { actorId, audioDescTtsJobId: '' })

/** A past chat with an AI actor, which a tap goes back into for as long as the actor exists. */
export function ActorSessionRow({ session }: { session: UserAIActorSession }) {
  const { actor } = session
  return (
    <SummaryRow
      picture={<Header avatar={actor?.avatarThumbnail ?? ''} size={50} />}
      title={actor?.name ?? ''}
      preview={session.getDisplayContent()}
      onTap={actor && (() => toActorChat(actor.id))}
    />
  )
}

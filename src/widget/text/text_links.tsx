import type { ComponentChildren } from 'preact'
import type { AIStandInSession } from '../../model/ai_stand_in'
import type { Media } from '../../model/chat'
import type { Session } from '../../model/session'
import type { Topic } from '../../model/topic'
import { type SimpleUser, User } from '../../model/user'
import { appNavigator } from '../../navigation/navigator'
import { openProfile } from '../people/open_profile'

interface TextLinkProps {
  onTap: () => void
  children: ComponentChildren
  class?: string
}

/** Words within a text that open something. Unlike a button's they wrap, and no browser menu opens on a long press. */
export const TextLink = ({ onTap, children, class: className }: TextLinkProps) => (
  <a
    role="link"
    tabIndex={0}
    class={className}
    onClick={event => {
      // The text may stand in a row or bubble that can be tapped itself.
      event.stopPropagation()
      onTap()
    }}
    onKeyDown={event => event.key === 'Enter' && onTap()}
  >
    {children}
  </a>
)

interface StyledLink {
  class?: string
}

export const UserTextSpan = ({ user, ...style }: StyledLink & { user: User }) => (
  <TextLink {...style} onTap={() => openProfile(user)}>
    {user.formatDisplayName}
  </TextLink>
)

export const TopicTextSpan = ({
  session,
  topic,
  ...style
}: StyledLink & { session: Session; topic: Topic }) => (
  <TextLink {...style} onTap={() => void appNavigator.push('/topicPlayer', { session, topicId: topic.id })}>
    话题
  </TextLink>
)

export const MediaTextSpan = ({ media, ...style }: StyledLink & { media: Media }) => (
  <TextLink
    {...style}
    onTap={() => void appNavigator.push('/mediaDetail', { mediaId: media.id, albumIndex: 0 })}
  >
    动态
  </TextLink>
)

export const AIStandInSessionTextSpan = ({
  chatUser,
  session,
  ...style
}: StyledLink & { chatUser: SimpleUser; session: AIStandInSession }) => (
  <TextLink
    {...style}
    onTap={() => void appNavigator.push('/ai_stand_in_chat', { chatUser, sessionId: session.id })}
  >
    AI分身聊天
  </TextLink>
)

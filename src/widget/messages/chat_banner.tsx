import type { Session } from '../../model/session'
import { ChatBody, ChatHeader, ChatTitle } from '../avatars/chat_headers'

/** Announces a new message of a conversation that isn't on screen. */
export const ChatBanner = ({ session }: { session: Session }) => (
  <>
    <ChatHeader session={session} />
    <div style="min-width: 0; flex: 1">
      <ChatTitle session={session} />
      <ChatBody session={session} />
    </div>
  </>
)

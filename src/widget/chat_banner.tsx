import type { Session } from '../model/session'

/** Announces a new message of a conversation that isn't on screen. */
export const ChatBanner = ({ session }: { session: Session }) => <p>{session.latestMsg}</p>

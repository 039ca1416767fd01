import { SessionType } from '../../model/enum/enums'
import type { Session } from '../../model/session'

/** What a conversation takes from the user: voices and pictures, plain texts and pictures for a service account, or nothing. */
export type Composer = 'actions' | 'service' | 'none'

export function composerOf({ sessionType, chatUser, chatGroup }: Session): Composer {
  if (sessionType === SessionType.User) return chatUser && !chatUser.isSystemAccount ? 'actions' : 'service'
  return sessionType !== SessionType.Group || chatGroup?.isOpenToUser ? 'actions' : 'none'
}

import type { AppLifecycleState, PageType } from '../../model/enum/app_state'
import type { ThirdPartLoginResult } from '../../model/job_result'

export class AppLifecycleStateChangeEvent {
  constructor(readonly state: AppLifecycleState) {}
}

/** The push broker has accepted a connection, the first or one after a loss. */
export class PushConnectedEvent {}

/** The push connection has ended, for whatever reason; another is being made. */
export class PushDisconnectedEvent {}

/** Nothing came of a request to the server, though the phone is online. */
export class RequestLostEvent {}

/** The server no longer accepts the sign-in, or there is none. */
export class TokenInvalidEvent {}

/** An uncaught error, with its stack. */
export class ExceptionEvent {
  constructor(readonly content: string) {}
}

export class ThirdPartLoginResultEvent {
  constructor(readonly result: ThirdPartLoginResult) {}
}

/** The home screen shows this tab now. */
export class HomePageChangeEvent {
  constructor(readonly pageType: PageType) {}
}

/** The first conversations are on the screen: what a start has left for later can begin. */
export class ConversationsShownEvent {}

export class UpdateUnreadMessageNumEvent {}

/** The number itself is the preference `unreadFriendMediaCount`. */
export class UnreadFriendMediaCountEvent {}

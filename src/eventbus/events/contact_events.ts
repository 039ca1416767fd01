import type { User } from '../../model/user'

/** The friend list has been fetched in full. */
export class FriendSynchronizedEvent {}

/** The download of all friends has ended without them. */
export class FriendSyncFailedEvent {}

export class FriendModifyEvent {
  constructor(readonly removeFriendIds: string[]) {}
}

/** All remarks are known. */
export class FriendRemarkSynchronizedEvent {}

export class FriendRemarkUpdateEvent {
  constructor(readonly userId: string) {}
}

/** The user's friend groups have changed, or have been fetched. */
export class GroupsChangeEvent {}

export class ChatGroupUpdateEvent {
  constructor(readonly chatGroupId: string) {}
}

export class ChatGroupRemarkSynchronizedEvent {}
export class ChatGroupRemarkUpdateEvent {}

/** Somebody's profile has changed. */
export class UpdateUserInfoEvent {
  constructor(readonly user: User) {}
}

/** The signed-in user's own profile has changed. */
export class UpdateUserProfileEvent {}

export class UpdateUserStatusEvent {
  constructor(readonly userIds: string[]) {}
}

/** The first letter of what a contact list shows on top, or the touched one; empty when there is none. */
export class LetterChangeEvent {
  constructor(readonly letter: string) {}
}

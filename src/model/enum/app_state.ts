// Where the app is. Never leaves the process.

/** As the platform tells it: only "resumed" has the user's attention. */
export type AppLifecycleState = 'resumed' | 'inactive' | 'hidden' | 'paused' | 'detached'

/** The tabs of the home screen, in their order. */
export enum PageType {
  Chat,
  Robot,
  WLog,
  Friend,
  Me,
}

/** What a search lists. */
export enum SearchType {
  Friend,
  NotFriend,
  ChatGroup,
  ChatHistory,
}

/** Which notifications a list shows. */
export enum NotificationSource {
  FriendRequest,
  ChatGroupRequest,
  All,
}

/** What the phone lets an app do only after its user has agreed. */
export type PermissionKind = 'microphone' | 'camera' | 'photos' | 'videos' | 'audio' | 'storage'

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

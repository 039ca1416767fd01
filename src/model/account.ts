import type { User } from './user'

/**
 * Who is signed in, and what the names of people, groups and conversations depend on. Read synchronously by
 * records and screens; filled by the preferences and the stores.
 */
class Account {
  loginUser: User | undefined = undefined
  /** User id to the private name that the signed-in user gave that person. */
  readonly userRemarks = new Map<string, string>()
  /** The same for group chats. */
  readonly chatGroupRemarks = new Map<string, string>()
  hideNicknameIds: string[] = []
  doNotDisturbIds: string[] = []
  topIds: string[] = []

  #changes = 0

  /** Empty before sign-in. */
  get loginUserId(): string {
    return this.loginUser?.id ?? ''
  }

  /** Called by each sign-in and each sign-out. */
  changed() {
    this.#changes++
  }

  /**
   * Remembers who is signed in now. The returned test is true until somebody signs in or out: whatever waited
   * for a reply asks it before writing, so that nothing of one account reaches the next.
   */
  watch(): () => boolean {
    const changes = this.#changes
    return () => changes === this.#changes
  }
}

export const account = new Account()

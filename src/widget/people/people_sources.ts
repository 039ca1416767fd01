import { UserCache } from '../../cache/people/user_cache'
import type { User } from '../../model/user'

/** Whom a list shows, and whom its search finds. */
export interface PeopleSource {
  load: () => Promise<User[]>
  find: (key: string) => Promise<User[]>
  /** They come with the first download of the friends, which may still be running. */
  isFriends?: boolean
}

/** The friends who are ordinary people. The search finds official accounts, too. */
export const friendSource: PeopleSource = {
  load: () => UserCache.getFriends({ isIgnoreAdmin: true, isIgnoreLoginUser: true }),
  find: key => UserCache.queryFriendByKey(key, { isIgnoreLoginUser: true }),
  isFriends: true,
}

/** The stored people of these ids. The search finds only the friends among them. */
export const memberSource = (ids: string[], { isIgnoreLoginUser = true } = {}): PeopleSource => ({
  load: async () =>
    (await UserCache.queryUserByIds(ids)).filter(user => !(isIgnoreLoginUser && user.isLoginUser)),
  find: async key =>
    (await UserCache.queryFriendByKey(key, { isIgnoreLoginUser })).filter(user => ids.includes(user.id)),
})

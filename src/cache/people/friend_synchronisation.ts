import { OwnChanges } from '../../answers/own_changes'
import { type IsCurrent, Synchronisation } from '../../answers/synchronisation'
import { whenOnlineAgain } from '../../answers/when_online'
import { eventBus } from '../../eventbus/event_bus'
import { FriendModifyEvent, FriendSyncFailedEvent, FriendSynchronizedEvent } from '../../eventbus/events'
import { account } from '../../model/account'
import { RelationType } from '../../model/enum/enums'
import { HttpApi } from '../../net/http_api'
import { fireException } from '../../utils/exceptions'
import { PreferenceData } from '../../utils/preferences'
import { type Step, whileSignedIn } from '../../utils/while_signed_in'
import { MediaCache } from '../posts/media_cache'
import { people, peopleTold, putUser, seenNow } from './people'
import { oneOf } from '../database/record_table'

export const friendSync = new Synchronisation({
  flag: PreferenceData.isFriendsSync,
  fetch: async isCurrent => {
    const database = await people.open()
    const reply = await HttpApi.getFriends()
    if (reply.code !== 0 || !isCurrent()) return false
    const told = peopleTold(seenNow(reply.friends), RelationType.Friend)
    const [, known] = await database.run([
      { sql: `UPDATE user SET relation_type = ${RelationType.Stranger}` },
      ...told.statements,
      ...putUser(account.loginUser!, RelationType.LoginUser),
    ])
    told.tellOfChanges(known!)
    return true
  },
  event: FriendSynchronizedEvent,
  failedEvent: FriendSyncFailedEvent,
  afterRepeat: followFriends,
  errorText: '同步用户列表错误！',
})

/** What else is stored of him may be newer than what a screen shows. */
export async function storeFormerFriend(id: string) {
  const database = await people.open()
  await database.update(people.name, { relation_type: RelationType.Stranger }, 'user_id = ?', [id])
}

/** Who has become a friend, or no longer is one: a profile that was asked for before that doesn't know. */
export const relationChanges = new OwnChanges<{ id: string; relation: RelationType }>()

/** When the home screen opens: all friends once after a sign-in, later what a lost request has left undone. */
export async function syncFriends(): Promise<void> {
  await friendSync.run()
  await followFriends()
}

let comparisons = 0

/** A version that nobody has: under it, the friends are compared in any case. */
const unheardOf = () => `comparison ${++comparisons} at ${Date.now()}`

/** The server has told that the friend list has this version now. */
export async function checkModifyFriends(version: string): Promise<void> {
  const { unmergedFriendsVersion } = PreferenceData
  const awaited = unmergedFriendsVersion.getValue()
  // The news may come late, or again: of two versions nobody knows which is the newer one.
  unmergedFriendsVersion.setVal(awaited && awaited !== version ? unheardOf() : version)
  await followFriends()
}

/**
 * The user has ended a friendship. The other may have begun it anew before the server's reply to that came, and the news
 * of it have been heard already: the friends are compared once more.
 */
export const compareFriends = (): Promise<void> => checkModifyFriends(unheardOf())

let following: IsCurrent | undefined

/** Asks for what has changed until the friends have the newest version told of. One run at a time. */
async function followFriends(): Promise<void> {
  // The whole list, on its way, may be older than the change: `syncFriends` comes back here after it.
  if (friendSync.isRunning || following?.()) return
  const isCurrent = account.watch()
  following = isCurrent
  try {
    await whileSignedIn(followVersions)
  } catch (error) {
    // The version is still known, so the push that told of it needn't come again.
    fireException(error)
    followWhenOnline()
  } finally {
    if (following === isCurrent) following = undefined
  }
}

async function followVersions(step: Step): Promise<void> {
  const { unmergedFriendsVersion, friendsVersion } = PreferenceData
  for (;;) {
    const version = unmergedFriendsVersion.getValue()
    if (version && version !== friendsVersion.getValue()) {
      const result = await mergeChanges(step)
      if (result === 'failed') return
      // Another version may have been told of meanwhile.
      if (result === 'outdated' || unmergedFriendsVersion.getValue() !== version) continue
    }
    unmergedFriendsVersion.reset()
    return
  }
}

async function storedFriendIds(step: Step): Promise<string[]> {
  const database = await step(() => people.open())
  const friends = await step(() =>
    database.query('user', {
      columns: ['user_id'],
      where: `relation_type = ${RelationType.Friend} AND user_type = 1 AND user_id <> ?`,
      args: [account.loginUserId],
      orderBy: 'id',
    }),
  )
  return friends.map(friend => String(friend.user_id))
}

/** Once it is 'done', the friends have the server's version. */
async function mergeChanges(step: Step): Promise<'done' | 'outdated' | 'failed'> {
  const friendIds = await storedFriendIds(step)
  const reply = await step(() => HttpApi.getModifyFriends({ friendIds }))
  if (reply.code !== 0) {
    followWhenOnline()
    return 'failed'
  }
  // The reply says how the friends differ from these. Somebody's profile may have told of a change since.
  if (String(await storedFriendIds(step)) !== String(friendIds)) return 'outdated'
  const { friendsVersion, addFriends, removeFriendIds } = reply
  await step(() => MediaCache.deleteMediaInMediaUserIds(removeFriendIds))
  const { where, args } = oneOf('user_id', removeFriendIds)
  const database = await step(() => people.open())
  const told = peopleTold(seenNow(addFriends), RelationType.Friend)
  const [, known] = await step(() =>
    database.run([
      { sql: `UPDATE user SET relation_type = ${RelationType.Stranger} WHERE ${where}`, args },
      ...told.statements,
    ]),
  )
  told.tellOfChanges(known!)
  for (const id of removeFriendIds) relationChanges.note(id, { relation: RelationType.Stranger })
  for (const { id } of addFriends) relationChanges.note(id, { relation: RelationType.Friend })
  PreferenceData.friendsVersion.setVal(friendsVersion)
  eventBus.fire(new FriendModifyEvent(removeFriendIds))
  return 'done'
}

/** The notice of a change comes only once, so a failed request must be repeated. */
const followWhenOnline = whenOnlineAgain(() => void followFriends())

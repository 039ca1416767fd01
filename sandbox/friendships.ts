import { NotificationType } from '../src/model/enum/enums'
import { MQTTMessageType } from '../src/model/push_message'
import type { Tools } from './api'
import { notify } from './notifications'
import { connect, type Person } from './people'
import { canSee, posts } from './posts'
import { table } from './world'

/** By the id of its notification, who asked whom. Void once a friendship of the two has ended. */
export const friendRequests = table<{ from: string; to: string }>('friendRequests')

export function befriend(tools: Tools, one: Person, other: Person) {
  connect(tools.world, one, other)
  announce(tools, one, other)
}

export function separate(tools: Tools, one: Person, other: Person) {
  one.friendIds = one.friendIds.filter(id => id !== other.id)
  other.friendIds = other.friendIds.filter(id => id !== one.id)
  for (const person of [one, other]) person.friendsVersion = tools.world.newId()
  const both = [one.id, other.id]
  const requests = friendRequests(tools.world)
  for (const [id, { from, to }] of requests) if (both.includes(from) && both.includes(to)) requests.delete(id)
  announce(tools, one, other)
  // Neither is to keep what only friends may see.
  for (const [reader, author] of [
    [one, other],
    [other, one],
  ] as const) {
    const mediaIds = [...posts(tools.world).values()]
      .filter(post => post.userId === author.id && !canSee(tools.world, reader.id, post))
      .map(post => post.id)
    if (mediaIds.length) tools.push(reader.id, MQTTMessageType.PushNeedDeleteFriendMedia, { mediaIds })
  }
}

/** Phones compare the version with theirs and ask for the difference. */
function announce(tools: Tools, ...changed: Person[]) {
  for (const { id, friendsVersion } of changed) {
    notify(tools, id, MQTTMessageType.PushModifyFriends, NotificationType.ModifyFriends, { friendsVersion })
  }
}

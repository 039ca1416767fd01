import { NotificationType } from '../src/model/enum/enums'
import { MQTTMessageType } from '../src/model/push_message'
import type { Tools } from './api'
import { notify } from './notifications'
import { connect, type Person } from './people'
import { posts } from './posts'

export function befriend(tools: Tools, one: Person, other: Person) {
  connect(tools.world, one, other)
  announce(tools, one, other)
}

export function separate(tools: Tools, one: Person, other: Person) {
  one.friendIds = one.friendIds.filter(id => id !== other.id)
  other.friendIds = other.friendIds.filter(id => id !== one.id)
  for (const person of [one, other]) person.friendsVersion = tools.world.newId()
  announce(tools, one, other)
  // Neither is to keep the other's posts.
  for (const [reader, author] of [
    [one, other],
    [other, one],
  ] as const) {
    const mediaIds = [...posts(tools.world).values()]
      .filter(post => post.userId === author.id)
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

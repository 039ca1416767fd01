import { NotificationType } from '../../src/model/enum/enums'
import { MQTTMessageType } from '../../src/model/push_message'
import { noteVisit, Refusal, route, type Call } from '../api'
import { befriend, friendRequests, separate } from '../friendships'
import { notify } from '../notifications'
import { activeState, areFriends, people, personOf, serviceAccountId, userOf, type Person } from '../people'
import { settingOf, standIns } from '../stand_ins'
import { statusOf } from './status'

const isOrdinary = (id: string) => id !== serviceAccountId

route('/friend/get_friends', call => {
  const { user, world } = call
  // A phone asks once after each sign-in.
  noteVisit(call)
  return { users: user.friendIds.map(id => userOf(world, id)), remarks: user.remarks }
})

route('/friend/get_modify_friends', ({ user, body, world }) => {
  // The phone names neither itself nor the service account among the friends that it knows.
  const [known, current] = [body.texts('friendIds'), user.friendIds.filter(isOrdinary)]
  return {
    friendsVersion: user.friendsVersion,
    addFriends: current.filter(id => !known.includes(id)).map(id => userOf(world, id)),
    removeFriendIds: known.filter(id => !user.friendIds.includes(id)),
  }
})

route('/friend/get_friend_remarks', ({ user }) => ({ remarks: user.remarks }))

route('/friend/remark_friend', ({ user, body }) => {
  const [id, remark] = [body.text('friendId'), body.text('remark')]
  if (remark) user.remarks.set(id, remark)
  else user.remarks.delete(id)
})

route('/friend/get_user_profile', async call => {
  const { user, body, world, now } = call
  const id = body.text('friendId')
  const standIn = standIns(world).get(id)
  const profile = userOf(world, id)
  return {
    user: profile,
    isFriend: areFriends(world, user.id, id),
    message: profile.state === activeState ? '' : '该账号已注销',
    aiStandInSetting: standIn ? await settingOf(call, standIn) : '',
    status: statusOf(world, id, now) ?? '',
  }
})

/** Why the user can't become this person's friend. */
function obstacleTo(user: Person, person: Person): Refusal | undefined {
  if (person === user) return new Refusal(6040, '不能添加自己为好友')
  if (person.profile.state !== activeState) return new Refusal(6041, '该账号已注销')
  if (person.blacklist.includes(user.id)) return new Refusal(6042, '对方拒绝了你的好友申请')
}

function personToAdd({ user, world }: Call, id: string): Person {
  const person = personOf(world, id)
  const obstacle = obstacleTo(user, person)
  if (obstacle) throw obstacle
  return person
}

route('/friend/add_friend', call => {
  const person = personToAdd(call, call.body.text('friendId'))
  const isFriend = areFriends(call.world, call.user.id, person.id)
  const isNeedVerify = person.needVerify && !isFriend
  if (!isNeedVerify && !isFriend) befriend(call, call.user, person)
  return { isNeedVerify }
})

route('/friend/add_friend_request', call => {
  const { user, world, body } = call
  const { id } = personToAdd(call, body.text('friendId'))
  const content = {
    isAccept: false,
    requestUser: userOf(world, user.id),
    description: body.text('description'),
  }
  const requestId = notify(
    call,
    id,
    MQTTMessageType.PushNotifications,
    NotificationType.FriendRequest,
    content,
  )
  friendRequests(world).set(requestId, { from: user.id, to: id })
})

route('/friend/accept_friend_request', call => {
  const { user, world, body } = call
  const request = friendRequests(world).get(body.text('notificationId'))
  if (request?.to !== user.id) throw new Refusal(6043, '好友申请已失效')
  if (!areFriends(world, user.id, request.from)) befriend(call, personToAdd(call, request.from), user)
})

/** Whom the user might get to know. */
export function strangersTo({ user, world }: Call): Person[] {
  const known = [...user.friendIds, ...user.blacklist]
  return [...people(world).values()].filter(person => !obstacleTo(user, person) && !known.includes(person.id))
}

route('/friend/add_friend_f_recommend_users', call => {
  const added = strangersTo(call).filter(person => !person.needVerify)
  for (const person of added) befriend(call, call.user, person)
  return { result: added.length ? `已添加${added.length}位好友` : '没有可以直接添加的用户' }
})

route('/friend/delete_friend', call => {
  const other = personOf(call.world, call.body.text('deleteUserID'))
  if (other.id === serviceAccountId) throw new Refusal(6044, '不能删除官方账号')
  separate(call, call.user, other)
})

route('/friend/get_add_friend_need_verify', ({ user }) => ({ needVerify: user.needVerify }))
route('/friend/set_add_friend_need_verify', ({ user, body }) => {
  user.needVerify = body.flag('needVerify')
})

import { ChatGroup } from '../src/model/chat_group'
import { FailureCode } from '../src/net/response/failure_code'
import { Refusal, type Call } from './api'
import { userOf } from './people'
import { table, type World } from './world'

/** What the server knows of a group; the app's `ChatGroup` without what only the app computes. */
export type Group = Pick<
  ChatGroup,
  | 'id'
  | 'name'
  | 'leaderId'
  | 'announcement'
  | 'state'
  | 'needConfirmInvitation'
  | 'memberIds'
  | 'managerIds'
  | 'nicknames'
  | 'membersVersion'
  | 'managersVersion'
  | 'nicknamesVersion'
  | 'createdAt'
  | 'updatedAt'
>

export const groups = table<Group>('chatGroups')

/** Group id to when each of those who are out of it again left, in seconds since the epoch. */
export const departures = table<Map<string, number>>('groupDepartures')

export const alive = 1
export const dissolved = 2
/** Who is shown in a group's picture. */
const headerMemberCount = 20

export function membersOf(world: World, group: Group) {
  return group.memberIds.map(id => userOf(world, id))
}

/** The whole group, as its detail travels. */
export function groupDetailOf(world: World, group: Group) {
  const members = membersOf(world, group)
  return { ...ChatGroup.of(group).toJson(), members, headerMembers: members.slice(0, headerMemberCount) }
}

/** A living group that the user belongs to. */
export function groupFor(world: World, userId: string, id: string): Group {
  const group = groups(world).get(id)
  if (group?.state !== alive) throw new Refusal(FailureCode.ChatGroupGone, '群聊不存在或已解散')
  if (!group.memberIds.includes(userId)) throw new Refusal(FailureCode.ChatGroupLeft, '你已不在该群聊中')
  return group
}

export const memberGroup = ({ body, user, world }: Call) => groupFor(world, user.id, body.text('chatGroupId'))

export const isManager = (group: Group, userId: string) =>
  group.leaderId === userId || group.managerIds.includes(userId)

export function managedGroup(call: Call): Group {
  const group = memberGroup(call)
  if (!isManager(group, call.user.id)) throw new Refusal(6192, '仅群主或管理员可操作')
  return group
}

export function ledGroup(call: Call): Group {
  const group = memberGroup(call)
  if (group.leaderId !== call.user.id) throw new Refusal(6193, '仅群主可操作')
  return group
}

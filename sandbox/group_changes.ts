import { ChatType } from '../src/model/enum/chat_type'
import { NotificationType, SessionType } from '../src/model/enum/enums'
import { MQTTMessageType } from '../src/model/push_message'
import { Refusal, type Tools } from './api'
import { alive, departures, dissolved, groups, type Group } from './chat_groups'
import { toText } from './envelope'
import { say } from './messages'
import { notify } from './notifications'
import { userOf } from './people'
import type { World } from './world'

/** Changes a group, gives each changed list a new version, and tells the members to look. */
export function changeGroup(tools: Tools, group: Group, change: Partial<Group>) {
  const { world, now } = tools
  Object.assign(group, change, { updatedAt: now })
  if (change.memberIds) group.membersVersion = world.newId()
  if (change.managerIds) group.managersVersion = world.newId()
  if (change.nicknames) group.nicknamesVersion = world.newId()
  const { id: chatGroupId, membersVersion, managersVersion, nicknamesVersion } = group
  const versions = { chatGroupId, membersVersion, managersVersion, nicknamesVersion }
  notify(
    tools,
    group.memberIds,
    MQTTMessageType.PushModifyChatGroup,
    NotificationType.ModifyChatGroups,
    versions,
  )
}

/** Writes a line about what happened into the group's conversation; only `to` sees it when given. */
export function announce(
  tools: Tools,
  group: Group,
  senderId: string,
  chatType: ChatType,
  content: string | object = '',
  to?: string[],
) {
  const text = typeof content === 'string' ? content : toText(content)
  say(tools, { senderId, sessionId: group.id, sessionType: SessionType.Group, chatType, content: text }, to)
}

const usersOf = (world: World, ids: string[]) => ids.map(id => userOf(world, id))

export function createGroup(tools: Tools, leaderId: string, invitedIds: string[], name = ''): Group {
  const { world, now } = tools
  const invited = [...new Set(invitedIds)].filter(id => id !== leaderId)
  if (!invited.length) throw new Refusal(6194, '请选择成员')
  const group: Group = {
    id: world.newId(),
    name,
    leaderId,
    announcement: '',
    state: alive,
    needConfirmInvitation: 0,
    memberIds: [leaderId, ...invited],
    managerIds: [],
    nicknames: new Map(),
    membersVersion: world.newId(),
    managersVersion: world.newId(),
    nicknamesVersion: world.newId(),
    createdAt: now,
    updatedAt: now,
  }
  groups(world).set(group.id, group)
  announce(tools, group, leaderId, ChatType.InviteChatGroupMembers, usersOf(world, invited))
  return group
}

export function inviteMembers(tools: Tools, group: Group, inviterId: string, ids: string[]) {
  const { world } = tools
  const invited = [...new Set(ids)].filter(id => !group.memberIds.includes(id))
  if (!invited.length) return
  changeGroup(tools, group, { memberIds: [...group.memberIds, ...invited] })
  announce(tools, group, inviterId, ChatType.InviteChatGroupMembers, usersOf(world, invited))
}

/** Somebody joins by the code that a member showed. */
export function joinByCode(tools: Tools, group: Group, joinerId: string, codeOwnerId: string) {
  if (group.memberIds.includes(joinerId)) return
  changeGroup(tools, group, { memberIds: [...group.memberIds, joinerId] })
  announce(
    tools,
    group,
    joinerId,
    ChatType.JoinChatGroupFromQRCodeChatContent,
    userOf(tools.world, codeOwnerId),
  )
}

/** Takes people out of a group, with all that they were in it. A leader who leaves is followed by the oldest member. */
export function dropMembers(tools: Tools, group: Group, ids: string[]) {
  const left = departures(tools.world).get(group.id) ?? new Map<string, number>()
  for (const id of ids) left.set(id, tools.now)
  departures(tools.world).set(group.id, left)
  const stays = (id: string) => !ids.includes(id)
  const memberIds = group.memberIds.filter(stays)
  const leaderLeft = !stays(group.leaderId)
  const formerLeader = group.leaderId
  changeGroup(tools, group, {
    memberIds,
    ...(group.managerIds.every(stays) ? {} : { managerIds: group.managerIds.filter(stays) }),
    ...(leaderLeft && memberIds[0] ? { leaderId: memberIds[0] } : {}),
    ...(memberIds.length ? {} : { state: dissolved }),
  })
  if (!leaderLeft || !memberIds.length) return
  const leader = userOf(tools.world, group.leaderId)
  announce(tools, group, formerLeader, ChatType.AutoChangeChatGroupLeader, leader, memberIds)
}

/** Whoever closes the account leaves no group without somebody to lead it. */
export function leaveGroups(tools: Tools, id: string) {
  for (const group of groups(tools.world).values())
    if (group.state === alive && group.memberIds.includes(id)) dropMembers(tools, group, [id])
}

/** The members keep what was written, and nothing more can be added. */
export function dissolve(tools: Tools, group: Group) {
  announce(tools, group, group.leaderId, ChatType.DissolutionChatGroup)
  group.state = dissolved
}

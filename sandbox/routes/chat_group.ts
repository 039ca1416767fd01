import { ChatType } from '../../src/model/enum/chat_type'
import { NotificationType, ObjectType } from '../../src/model/enum/enums'
import { MQTTMessageType } from '../../src/model/push_message'
import { Refusal, route, type Call } from '../api'
import {
  alive,
  groupDetailOf,
  groupFor,
  groups,
  isManager,
  ledGroup,
  managedGroup,
  memberGroup,
  membersOf,
  type Group,
} from '../chat_groups'
import { codes, codeUrl, scannable } from '../codes'
import {
  announce,
  changeGroup,
  createGroup,
  dissolve,
  dropMembers,
  inviteMembers,
  joinByCode,
} from '../group_changes'
import { notify } from '../notifications'
import { isOpenTo, userOf } from '../people'
import { table, type World } from '../world'

const membersReply = (world: World, group: Group) => ({
  members: membersOf(world, group),
  membersVersion: group.membersVersion,
})
const managersReply = ({ managerIds, managersVersion }: Group) => ({ managerIds, managersVersion })
const nicknamesReply = ({ nicknames, nicknamesVersion }: Group) => ({ nicknames, nicknamesVersion })

route('/chat_group/get_detail', call => ({ chatGroup: groupDetailOf(call.world, memberGroup(call)) }))

/** What somebody who knows of `known` must add and remove to have `current`. */
const difference = (known: string[], current: string[]) => ({
  added: current.filter(id => !known.includes(id)),
  removed: known.filter(id => !current.includes(id)),
})

route('/chat_group/get_modify_members', call => {
  const { memberIds, membersVersion } = memberGroup(call)
  const { added, removed } = difference(call.body.texts('memberIds'), memberIds)
  return {
    addMembers: added.map(id => userOf(call.world, id)),
    removeMemberIds: removed,
    membersVersion,
  }
})

route('/chat_group/get_modify_managers', call => {
  const { managerIds, managersVersion } = memberGroup(call)
  const { added, removed } = difference(call.body.texts('managerIds'), managerIds)
  return { addManagerIds: added, removeManagerIds: removed, managersVersion }
})

route('/chat_group/get_nicknames', call => nicknamesReply(memberGroup(call)))

/**
 * Whom the user wants in a group. All or none of them: a phone that has lost the reply knows by them that it was done.
 */
function invitees({ world, user, body }: Call, memberIds: string[] = []): string[] {
  const ids = body.texts('memberIds').filter(id => !memberIds.includes(id))
  const absent = ids.filter(id => !isOpenTo(world, id, user.id))
  const names = absent.map(id => user.remarks.get(id) ?? userOf(world, id).displayName)
  if (names.length) throw new Refusal(6198, `无法邀请${names.join('、')}加入群聊`)
  return ids
}

route('/chat_group/add', call => ({
  chatGroup: groupDetailOf(call.world, createGroup(call, call.user.id, invitees(call))),
}))

/** A request to let people in, open until the leader or a manager accepts it. */
interface JoinRequest {
  groupId: string
  userIds: string[]
  /** Who invited them, or whose code was scanned. */
  memberId: string
  isFromCode: boolean
  isAccepted: boolean
}
const joinRequests = table<JoinRequest>('joinRequests')

/** Asks those who may decide; the notification's id is the request's. */
function askToJoin(
  call: Call,
  group: Group,
  request: Pick<JoinRequest, 'userIds' | 'memberId' | 'isFromCode'>,
) {
  const { world, user } = call
  const about = {
    isAccept: false,
    requestUser: userOf(world, user.id),
    chatGroup: groupDetailOf(world, group),
  }
  const id = notify(
    call,
    [group.leaderId, ...group.managerIds],
    MQTTMessageType.PushNotifications,
    request.isFromCode
      ? NotificationType.JoinChatGroupByQRCodeRequest
      : NotificationType.InviteChatGroupMembersRequest,
    request.isFromCode
      ? { ...about, qrcodeGenerateUser: userOf(world, request.memberId) }
      : { ...about, invitees: request.userIds.map(userId => userOf(world, userId)) },
  )
  joinRequests(world).set(id, { ...request, groupId: group.id, isAccepted: false })
}

route('/chat_group/add_members', call => {
  const { world, user } = call
  const group = memberGroup(call)
  const userIds = invitees(call, group.memberIds)
  const needConfirmInvitation = group.needConfirmInvitation === 1 && !isManager(group, user.id)
  if (needConfirmInvitation) askToJoin(call, group, { userIds, memberId: user.id, isFromCode: false })
  else inviteMembers(call, group, user.id, userIds)
  return { ...membersReply(world, group), needConfirmInvitation }
})

/** Lets in those who can still come: whoever has asked himself needs no more than an open account. */
function accept(call: Call, group: Group, { userIds, memberId, isFromCode }: JoinRequest) {
  // Whoever has invited them may have left since.
  const inviterId = group.memberIds.includes(memberId) ? memberId : call.user.id
  const comers = userIds.filter(id => isOpenTo(call.world, id, isFromCode ? id : inviterId))
  if (!comers.length) throw new Refusal(6195, '申请已失效')
  if (isFromCode) joinByCode(call, group, comers[0]!, memberId)
  else inviteMembers(call, group, inviterId, comers)
}

route('/chat_group/accept_request', call => {
  const request = joinRequests(call.world).get(call.body.text('notificationId'))
  if (!request) throw new Refusal(6195, '申请已失效')
  const group = groupFor(call.world, call.user.id, request.groupId)
  if (!isManager(group, call.user.id)) throw new Refusal(6192, '仅群主或管理员可操作')
  if (!request.isAccepted) accept(call, group, request)
  request.isAccepted = true
  return membersReply(call.world, group)
})

route('/chat_group/remove_members', call => {
  const group = managedGroup(call)
  const removed = call.body.texts('memberIds').filter(id => group.memberIds.includes(id))
  if (removed.includes(group.leaderId)) throw new Refusal(6197, '不能移除群主')
  dropMembers(call, group, removed)
  announce(call, group, call.user.id, ChatType.RemoveChatGroupMember, '', removed)
  return membersReply(call.world, group)
})

route('/chat_group/exit', call => {
  const group = memberGroup(call)
  dropMembers(call, group, [call.user.id])
  return membersReply(call.world, group)
})

route('/chat_group/dissolution', call => {
  const group = ledGroup(call)
  dissolve(call, group)
  return membersReply(call.world, group)
})

function changeManagers(call: Call, chatType: ChatType, change: (group: Group, ids: string[]) => string[]) {
  const group = ledGroup(call)
  const managerIds = change(group, call.body.texts('managerIds'))
  const { added, removed } = difference(group.managerIds, managerIds)
  const changed = [...added, ...removed].map(id => userOf(call.world, id))
  if (changed.length) {
    changeGroup(call, group, { managerIds })
    announce(call, group, call.user.id, chatType, changed)
  }
  return managersReply(group)
}

route('/chat_group/add_managers', call =>
  changeManagers(call, ChatType.SetChatGroupManagers, ({ memberIds, managerIds }, ids) =>
    memberIds.filter(id => managerIds.includes(id) || ids.includes(id)),
  ),
)
route('/chat_group/remove_managers', call =>
  changeManagers(call, ChatType.RemoveChatGroupManagersChatContent, ({ managerIds }, ids) =>
    managerIds.filter(id => !ids.includes(id)),
  ),
)

route('/chat_group/set_leader', call => {
  const group = ledGroup(call)
  const leaderId = call.body.text('leaderId')
  if (!group.memberIds.includes(leaderId)) throw new Refusal(6196, '对方不在该群聊中')
  changeGroup(call, group, { leaderId })
  announce(call, group, call.user.id, ChatType.SetChatGroupLeader, userOf(call.world, leaderId))
})

route('/chat_group/set_name', call => {
  const group = memberGroup(call)
  const name = call.body.text('name')
  changeGroup(call, group, { name })
  announce(call, group, call.user.id, ChatType.SetChatGroupName, name)
})

route('/chat_group/set_announcement', call => {
  const group = memberGroup(call)
  const announcement = call.body.text('announcement')
  // Nothing is cleared where there was nothing.
  if (!announcement.trim() && !group.announcement.trim()) return
  changeGroup(call, group, { announcement })
  // Only messages tell the members' phones of a group's texts, so that one is needed, too, when there is nothing to read.
  if (announcement.trim())
    announce(call, group, call.user.id, ChatType.SetChatGroupAnnouncement, announcement)
  else announce(call, group, call.user.id, ChatType.System, '群公告已清空')
})

route('/chat_group/set_need_confirm_invitation', call =>
  changeGroup(call, ledGroup(call), { needConfirmInvitation: call.body.integer('needConfirmInvitation') }),
)

route('/chat_group/set_nickname', call => {
  const group = memberGroup(call)
  const nicknames = new Map(group.nicknames).set(call.user.id, call.body.text('nickname'))
  changeGroup(call, group, { nicknames })
  return nicknamesReply(group)
})

/** User id to that user's private names for groups. */
const groupRemarks = table<Map<string, string>>('groupRemarks')

route('/chat_group/get_remarks', ({ world, user }) => ({ remarks: groupRemarks(world).get(user.id) ?? {} }))

route('/chat_group/set_remark', call => {
  const remarks = groupRemarks(call.world).get(call.user.id) ?? new Map<string, string>()
  groupRemarks(call.world).set(call.user.id, remarks.set(memberGroup(call).id, call.body.text('remark')))
})

route('/chat_group/get_profile_url', call => codeUrl(call, ObjectType.ChatGroup, memberGroup(call).id))

/** Where a code leads to, which is good while the one who showed it is in the group. It lets in nobody he has blocked. */
function groupBehind({ world, user }: Call, codeId: string) {
  const { objectId = '', ownerId = '' } = codes(world).get(codeId) ?? {}
  const group = groups(world).get(objectId)
  const isGood = group?.state === alive && group.memberIds.includes(ownerId)
  if (!isGood || !(group.memberIds.includes(user.id) || isOpenTo(world, ownerId, user.id)))
    throw new Refusal(6040, '二维码已失效')
  return { group, ownerId }
}

scannable(ObjectType.ChatGroup, (call, _code, profileId) => {
  const { group } = groupBehind(call, profileId)
  const chatGroup = { ...groupDetailOf(call.world, group), totalMemberCount: group.memberIds.length }
  return { chatGroup, profileId }
})

route('/chat_group/join_from_qrcode', call => {
  const { world, user, body } = call
  const { group, ownerId } = groupBehind(call, body.text('profileId'))
  const needConfirmInvitation = group.needConfirmInvitation === 1 && !group.memberIds.includes(user.id)
  if (needConfirmInvitation)
    askToJoin(call, group, { userIds: [user.id], memberId: ownerId, isFromCode: true })
  else joinByCode(call, group, user.id, ownerId)
  return { ...membersReply(world, group), needConfirmInvitation }
})

import { ChatType } from '../../src/model/enum/chat_type'
import { NotificationType, ObjectType } from '../../src/model/enum/enums'
import { MQTTMessageType } from '../../src/model/push_message'
import { FailureCode } from '../../src/net/response/failure_code'
import { Refusal, route, type Call } from '../api'
import {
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
import { userOf, type Person } from '../people'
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

route('/chat_group/add', call => ({
  chatGroup: groupDetailOf(call.world, createGroup(call, call.user.id, call.body.texts('memberIds'))),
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

const needsConfirmation = (group: Group, { id }: Pick<Person, 'id'>) =>
  group.needConfirmInvitation === 1 && !isManager(group, id)

route('/chat_group/add_members', call => {
  const { world, user } = call
  const group = memberGroup(call)
  const userIds = call.body.texts('memberIds').filter(id => !group.memberIds.includes(id))
  const needConfirmInvitation = needsConfirmation(group, user)
  if (needConfirmInvitation) askToJoin(call, group, { userIds, memberId: user.id, isFromCode: false })
  else inviteMembers(call, group, user.id, userIds)
  return { ...membersReply(world, group), needConfirmInvitation }
})

route('/chat_group/accept_request', call => {
  const request = joinRequests(call.world).get(call.body.text('notificationId'))
  if (!request) throw new Refusal(6195, '申请已失效')
  const group = groupFor(call.world, call.user.id, request.groupId)
  if (!isManager(group, call.user.id)) throw new Refusal(6192, '仅群主或管理员可操作')
  if (!request.isAccepted) {
    request.isAccepted = true
    if (request.isFromCode) joinByCode(call, group, request.userIds[0]!, request.memberId)
    else inviteMembers(call, group, request.memberId, request.userIds)
  }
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
  changeGroup(call, group, { announcement })
  announce(call, group, call.user.id, ChatType.SetChatGroupAnnouncement, announcement)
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

scannable(ObjectType.ChatGroup, ({ world }, { objectId }, profileId) => {
  const group = groups(world).get(objectId)
  if (!group) throw new Refusal(FailureCode.ChatGroupGone, '群聊不存在或已解散')
  const chatGroup = { ...groupDetailOf(world, group), totalMemberCount: group.memberIds.length }
  return { chatGroup, profileId }
})

route('/chat_group/join_from_qrcode', call => {
  const { world, user, body } = call
  const code = codes(world).get(body.text('profileId'))
  if (code?.objectType !== ObjectType.ChatGroup) throw new Refusal(6040, '二维码已失效')
  // Good for as long as the one who showed it is in the group.
  const group = groupFor(world, code.ownerId, code.objectId)
  const needConfirmInvitation = needsConfirmation(group, user)
  if (needConfirmInvitation)
    askToJoin(call, group, { userIds: [user.id], memberId: code.ownerId, isFromCode: true })
  else joinByCode(call, group, user.id, code.ownerId)
  return { ...membersReply(world, group), needConfirmInvitation }
})

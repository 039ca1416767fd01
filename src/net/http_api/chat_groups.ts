import { listOf, text } from '../../model/json'
import {
  AddChatGroupMembersResponse,
  ChatGroupDetailResponse,
  ChatGroupManagersResponse,
  ChatGroupMembersResponse,
  ChatGroupNicknamesResponse,
  ModifyManagersResponse,
  ModifyMembersResponse,
} from '../response/chat_group_responses'
import { FailureCode } from '../response/failure_code'
import { UrlResponse } from '../response/shared_responses'
import { GetRemarksResponse } from '../response/user_responses'
import { id, oneOrZero } from './body_fields'
import { ask, change, make, removal } from './endpoint'

const chatGroupId = id()
const memberIds = listOf(text())
const managerIds = listOf(text())

// Only one push tells that a group is new or has changed.
export const getChatGroupDetail = ask('/chat_group/get_detail', { chatGroupId }, ChatGroupDetailResponse)
/** How the members differ from the given ones. */
export const getChatGroupModifyMembers = ask(
  '/chat_group/get_modify_members',
  { chatGroupId, memberIds },
  ModifyMembersResponse,
)
export const getChatGroupModifyManagers = ask(
  '/chat_group/get_modify_managers',
  { chatGroupId, managerIds },
  ModifyManagersResponse,
)
export const getChatGroupNicknames = ask(
  '/chat_group/get_nicknames',
  { chatGroupId },
  ChatGroupNicknamesResponse,
)
export const getChatGroupRemarks = ask('/chat_group/get_remarks', {}, GetRemarksResponse)

export const addChatGroup = make('/chat_group/add', { memberIds }, ChatGroupDetailResponse)
export const addChatGroupMembers = make(
  '/chat_group/add_members',
  { chatGroupId, memberIds },
  AddChatGroupMembersResponse,
  'members',
)
export const removeChatGroupMembers = change(
  '/chat_group/remove_members',
  { chatGroupId, memberIds },
  ChatGroupMembersResponse,
  'members',
)
export const addChatGroupManagers = change(
  '/chat_group/add_managers',
  { chatGroupId, managerIds },
  ChatGroupManagersResponse,
  'managers',
)
export const removeChatGroupManagers = change(
  '/chat_group/remove_managers',
  { chatGroupId, managerIds },
  ChatGroupManagersResponse,
  'managers',
)
export const setChatGroupLeader = make('/chat_group/set_leader', { chatGroupId, leaderId: text() })
export const setChatGroupName = make('/chat_group/set_name', { chatGroupId, name: text() })
export const setChatGroupAnnouncement = make('/chat_group/set_announcement', {
  chatGroupId,
  announcement: text(),
})
/** The user's own name inside the group. */
export const setChatGroupNickname = change(
  '/chat_group/set_nickname',
  { chatGroupId, nickname: text() },
  ChatGroupNicknamesResponse,
)
/** The user's private name for the group. */
export const setChatGroupRemark = change('/chat_group/set_remark', { chatGroupId, remark: text() })
export const setChatGroupNeedInvitationConfirm = change('/chat_group/set_need_confirm_invitation', {
  chatGroupId,
  needConfirmInvitation: oneOrZero(),
})
export const dissolutionChatGroup = removal(
  '/chat_group/dissolution',
  { chatGroupId },
  FailureCode.ChatGroupGone,
)
export const exitChatGroup = removal('/chat_group/exit', { chatGroupId }, FailureCode.ChatGroupLeft)

export const getChatGroupProfileUrl = ask('/chat_group/get_profile_url', { chatGroupId }, UrlResponse)
/** `profileId` comes from the scanned code. */
export const joinChatGroupFromQRCode = make(
  '/chat_group/join_from_qrcode',
  { profileId: text() },
  AddChatGroupMembersResponse,
)
export const acceptChatGroupRequest = change(
  '/chat_group/accept_request',
  { notificationId: id() },
  ChatGroupMembersResponse,
)

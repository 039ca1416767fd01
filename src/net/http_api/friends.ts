import { FailureCode } from '../response/failure_code'
import { listOf, text } from '../../model/json'
import { RequestResultResponse } from '../response/shared_responses'
import {
  AddBlacklistResponse,
  AddFriendNeedVerifyResponse,
  AddFriendResponse,
  GetBlacklistResponse,
  GetFriendsResponse,
  GetRemarksResponse,
  GetUserProfileResponse,
  GroupResponse,
  GroupsResponse,
  ModifyFriendsResponse,
  SimpleUsersResponse,
} from '../response/user_responses'
import { id, naming, oneOrZero } from './body_fields'
import { ask, change, make, removal } from './endpoint'

const friendId = id()
const texts = listOf(text())

export const getFriends = ask('/friend/get_friends', {}, GetFriendsResponse)
/** How the friends differ from the given ones. */
export const getModifyFriends = ask('/friend/get_modify_friends', { friendIds: texts }, ModifyFriendsResponse)
export const getFriendRemarks = ask('/friend/get_friend_remarks', {}, GetRemarksResponse)
/** Anybody's profile, friend or not. */
export const getUserProfile = ask('/friend/get_user_profile', { friendId }, GetUserProfileResponse)
export const remarkFriend = change('/friend/remark_friend', { friendId, remark: text() })
export const addFriend = change('/friend/add_friend', { friendId }, AddFriendResponse, 'friend')
export const addFriendRequest = make('/friend/add_friend_request', { friendId, description: text() })
export const acceptFriendRequest = change('/friend/accept_friend_request', { notificationId: id() })
/** Says how many it has added: after a lost reply, a second request would find nobody left. */
export const addFriendFromRecommendUsers = make(
  '/friend/add_friend_f_recommend_users',
  {},
  RequestResultResponse,
)
export const deleteFriend = change('/friend/delete_friend', { deleteUserID: id() }, undefined, 'friend')
export const getAddFriendNeedVerify = ask(
  '/friend/get_add_friend_need_verify',
  {},
  AddFriendNeedVerifyResponse,
)
export const setAddFriendNeedVerify = change('/friend/set_add_friend_need_verify', {
  needVerify: oneOrZero(),
})

export const getBlacklist = ask('/blacklist/get_blacklist', { lastScore: '', size: 20 }, GetBlacklistResponse)
export const addBlacklist = change(
  '/blacklist/add_blacklist',
  { userIds: naming(texts) },
  AddBlacklistResponse,
  'blacklist',
)
export const deleteBlacklist = change('/blacklist/delete_blacklist', { userId: id() }, undefined, 'blacklist')

// Named sets of friends; conversations of several people are in `chat_groups.ts`.
export const getGroupsWithMembers = ask('/group/get_groups_with_members', {}, GroupsResponse)
export const getGroupMembers = ask(
  '/group/get_group_members',
  { groupId: id(), memberIds: texts },
  SimpleUsersResponse,
)
export const addGroupAndMembers = make(
  '/group/add_group_and_members',
  { groupName: text(), memberIds: texts },
  GroupResponse,
)
/** Replaces the name and all members. */
export const updateGroup = change(
  '/group/update_group',
  { groupId: id(), groupName: text(), memberIds: texts },
  GroupResponse,
)
export const deleteGroup = removal('/group/delete_group', { groupId: id() }, FailureCode.GroupGone)

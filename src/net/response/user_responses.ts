import { AIStandInSetting } from '../../model/ai_stand_in'
import { ObjectType } from '../../model/enum/enums'
import { Group } from '../../model/group'
import { anything, flag, indexOf, mapOf, optional, required, text } from '../../model/json'
import { Status } from '../../model/status'
import { members, SimpleUser, User } from '../../model/user'
import { paging } from './paging'
import { from, ids, many, one, view } from './view'

export class GetUserProfileResponse extends view({
  user: one(User),
  isFriend: flag(),
  /** A notice shown on the profile. */
  message: text(),
  aiStandInSetting: optional(AIStandInSetting),
  status: optional(Status),
}) {}

export class SearchUserResponse extends view({ users: many(User) }) {}
export class SimpleUsersResponse extends view({ users: many(SimpleUser) }) {}
export class GetRecommendUsersResponse extends view({ users: many(SimpleUser) }) {}
export class UserIdsResponse extends view({ userIds: ids }) {}

/**
 * What a scanned code stands for. By `objectType`, `object` is a post's id, a `User`, {chatGroup, profileId} or an
 * AI voice's {modelId, modelType, speakerId}.
 */
export class ScanQRCodeResponse extends view({
  objectType: indexOf(ObjectType),
  object: anything(),
}) {}

/** Private names by the id of the person or group. */
const remarks = mapOf(text())

export class GetFriendsResponse extends view({ friends: from('users', required(members)), remarks }) {}
export class GetRemarksResponse extends view({ remarks }) {}

/** How the friend list differs from the ids that were sent. */
export class ModifyFriendsResponse extends view({
  friendsVersion: required(text()),
  addFriends: required(members),
  removeFriendIds: ids,
}) {}

/** With `isNeedVerify` nobody was added: that person wants to be asked. */
export class AddFriendResponse extends view({ isNeedVerify: flag() }) {}
export class AddFriendNeedVerifyResponse extends view({ needVerify: flag() }) {}

export class GetBlacklistResponse extends view({ users: many(SimpleUser), ...paging }) {}
export class AddBlacklistResponse extends view({ addUserIds: ids }) {}

export class GroupResponse extends view({ group: one(Group) }) {}
export class GroupsResponse extends view({ groups: many(Group) }) {}

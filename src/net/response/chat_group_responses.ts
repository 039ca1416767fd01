import { ChatGroup } from '../../model/chat_group'
import { flag, mapOf, record, required, text, type JsonMap } from '../../model/json'
import { members, type SimpleUser } from '../../model/user'
import { ids, view } from './view'

// The versions are compared with the stored ones, and only for being the same.
const version = required(text())
const idsOf = (users: SimpleUser[]) => users.map(({ id }) => id)

const detail = required<ChatGroup>({
  ...record(ChatGroup),
  read: value => ChatGroup.fromDetailResponse(value as JsonMap),
})

export class ChatGroupDetailResponse extends view({ chatGroup: detail }) {}

export class ChatGroupMembersResponse extends view({ members: required(members), membersVersion: version }) {
  get memberIds() {
    return idsOf(this.members)
  }
}

export class AddChatGroupMembersResponse extends view({
  members: required(members),
  membersVersion: version,
  /** The newcomers wait for the leader or a manager to confirm them. */
  needConfirmInvitation: required(flag()),
}) {
  get memberIds() {
    return idsOf(this.members)
  }
}

/** How the members differ from the ids that were sent; the managers likewise. */
export class ModifyMembersResponse extends view({
  addMembers: required(members),
  removeMemberIds: ids,
  membersVersion: version,
}) {
  get addMemberIds() {
    return idsOf(this.addMembers)
  }
}

export class ModifyManagersResponse extends view({
  addManagerIds: ids,
  removeManagerIds: ids,
  managersVersion: version,
}) {}

export class ChatGroupManagersResponse extends view({ managerIds: ids, managersVersion: version }) {}

export class ChatGroupNicknamesResponse extends view({
  nicknames: required(mapOf(text())),
  nicknamesVersion: text(),
}) {}

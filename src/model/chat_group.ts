import { account } from './account'
import { integer, JsonRecord, listOf, mapOf, readKey, readOnly, text, unlessEmpty } from './json'
import type { JsonMap } from './json'
import { members, type SimpleUser } from './user'

/** How many members a group's picture and its title without a name are made of. */
const headerMemberCount = 20

/** The group of a group conversation. */
export class ChatGroup extends JsonRecord {
  /** Also the session id of its conversation. */
  id = ''
  name = ''
  leaderId = ''
  announcement = ''
  /** 1 normal, 2 dissolved, 3 the signed-in user isn't in it any more. */
  state = 0
  /** 1 when the leader or a manager confirms each invitation. */
  needConfirmInvitation = 0
  memberIds: string[] = []
  managerIds: string[] = []
  /** User id to that member's name inside the group. */
  nicknames = new Map<string, string>()
  // Versions of the three lists above: they change when the lists do.
  membersVersion = ''
  managersVersion = ''
  nicknamesVersion = ''
  createdAt = 0
  updatedAt = 0
  deletedAt = 0
  headerMembers: SimpleUser[] = []
  /** Everybody; only filled from the group's detail. */
  members: SimpleUser[] = []

  static override fields = this.table<ChatGroup, 'members'>({
    id: text(),
    name: text(),
    leaderId: text(),
    announcement: text(),
    state: integer(),
    needConfirmInvitation: integer(),
    memberIds: unlessEmpty(listOf(text())),
    managerIds: unlessEmpty(listOf(text())),
    nicknames: unlessEmpty(mapOf(text())),
    membersVersion: text(),
    managersVersion: text(),
    nicknamesVersion: text(),
    createdAt: integer(),
    updatedAt: integer(),
    deletedAt: integer(),
    headerMembers: readOnly(unlessEmpty(members)),
  })

  static fromDetailResponse(data: JsonMap): ChatGroup {
    const group = ChatGroup.fromJson(data)
    group.members = readKey(data, 'members', members)
    if (group.members.length) group.memberIds = group.members.map(({ id }) => id)
    return group
  }

  get headerMemberIds(): string[] {
    return this.memberIds.slice(0, headerMemberCount)
  }

  get remark(): string {
    return account.chatGroupRemarks.get(this.id) ?? ''
  }

  get membersString(): string {
    return this.headerMembers.map(({ displayName }) => displayName).join('、')
  }

  get displayName(): string {
    return this.remark || this.name || this.membersString
  }

  memberDisplayName(user: SimpleUser): string {
    const nickname = account.hideNicknameIds.includes(this.id) ? '' : this.nicknames.get(user.id)
    return nickname || user.displayName
  }

  get isLeader(): boolean {
    return this.leaderId === account.loginUserId
  }

  get isManager(): boolean {
    return this.isLeader || this.managerIds.includes(account.loginUserId)
  }

  get isChatGroupMember(): boolean {
    return this.memberIds.includes(account.loginUserId)
  }

  /** Whether the user may write, invite and so on there. A group that he has left can still name him as its leader. */
  get isOpenToUser(): boolean {
    return this.state === 1 && this.isChatGroupMember
  }

  get managers(): SimpleUser[] {
    return this.members.filter(({ id }) => this.managerIds.includes(id))
  }

  /** Takes over a member's changed profile. */
  updateUser(user: SimpleUser) {
    const renew = (member: SimpleUser) => (member.id === user.id ? user : member)
    this.headerMembers = this.headerMembers.map(renew)
    this.members = this.members.map(renew)
  }
}

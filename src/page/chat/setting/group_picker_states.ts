import { fetchUnknownGroups } from '../../../cache/groups/chat_group_check'
import { ChatGroupCache } from '../../../cache/groups/chat_group_cache'
import { SessionCache } from '../../../cache/conversations/session_cache'
import { perhapsDone } from '../../../answers/look_up'
import { account } from '../../../model/account'
import { ChatGroup } from '../../../model/chat_group'
import { Session } from '../../../model/session'
import { clockError, nowInSeconds } from '../../../model/time'
import type { User } from '../../../model/user'
import { appNavigator } from '../../../navigation/navigator'
import { state } from '../../../navigation/page_state'
import { HttpApi } from '../../../net/http_api'
import type { AddChatGroupMembersResponse } from '../../../net/response/chat_group_responses'
import { Network } from '../../../net/network'
import { isUnsure } from '../../../net/response/failure_code'
import { showErrorSnackBar, showToast } from '../../../utils/message'
import { runBusy } from '../../../utils/run_busy'
import { PeoplePickerState } from '../../../widget/people/people_picker_state'
import { friendSource, memberSource } from '../../../widget/people/people_sources'
import { returnTo, sendChange, storeFields, storeMembers } from './group_changes'
import { replyOrPush, soonPushed } from './reply_or_push'

/** A picker whose choice is sent to the server. */
export abstract class SendingPickerState<Args> extends PeoplePickerState<Args> {
  /** Up from the request until the screen has closed. */
  @state accessor isSubmitting = false

  /** Sends the ids in the order of the taps, stores what comes of it, and leaves. */
  protected abstract send(userIds: string[]): Promise<unknown>

  async confirm() {
    if (this.selectedUserIds.length && this.mounted)
      await runBusy(this, 'isSubmitting', () => this.send(this.selectedUserIds))
  }
}

export class AddChatGroupPageState extends SendingPickerState<{ selectedUsers: User[] }> {
  /** In Unix seconds; 0 before it. */
  #firstTry = 0
  /** The members of earlier tries that had no reply. Only a push can tell whether such a group was made. */
  readonly #unsure = new Set<string>()

  protected source() {
    return friendSource
  }

  override initState() {
    super.initState()
    for (const user of this.args.selectedUsers) this.addSelectedUser(user)
  }

  override async confirm() {
    if (this.selectedUserIds.length) await super.confirm()
    else showToast('请选择成员')
  }

  /** A reply can be lost, and a second request makes another group: the one that a push has told of is opened. */
  protected async send(memberIds: string[]) {
    const isSameAccount = account.watch()
    const isWanted = (group: ChatGroup) =>
      group.memberIds.length === memberIds.length + 1 && memberIds.every(id => group.memberIds.includes(id))
    const findMade = async () => (await ChatGroupCache.queryOwnSince(this.#firstTry)).find(isWanted)
    const members = memberIds.toSorted().join()
    const mayBePushed = this.#unsure.has(members) && Network.isNetworkAvailable()
    const findEarlier = async () => {
      const found = await findMade()
      return found || !mayBePushed ? found : soonPushed(findMade, fetchUnknownGroups)
    }
    const earlier = this.#firstTry ? await findEarlier() : undefined
    this.#firstTry ||= nowInSeconds() - clockError
    const reply = earlier ?? (await replyOrPush(HttpApi.addChatGroup({ memberIds }), findMade))
    if (!isSameAccount()) return
    if (reply instanceof ChatGroup) return this.#toChatGroupPage(reply)
    if (isUnsure(reply)) this.#unsure.add(members)
    if (reply.code !== 0) return showErrorSnackBar(reply.msg)
    const { chatGroup } = reply
    const { id, membersVersion, managersVersion, nicknamesVersion } = chatGroup
    await SessionCache.checkNeedUpdateChatGroupInfo(id, membersVersion, managersVersion, nicknamesVersion)
    if (isSameAccount()) await ChatGroupCache.updateBasicInfo(chatGroup)
    await this.#toChatGroupPage(chatGroup)
  }

  /** For a group that is stored. */
  async #toChatGroupPage(group: ChatGroup) {
    await appNavigator.leaveFor(this, '/chat', { session: Session.fromChatGroup(group) })
  }
}

/** A picker that changes the group it was opened for. */
abstract class ChatGroupPickerState extends SendingPickerState<{ chatGroup: ChatGroup }> {
  protected get chatGroup(): ChatGroup {
    return this.args.chatGroup
  }

  protected source() {
    return memberSource(this.chatGroup.memberIds)
  }

  /** The server takes both changes of the managers alike. */
  protected async changeManagers(request: typeof HttpApi.addChatGroupManagers, ids: string[]) {
    const { chatGroup } = this
    const isChanged = await sendChange(
      request({ chatGroupId: chatGroup.id, managerIds: ids }),
      ({ managerIds, managersVersion }) => storeFields(chatGroup, { managerIds, managersVersion }),
    )
    if (isChanged) this.pop()
  }
}

export class AddChatGroupMembersPageState extends ChatGroupPickerState {
  protected override source() {
    return friendSource
  }

  override isLocked({ id }: User) {
    return this.chatGroup.memberIds.includes(id)
  }

  protected async send(memberIds: string[]) {
    const { chatGroup } = this
    let isWaiting = false
    const inviting = HttpApi.addChatGroupMembers({ chatGroupId: chatGroup.id, memberIds })
    const request =
      chatGroup.needConfirmInvitation && !chatGroup.isManager
        ? perhapsDone(inviting, '网络不稳定，邀请可能已送达')
        : inviting
    const keep = async (reply: AddChatGroupMembersResponse) => {
      isWaiting = reply.needConfirmInvitation
      if (!isWaiting) await storeMembers(chatGroup, reply)
    }
    const isDone = (group: ChatGroup) => memberIds.every(id => group.memberIds.includes(id))
    const isSent = await sendChange(request, keep, { chatGroup, isDone })
    if (isWaiting) await this.#showWaitingNotice()
    else if (isSent) this.pop()
  }

  async #showWaitingNotice() {
    const { chatGroup } = this
    await appNavigator.leaveFor(this, '/chatGroupDetailDialog', {
      chatGroup,
      totalMemberCount: chatGroup.memberIds.length,
      message: '当前群聊开启了进群确认，群主或管理员通过你的邀请后，好友即可进入群聊。',
      profileId: '',
    })
  }
}

export class RemoveChatGroupMembersPageState extends ChatGroupPickerState {
  override cancel() {
    this.pop()
  }

  protected async send(memberIds: string[]) {
    const { chatGroup } = this
    const request = HttpApi.removeChatGroupMembers({ chatGroupId: chatGroup.id, memberIds })
    if (await sendChange(request, reply => storeMembers(chatGroup, reply))) this.pop()
  }
}

export class AddChatGroupManagersPageState extends ChatGroupPickerState {
  override isLocked({ id }: User) {
    return this.chatGroup.managerIds.includes(id)
  }

  protected send(managerIds: string[]) {
    return this.changeManagers(HttpApi.addChatGroupManagers, managerIds)
  }
}

export class RemoveChatGroupManagersPageState extends ChatGroupPickerState {
  protected override source() {
    const { managerIds } = this.chatGroup
    // A leader who is listed as a manager stands in the list; no picker's search finds the user.
    return { ...memberSource(managerIds), load: memberSource(managerIds, { isIgnoreLoginUser: false }).load }
  }

  protected send(managerIds: string[]) {
    return this.changeManagers(HttpApi.removeChatGroupManagers, managerIds)
  }
}

export class SetChatGroupLeaderPageState extends ChatGroupPickerState {
  override tap({ id }: User) {
    this.selectedUserIds = [id]
  }

  protected async send([leaderId = '']: string[]) {
    const { chatGroup } = this
    const request = HttpApi.setChatGroupLeader({ chatGroupId: chatGroup.id, leaderId })
    const isDone = (group: ChatGroup) => group.leaderId === leaderId
    if (await sendChange(request, () => storeFields(chatGroup, { leaderId }), { chatGroup, isDone }))
      returnTo(this, '/chatSetting')
  }
}

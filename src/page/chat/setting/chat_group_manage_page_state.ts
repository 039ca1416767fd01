import { lookUp } from '../../../answers/look_up'
import { ChatGroupState } from '../../../cache/groups/chat_group_cache'
import { UserCache } from '../../../cache/people/user_cache'
import { account } from '../../../model/account'
import type { ChatGroup } from '../../../model/chat_group'
import type { User } from '../../../model/user'
import { PageState, state } from '../../../navigation/page_state'
import { HttpApi } from '../../../net/http_api'
import { isUnsure } from '../../../net/response/failure_code'
import { runBusy } from '../../../utils/run_busy'
import { confirmDialog } from '../../../widget/dialogs/confirm_dialog'
import { followChatGroup, returnTo, sendChange, storeFields } from './group_changes'

/** What only a group's leader does. */
export class ChatGroupManagePageState extends PageState<{ chatGroup: ChatGroup }> {
  chatGroup!: ChatGroup
  leader: User | undefined
  managers: User[] = []
  @state accessor isSubmitting = false
  /** Where the switch was moved last; it counts while a request runs. */
  @state private accessor wishedConfirmation = false

  get needConfirmInvitation(): boolean {
    return this.isSubmitting ? this.wishedConfirmation : this.chatGroup.needConfirmInvitation !== 0
  }

  override initState() {
    this.chatGroup = this.args.chatGroup
    const load = followChatGroup(this, this, () => this.#loadUsersInfo())
    void load()
  }

  /** A flip during the request sends nothing: the switch ends on what the server has confirmed. */
  async setChatGroupNeedInvitationConfirm(needConfirmInvitation: boolean) {
    this.wishedConfirmation = needConfirmInvitation
    const isSameAccount = account.watch()
    const { id: chatGroupId } = this.chatGroup
    const keep = (confirmed: number) => storeFields(this.chatGroup, { needConfirmInvitation: confirmed })
    await runBusy(this, 'isSubmitting', async () => {
      const request = HttpApi.setChatGroupNeedInvitationConfirm({ chatGroupId, needConfirmInvitation })
      await sendChange(request, () => keep(Number(needConfirmInvitation)))
      // No message in the group tells of it.
      if (isUnsure(await request) && isSameAccount())
        await lookUp(
          () => HttpApi.getChatGroupDetail({ chatGroupId }),
          reply => reply.code === 0 && keep(reply.chatGroup.needConfirmInvitation),
        )
    })
  }

  async dissolutionChatGroup() {
    const { chatGroup } = this
    const dissolved = { state: ChatGroupState.Dissolved }
    const action = async () => {
      const request = HttpApi.dissolutionChatGroup({ chatGroupId: chatGroup.id })
      const isDone = await sendChange(request, () => storeFields(chatGroup, dissolved), {
        chatGroup,
        isDone: ({ state }) => state === dissolved.state,
      })
      if (isDone) returnTo(this, '/chat')
      return isDone
    }
    await confirmDialog('确定解散当前群聊？', { confirmText: '解散', action })
  }

  async #loadUsersInfo() {
    const { leaderId, managerIds } = this.chatGroup
    const [leader, managers] = await Promise.all([
      UserCache.queryUser(leaderId),
      UserCache.queryUserByIds(managerIds),
    ])
    this.leader = leader
    this.managers = managers
  }
}

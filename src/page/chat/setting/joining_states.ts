import { perhapsDone } from '../../../answers/look_up'
import { NotificationCache } from '../../../cache/conversations/notification_cache'
import type { ChatGroup } from '../../../model/chat_group'
import type { GroupRequest } from '../../../model/notification_content'
import { PageState, state } from '../../../navigation/page_state'
import type { ArgsOf } from '../../../navigation/route_types'
import { HttpApi } from '../../../net/http_api'
import type { AddChatGroupMembersResponse } from '../../../net/response/chat_group_responses'
import { runBusy } from '../../../utils/run_busy'
import { sendChange, storeMembers } from './group_changes'

/** The card of a group, from which the user joins it. */
export class ChatGroupDetailDialogState extends PageState<ArgsOf<'/chatGroupDetailDialog'>> {
  /** Stands in the place of the button. */
  @state accessor message = ''
  @state accessor isBusy = false

  override initState() {
    this.message = this.args.message
  }

  async joinChatGroupFromQRCode() {
    const { chatGroup, profileId } = this.args
    await runBusy(this, 'isBusy', async () => {
      const keep = async (reply: AddChatGroupMembersResponse) => {
        if (reply.needConfirmInvitation)
          this.message = '当前群聊开启了进群确认，群主或管理员通过你的进群申请后即可进入群聊。'
        else await storeMembers(chatGroup, reply)
      }
      const isDone = ({ isChatGroupMember }: ChatGroup) => isChatGroupMember
      const joining = HttpApi.joinChatGroupFromQRCode({ profileId })
      const request = chatGroup.needConfirmInvitation
        ? perhapsDone(joining, '网络不稳定，进群申请可能已送达')
        : joining
      if ((await sendChange(request, keep, { chatGroup, isDone })) && !this.message) this.pop()
    })
  }
}

/** A request to let people into a group. It is left with true once that has been done. */
export class GroupRequestDialogState extends PageState<
  { notificationId: string; request: GroupRequest },
  true
> {
  @state accessor isBusy = false

  async acceptChatGroupRequest() {
    const { notificationId, request } = this.args
    await runBusy(this, 'isBusy', async () => {
      const isAccepted = await sendChange(HttpApi.acceptChatGroupRequest({ notificationId }), async reply => {
        await Promise.all([
          NotificationCache.setAcceptedNotification(notificationId),
          storeMembers(request.chatGroup, reply),
        ])
        // The list holds this record, and hears nothing of a card that the user has closed meanwhile.
        request.isAccept = true
      })
      if (isAccepted) this.pop(true)
    })
  }
}

import { ChatCache } from '../../../cache/conversations/chat_cache'
import { changeGroup, endMembership } from '../../../cache/groups/chat_group_check'
import { SessionCache } from '../../../cache/conversations/session_cache'
import { eventBus } from '../../../eventbus/event_bus'
import { DeleteAllChatsEvent, UpdateUserInfoEvent } from '../../../eventbus/events'
import { chatSwitches } from '../../../manager/settings/prefs_chat_setting'
import type { ChatGroup } from '../../../model/chat_group'
import type { Session } from '../../../model/session'
import { SimpleUser } from '../../../model/user'
import { PageState } from '../../../navigation/page_state'
import { HttpApi } from '../../../net/http_api'
import { confirmDialog } from '../../../widget/dialogs/confirm_dialog'
import { composerOf } from '../composer_of'
import { followChatGroup, returnTo, sendChange } from './group_changes'

export type SwitchName = keyof typeof chatSwitches

/** Four rows of the grid, with the tiles that add and remove. */
const tileCount = 20

/** The settings of one conversation. It works on the conversation's own `Session`, so that both show the same. */
export class ChatSettingPageState extends PageState<{ session: Session; isFriend: boolean }> {
  get session(): Session {
    return this.args.session
  }

  get view(): 'normal' | 'notMember' | 'ended' {
    if (composerOf(this.session) !== 'none') return 'normal'
    return this.session.isChatGroupAlive ? 'notMember' : 'ended'
  }

  /** The members of a group for whom its grid has room. */
  get shownMembers(): SimpleUser[] {
    const { chatGroup } = this.session
    return chatGroup?.headerMembers.slice(0, tileCount - (chatGroup.isManager ? 2 : 1)) ?? []
  }

  override initState() {
    const { session } = this
    followChatGroup(this, session)
    for (const each of Object.values(chatSwitches)) this.endWith(each.watch(() => this.redraw()))
    this.listen(UpdateUserInfoEvent, ({ user }) => {
      if (session.chatUser?.id !== user.id) return
      session.chatUser = SimpleUser.fromUser(user)
      this.redraw()
    })
    if (!session.chatGroup) return
    const { id, membersVersion, managersVersion, nicknamesVersion } = session.chatGroup
    void SessionCache.checkNeedUpdateChatGroupInfo(id, membersVersion, managersVersion, nicknamesVersion)
  }

  isOn(name: SwitchName): boolean {
    return chatSwitches[name].valueFor(this.session.sessionId)
  }

  flip(name: SwitchName, isOn: boolean): Promise<void> {
    return chatSwitches[name].change(isOn, this.session.sessionId)
  }

  /** On this phone only. */
  async clearHistory() {
    if (!(await confirmDialog('确定清空该聊天记录？', { confirmText: '清空' }))) return
    await ChatCache.deleteAllChat(this.session.sessionId)
    eventBus.fire(new DeleteAllChatsEvent())
  }

  async exitChatGroup(chatGroup: ChatGroup) {
    const action = async () => {
      const request = HttpApi.exitChatGroup({ chatGroupId: chatGroup.id })
      const keep = () => changeGroup(chatGroup, { apply: endMembership })
      const hasLeft = await sendChange(request, keep, { chatGroup })
      if (hasLeft) returnTo(this, '/chat')
      return hasLeft
    }
    await confirmDialog('确定退出群聊？', { confirmText: '退出', action })
  }
}

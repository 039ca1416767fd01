import { ChatCache } from '../../../cache/chat_cache'
import { changeGroup, endMembership } from '../../../cache/chat_group_check'
import { SessionCache } from '../../../cache/session_cache'
import { eventBus } from '../../../eventbus/event_bus'
import { DeleteAllChatsEvent, UpdateUserInfoEvent } from '../../../eventbus/events'
import { PrefsChatSetting } from '../../../manager/settings/prefs_chat_setting'
import type { ChatGroup } from '../../../model/chat_group'
import type { Session } from '../../../model/session'
import { SimpleUser } from '../../../model/user'
import { PageState } from '../../../navigation/page_state'
import { HttpApi } from '../../../net/http_api'
import { confirmDialog } from '../../../widget/dialogs/confirm_dialog'
import { composerOf } from '../composer_of'
import { followChatGroup, returnTo, sendChange } from './group_changes'

/** For each switch, the conversations for which it is on, and how the server is told. */
const switches = {
  top: { ids: () => PrefsChatSetting.chatSessionTopIds, set: PrefsChatSetting.setTop },
  doNotDisturb: {
    ids: () => PrefsChatSetting.chatSessionDoNotDisturbIds,
    set: PrefsChatSetting.setDoNotDisturb,
  },
  hideNickname: {
    ids: () => PrefsChatSetting.chatSessionHideNicknameIds,
    set: PrefsChatSetting.setHideNickname,
  },
}
export type SwitchName = keyof typeof switches

/** Four rows of the grid, with the tiles that add and remove. */
const tileCount = 20

/** The settings of one conversation. It works on the conversation's own `Session`, so that both show the same. */
export class ChatSettingPageState extends PageState<{ session: Session; isFriend: boolean }> {
  /** The last flip of each switch that the server hasn't answered yet. */
  readonly #flips = new Map<SwitchName, { isOn: boolean }>()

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
    return this.#flips.get(name)?.isOn ?? switches[name].ids().includes(this.session.sessionId)
  }

  /** The switch moves at once, and ends on what the server has confirmed. */
  async flip(name: SwitchName, isOn: boolean) {
    const flip = { isOn }
    this.#flips.set(name, flip)
    this.redraw()
    await switches[name].set(this.session.sessionId, isOn)
    if (this.#flips.get(name) === flip) this.#flips.delete(name)
    this.redraw()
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

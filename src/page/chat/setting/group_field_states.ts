import { ChatGroupRemarkCache } from '../../../cache/groups/chat_group_remark_cache'
import { account } from '../../../model/account'
import type { ChatGroup } from '../../../model/chat_group'
import { HttpApi } from '../../../net/http_api'
import type { Reply } from '../../../net/http_api/endpoint'
import { showErrorSnackBar, showToast } from '../../../utils/message'
import { TextEditorState } from '../../../widget/editor/editor_state'
import { saveFields } from './group_changes'

/** Edits one text of a group. Whether the user may do that is the server's decision. */
export abstract class GroupFieldState extends TextEditorState<{ chatGroup: ChatGroup }> {
  /** What is said in place of sending a text that is empty, or that holds a space. Without it such a text is sent. */
  protected readonly refusals: { empty?: string; space?: string } = {}

  /** Gives the server's answer once the text is stored. */
  protected abstract save(chatGroup: ChatGroup, text: string): Promise<Reply | undefined>

  async finish() {
    const { empty, space } = this.refusals
    if (empty && !this.text) return showErrorSnackBar(empty)
    if (space && this.text.includes(' ')) return showToast(space)
    await this.send(
      () => this.save(this.args.chatGroup, this.text),
      () => {},
    )
  }
}

export class SetChatGroupNamePageState extends GroupFieldState {
  protected override readonly refusals = { empty: '请填写群聊名称', space: '群聊名称不可以有空格' }

  protected get initialText() {
    return this.args.chatGroup.name
  }

  protected save(chatGroup: ChatGroup, name: string) {
    return saveFields(chatGroup, { name }, () =>
      HttpApi.setChatGroupName({ chatGroupId: chatGroup.id, name }),
    )
  }
}

export class SetChatGroupNicknamePageState extends GroupFieldState {
  protected override readonly refusals = { empty: '请填写昵称' }

  protected get initialText() {
    return this.args.chatGroup.nicknames.get(account.loginUserId) ?? ''
  }

  protected save(chatGroup: ChatGroup, nickname: string) {
    return saveFields(
      chatGroup,
      { nicknames: new Map(chatGroup.nicknames).set(account.loginUserId, nickname) },
      () => HttpApi.setChatGroupNickname({ chatGroupId: chatGroup.id, nickname }),
      ({ nicknames, nicknamesVersion }) => ({ nicknames, nicknamesVersion }),
    )
  }
}

export class SetChatGroupRemarkPageState extends GroupFieldState {
  protected override readonly refusals = { empty: '请填写群备注', space: '群备注不可以有空格' }

  protected get initialText() {
    return this.args.chatGroup.remark
  }

  protected save({ id: chatGroupId }: ChatGroup, remark: string) {
    return ChatGroupRemarkCache.saveRemark(chatGroupId, remark, () =>
      HttpApi.setChatGroupRemark({ chatGroupId, remark }),
    )
  }
}

export class SetChatGroupAnnouncementPageState extends GroupFieldState {
  protected get initialText() {
    return this.args.chatGroup.announcement
  }

  protected save(chatGroup: ChatGroup, announcement: string) {
    return saveFields(chatGroup, { announcement }, () =>
      HttpApi.setChatGroupAnnouncement({ chatGroupId: chatGroup.id, announcement }),
    )
  }
}

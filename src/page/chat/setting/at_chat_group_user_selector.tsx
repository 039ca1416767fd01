import { UserCache } from '../../../cache/people/user_cache'
import type { ChatGroup } from '../../../model/chat_group'
import { mentionAllId, mentionAllName } from '../../../model/mentions'
import { User } from '../../../model/user'
import { page } from '../../../navigation/page_state'
import { Glyph } from '../../../widget/icons/glyph'
import { MentionSheet } from '../../../widget/people/people_picker'
import { MentionPickerState } from '../../../widget/people/people_picker_state'
import { memberSource } from '../../../widget/people/people_sources'
import styles from './at_chat_group_user_selector.module.css'

class AtChatGroupUserSelectorState extends MentionPickerState<{ chatGroup: ChatGroup }> {
  protected source() {
    const { memberIds } = this.args.chatGroup
    const find = (key: string) => UserCache.queryChatGroupMembersByKey(key, memberIds)
    return { ...memberSource(memberIds), find }
  }

  mentionAll() {
    this.pop([User.of({ id: mentionAllId, name: mentionAllName })])
  }
}

/** Whom to mention in a group. Its leader can mention everybody. */
export const AtChatGroupUserSelector = page(AtChatGroupUserSelectorState, ({ state }) => (
  <MentionSheet
    state={state}
    above={
      state.args.chatGroup.isLeader && (
        <button class={styles.all} onClick={() => state.mentionAll()}>
          <span class={styles.disc}>
            <Glyph name="at" size={22} color="#fff" />
          </span>
          提醒所有人
        </button>
      )
    }
  />
))

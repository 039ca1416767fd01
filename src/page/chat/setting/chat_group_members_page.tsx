import type { ChatGroup } from '../../../model/chat_group'
import type { User } from '../../../model/user'
import { page, PageState } from '../../../navigation/page_state'
import { openProfile } from '../../../widget/people/open_profile'
import { PeopleSearch } from '../../../widget/people/people_search'
import { memberSource } from '../../../widget/people/people_sources'
import { PersonRow } from '../../../widget/people/person_row'
import { hideKeyboard } from '../../../widget/shell/keyboard'
import { SearchBar, SearchFrame } from '../../../widget/people/search_views'
import styles from './chat_group_members_page.module.css'
import { followChatGroup } from './group_changes'
import { ChatGroupMemberGrid } from './member_grid'
import { BackPage } from './setting_parts'

class ChatGroupMembersPageState extends PageState<{ chatGroup: ChatGroup }> {
  chatGroup!: ChatGroup
  /** Unknown until the store has answered. */
  members: User[] | undefined
  readonly search = new PeopleSearch(
    key => this.#source.find(key),
    () => this.redraw(),
  )

  get #source() {
    return memberSource(this.chatGroup.memberIds, { isIgnoreLoginUser: false })
  }

  override initState() {
    this.chatGroup = this.args.chatGroup
    followChatGroup(this, this, () => this.#loadMembers())
    void this.#loadMembers()
  }

  async #loadMembers() {
    const [members] = await Promise.all([this.#source.load(), this.search.run()])
    this.members = members
    this.redraw()
  }
}

const foundRow = (user: User) => <PersonRow user={user} avatarTakesTap onTap={() => openProfile(user)} />

/** Everybody in a group. */
export const ChatGroupMembersPage = page(ChatGroupMembersPageState, ({ state }) => {
  const { chatGroup, members, search } = state
  return (
    <BackPage state={state} title={`群成员(${chatGroup.memberIds.length})`}>
      <SearchFrame search={search} row={foundRow}>
        <SearchBar search={search} />
        <div class={styles.members} onScroll={hideKeyboard}>
          {members && <ChatGroupMemberGrid chatGroup={chatGroup} users={members} />}
        </div>
      </SearchFrame>
    </BackPage>
  )
})

import type { ComponentChildren } from 'preact'
import { type SimpleUser, User } from '../../../model/user'
import { page } from '../../../navigation/page_state'
import { AppBar, Next, TextButton } from '../../../widget/bars'
import { BusyBox } from '../../../widget/waiting/busy_box'
import { hideKeyboard, hideKeyboardBesideField, isEnter } from '../../../widget/shell/keyboard'
import { SwipeRow } from '../../../widget/lists/swipe_row'
import { VirtualRows } from '../../../widget/lists/virtual_lists'
import { AddFriendButton } from '../../../widget/people/add_friend_button'
import { LetterList } from '../../../widget/people/letter_list'
import { pageHeights } from '../../../widget/people/letter_rows'
import { openProfile } from '../../../widget/people/open_profile'
import { PersonRow } from '../../../widget/people/person_row'
import { ListFooter } from '../../../widget/state_views'
import { TipText } from '../../../widget/tip_text'
import { EntryRow } from '../entry_row'
import frame from '../friend.module.css'
import { AddGroupPageState, EditGroupPageState } from './group_editor_states'
import styles from './groups.module.css'

interface EditorProps {
  state: AddGroupPageState | EditGroupPageState
}

const Frame = ({ state, title, children }: EditorProps & { title: string; children: ComponentChildren }) => (
  <main class={frame.page} aria-busy={state.isBusy} onClick={hideKeyboardBesideField}>
    <AppBar
      leading={<TextButton text="取消" onTap={() => state.pop()} />}
      leadingWidth={66}
      title={title}
      actions={<Next text="完成" isReady={state.text !== ''} onTap={() => void state.finish()} />}
    />
    {children}
    {state.isBusy && <BusyBox />}
  </main>
)

/** What stands above the members. */
const Head = ({ state }: EditorProps) => (
  <>
    <TipText text="分组名称" />
    <label class={styles.name}>
      <input
        aria-label="分组名称"
        placeholder="请填写..."
        enterKeyHint="done"
        value={state.text}
        onInput={event => (state.text = event.currentTarget.value)}
        onKeyDown={event => isEnter(event) && hideKeyboard()}
      />
    </label>
    <TipText text={`分组成员(${state.memberIds.length})`} />
    <EntryRow text="添加分组成员" onTap={() => void state.chooseMembers()} />
  </>
)

interface MemberProps extends EditorProps {
  user: User | SimpleUser
  trailing?: ComponentChildren
}

function Member({ state, user, trailing }: MemberProps) {
  const remove = { text: '删除', onTap: () => void state.removeMember(user.id) }
  return (
    <SwipeRow label={user.displayName} paneWidth={95} actions={[remove]} fades>
      <PersonRow user={user} avatarSize={40} gap={10} trailing={trailing} onTap={() => openProfile(user)} />
    </SwipeRow>
  )
}

export const AddGroupPage = page(AddGroupPageState, ({ state }) => (
  <Frame state={state} title="添加分组">
    <LetterList
      people={state.people}
      row={user => <Member state={state} user={user} />}
      above={<Head state={state} />}
      below={<div class={styles.end} />}
      isTracked={false}
    />
  </Frame>
))

export const EditGroupPage = page(EditGroupPageState, ({ state }) => {
  const { members, missing } = state
  return (
    <Frame state={state} title="编辑分组">
      <div class={frame.body}>
        <Head state={state} />
        <VirtualRows items={members} keyOf={user => user.id} rowHeight={pageHeights.contactItemHeight}>
          {user => <Member state={state} user={user} trailing={<AddFriendButton user={user} />} />}
        </VirtualRows>
        {missing && (members.length > 0 || !missing.isComplete) && (
          <ListFooter
            isLoading={missing.isLoading}
            noMoreData={missing.isComplete}
            noMoreDataText=""
            onTap={() => void missing.loadBatch()}
          />
        )}
      </div>
    </Frame>
  )
})

import type { Group } from '../../../model/group'
import { page } from '../../../navigation/page_state'
import { BackBar } from '../../../widget/back_arrow'
import { SplitLine } from '../../../widget/bars'
import { Glyph } from '../../../widget/icons/glyph'
import { SwipeRow } from '../../../widget/lists/swipe_row'
import { EmptyView } from '../../../widget/state_views'
import { TipText } from '../../../widget/tip_text'
import { EntryRow } from '../entry_row'
import frame from '../friend.module.css'
import { GroupListPageState } from './group_list_states'
import styles from './groups.module.css'

const GroupItem = ({ state, group }: { state: GroupListPageState; group: Group }) => (
  <SwipeRow
    label={group.name}
    paneWidth={100}
    actions={[{ text: '删除', onTap: () => void state.deleteGroup(group) }]}
  >
    <button class={styles.group} onClick={() => void state.editGroup(group)}>
      <span class={styles.label}>{group.name}</span>
      <span class={styles.count}>{group.memberIds.length}人</span>
      <Glyph name="chevronRight" size={24} color="var(--text-dim)" />
    </button>
  </SwipeRow>
)

export const GroupListPage = page(GroupListPageState, ({ state }) => (
  <main class={frame.page}>
    <BackBar onBack={() => state.pop()} title="分组" />
    <div class={frame.body}>
      <EntryRow text="添加分组" onTap={() => void state.addGroup()} />
      {state.groups.length > 0 && <TipText text="所有分组" />}
      {state.groups.map(group => (
        <GroupItem key={group.id} state={state} group={group} />
      ))}
      {state.isLoaded && !state.groups.length && (
        <>
          <SplitLine height={0.5} />
          <EmptyView text={'你设置的分组\n会出现在这里'} />
        </>
      )}
    </div>
  </main>
))

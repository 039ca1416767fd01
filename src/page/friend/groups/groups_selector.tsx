import type { Group } from '../../../model/group'
import { page } from '../../../navigation/page_state'
import { BackBar } from '../../../widget/back_arrow'
import { Next } from '../../../widget/bars'
import { Glyph } from '../../../widget/icons/glyph'
import { EntryRow } from '../entry_row'
import frame from '../friend.module.css'
import { GroupsSelectorState } from './group_list_states'
import styles from './groups.module.css'

function GroupItem({ state, group }: { state: GroupsSelectorState; group: Group }) {
  const isTicked = state.selectedGroupIds.includes(group.id)
  return (
    <div class={styles.choice}>
      <button
        class={styles.tickable}
        role="checkbox"
        aria-checked={isTicked}
        onClick={() => state.toggle(group)}
      >
        <span class={styles.box}>{isTicked && <Glyph name="done" size={18} />}</span>
        <span class={styles.label}>
          {group.name} ({group.memberIds.length})
        </span>
      </button>
      <button
        class={styles.more}
        aria-label={`编辑${group.name}`}
        onClick={() => void state.editGroup(group)}
      >
        <span>
          <Glyph name="moreHoriz" size={18} />
        </span>
      </button>
    </div>
  )
}

export const GroupsSelector = page(GroupsSelectorState, ({ state }) => (
  <main class={frame.greyPage}>
    <BackBar
      onBack={() => state.pop()}
      title="选择分组"
      actions={<Next text="确定" isReady={state.selectedGroupIds.length > 0} onTap={() => state.confirm()} />}
    />
    <div class={frame.body}>
      <EntryRow text="添加分组" onTap={() => void state.addGroup()} />
      {state.groups.map(group => (
        <GroupItem key={group.id} state={state} group={group} />
      ))}
    </div>
  </main>
))

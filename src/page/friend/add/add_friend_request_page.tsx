import { page } from '../../../navigation/page_state'
import { EditorFrame } from '../../../widget/editor/editor'
import { LimitedField } from '../../../widget/text/limited_field'
import styles from './add.module.css'
import { AddFriendRequestPageState } from './add_states'

export const AddFriendRequestPage = page(AddFriendRequestPageState, ({ state }) => (
  <EditorFrame
    state={state}
    title="添加好友"
    actionText="发送"
    actionColor="var(--accent-text)"
    barColor="var(--surface)"
  >
    <label class={styles.request}>
      <LimitedField
        label="申请好友说明"
        hint="申请好友说明"
        limit={Infinity}
        value={state.text}
        onChange={text => (state.text = text)}
        onDone={() => void state.finish()}
      />
    </label>
  </EditorFrame>
))

import { page } from '../../navigation/page_state'
import { EditorFrame, FieldRow } from '../../widget/editor/editor'
import { EditFriendRemarkPageState } from './edit_friend_remark_page_state'

const maxRemarkLength = 20

export const EditFriendRemarkPage = page(EditFriendRemarkPageState, ({ state }) => (
  <EditorFrame state={state} title="设置备注" actionColor="var(--accent-text)">
    <FieldRow
      state={state}
      label="备注"
      hint={`给好友${state.args.user.displayName}设置备注`}
      limit={maxRemarkLength}
      counts="codeUnits"
      onDone={() => void state.finish()}
    />
  </EditorFrame>
))

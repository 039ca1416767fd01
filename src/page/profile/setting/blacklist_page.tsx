import { useRef } from 'preact/hooks'
import type { SimpleUser } from '../../../model/user'
import { page } from '../../../navigation/page_state'
import { Glyph } from '../../../widget/icons/glyph'
import { SwipeRow } from '../../../widget/lists/swipe_row'
import { useNearEnd } from '../../../widget/lists/use_near_end'
import { openProfile } from '../../../widget/people/open_profile'
import { PersonRow } from '../../../widget/people/person_row'
import { EmptyView, PagedFooter } from '../../../widget/state_views'
import { TipText } from '../../../widget/tip_text'
import styles from './blacklist_page.module.css'
import { BlacklistPageState } from './blacklist_page_state'
import { SettingFrame } from './setting_frame'

const BlockedRow = ({ user, onRemove }: { user: SimpleUser; onRemove: () => void }) => (
  <SwipeRow label={user.displayName} paneWidth={100} actions={[{ text: '删除', onTap: onRemove }]}>
    <div class={styles.person}>
      <PersonRow
        user={user}
        height={60}
        avatarSize={40}
        gap={12}
        paddingInline="24px"
        onTap={() => openProfile(user)}
      />
    </div>
  </SwipeRow>
)

function Blacklist({ state }: { state: BlacklistPageState }) {
  const { users } = state
  const scroller = useRef<HTMLDivElement>(null)
  useNearEnd(scroller, users.onNearEnd)
  return (
    <SettingFrame state={state} title="黑名单" look={users.isEmpty ? 'white' : 'grey'} scroller={scroller}>
      <p class={styles.tip}>
        <Glyph name="lightBulb" size={16} />
        你将不会收到来自黑名单用户发送的消息
      </p>
      <button class={styles.add} onClick={() => void state.addUsers()}>
        <span>
          <Glyph name="add" size={22} />
        </span>
        添加黑名单
      </button>
      {users.items.length > 0 && <TipText text="黑名单成员" />}
      {users.items.map(user => (
        <BlockedRow key={user.id} user={user} onRemove={() => void state.removeUser(user.id)} />
      ))}
      {users.isEmpty ? <EmptyView text={'你拉黑的用户\n会出现在这里'} /> : <PagedFooter list={users} />}
    </SettingFrame>
  )
}

export const BlacklistPage = page(BlacklistPageState, ({ state }) => <Blacklist state={state} />)

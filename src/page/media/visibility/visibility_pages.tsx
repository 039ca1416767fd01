import { useRef } from 'preact/hooks'
import { MediaPermissionType } from '../../../model/enum/enums'
import { page } from '../../../navigation/page_state'
import { BackBar } from '../../../widget/back_arrow'
import { AppBar, Next, SplitLine, TextButton } from '../../../widget/bars'
import { BusyBox } from '../../../widget/waiting/busy_box'
import { CheckedOptions } from '../../../widget/checked_options'
import { Glyph } from '../../../widget/icons/glyph'
import { useNearEnd } from '../../../widget/lists/use_near_end'
import { VirtualRows } from '../../../widget/lists/virtual_lists'
import { isPartial } from '../../../widget/post_visibility'
import { EmptyView, PagedFooter } from '../../../widget/state_views'
import frame from '../pages.module.css'
import { UserRow, userRowHeight } from '../user_row'
import type { Audience } from './audience'
import styles from './visibility.module.css'
import { EditMediaPermissionPageState, MediaPermissionUserPageState } from './visibility_states'

const { SomeFriendsReadable } = MediaPermissionType

const AudienceRows = ({ audience }: { audience: Audience }) => (
  <VirtualRows items={audience.users} keyOf={user => user.id} rowHeight={userRowHeight}>
    {user => <UserRow user={user} avatarTakesTap={false} />}
  </VirtualRows>
)

interface AudienceFooterProps {
  audience: Audience
  kind: MediaPermissionType
  noMoreDataText?: string
}

function AudienceFooter({ audience, kind, noMoreDataText }: AudienceFooterProps) {
  const { noMoreData, users } = audience
  if (noMoreData && !users.length)
    return (
      <EmptyView
        text={kind === SomeFriendsReadable ? '动态可见用户\n会出现在这里' : '动态不可见用户\n会出现在这里'}
      />
    )
  return <PagedFooter list={audience} noMoreDataText={noMoreDataText} />
}

/** Where the author changes who may see a post that is published. */
export const EditMediaPermissionPage = page(EditMediaPermissionPageState, ({ state }) => {
  const { audience, selectedType } = state
  return (
    <div class={frame.column}>
      <AppBar
        title="动态发布范围"
        leadingWidth={85}
        leading={<TextButton text="取消" onTap={() => state.pop()} />}
        actions={<Next text="修改" fontSize={14} onTap={() => void state.save()} />}
      />
      <main class={styles.list}>
        <p class={styles.tip}>
          <Glyph name="lightBulb" size={16} />
          <span>发布范围修改后动态将不会在好友动态列表中显示</span>
        </p>
        <CheckedOptions
          label="发布范围"
          options={state.options}
          selected={selectedType}
          onSelect={kind => (state.selectedType = kind)}
        />
        {selectedType === state.options.at(-1)?.value && <SplitLine margin="0 0 0 58px" />}
        {audience && isPartial(selectedType) && <AudienceRows audience={audience} />}
        {audience && (
          <AudienceFooter audience={audience} kind={state.args.permissionType} noMoreDataText="" />
        )}
      </main>
      {state.isSaving && <BusyBox />}
    </div>
  )
})

function AudienceList({ audience, kind }: AudienceFooterProps) {
  const scroller = useRef<HTMLElement>(null)
  useNearEnd(scroller, () => void audience.loadMore())
  return (
    <main ref={scroller} class={styles.list}>
      <AudienceRows audience={audience} />
      <AudienceFooter audience={audience} kind={kind} />
    </main>
  )
}

/** Who alone may see a post, or who may not. */
export const MediaPermissionUserPage = page(MediaPermissionUserPageState, ({ state }) => (
  <div class={frame.column}>
    <BackBar
      title={state.args.permissionType === SomeFriendsReadable ? '部分可见' : '谁不可见'}
      onBack={() => state.pop()}
    />
    <AudienceList audience={state.audience} kind={state.args.permissionType} />
  </div>
))

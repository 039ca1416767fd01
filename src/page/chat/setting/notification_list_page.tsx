import { useRef } from 'preact/hooks'
import { page } from '../../../navigation/page_state'
import { useNearEnd } from '../../../widget/lists/use_near_end'
import { VirtualRows } from '../../../widget/lists/virtual_lists'
import { EmptyView, ListFooter } from '../../../widget/state_views'
import styles from './notification_list.module.css'
import { NotificationListPageState } from './notification_list_page_state'
import { NotificationItem } from './notification_row'
import { BackPage } from './setting_parts'

/** With the line below it. */
const rowHeight = 70.5
/** The next page is read when the footer comes into view. */
const footerHeight = 90

function Rows({ state, state: { list } }: { state: NotificationListPageState }) {
  const scroller = useRef<HTMLDivElement>(null)
  useNearEnd(scroller, list.onNearEnd, footerHeight)
  return (
    <div ref={scroller} class={styles.list}>
      <VirtualRows items={list.items} keyOf={({ notification }) => notification.id} rowHeight={rowHeight}>
        {row => <NotificationItem row={row} onTap={() => void state.open(row)} />}
      </VirtualRows>
      <ListFooter isLoading noMoreData={list.noMoreData} noMoreDataText="" />
    </div>
  )
}

export const NotificationListPage = page(NotificationListPageState, ({ state }) => (
  <BackPage state={state} title={state.title}>
    {state.list.items.length ? (
      <Rows state={state} />
    ) : (
      <div class={styles.empty}>
        <EmptyView text={'你收到的通知\n会显示在这里'} />
      </div>
    )}
  </BackPage>
))

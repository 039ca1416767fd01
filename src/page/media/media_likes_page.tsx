import { useRef } from 'preact/hooks'
import type { SimpleUser } from '../../model/user'
import { page, PageState } from '../../navigation/page_state'
import type { ArgsOf } from '../../navigation/route_types'
import { HttpApi } from '../../net/http_api'
import { BackBar } from '../../widget/back_arrow'
import { byScore } from '../../widget/lists/page_sources'
import { PagedList } from '../../widget/lists/paged_list'
import { useNearEnd } from '../../widget/lists/use_near_end'
import { VirtualRows } from '../../widget/lists/virtual_lists'
import { LoadingView } from '../../widget/waiting/loading_view'
import { EmptyView } from '../../widget/state_views'
import styles from './pages.module.css'
import { UserRow, userRowHeight } from './user_row'

class MediaLikesPageState extends PageState<ArgsOf<'/mediaLikes'>> {
  readonly users = new PagedList<SimpleUser>(this, {
    source: byScore(
      lastScore => HttpApi.getObjectLikes({ ...this.args, lastScore }),
      reply => reply.users,
    ),
    idOf: user => user.id,
  })

  override initState() {
    void this.users.loadMore()
  }
}

function Likers({ users }: { users: PagedList<SimpleUser> }) {
  const scroller = useRef<HTMLElement>(null)
  useNearEnd(scroller, users.onNearEnd)
  return (
    <main ref={scroller} class={styles.likers}>
      <VirtualRows items={users.items} keyOf={user => user.id} rowHeight={userRowHeight}>
        {user => <UserRow user={user} />}
      </VirtualRows>
      {users.isEmpty ? (
        <EmptyView text={'点赞动态的用户\n会出现在这里'} />
      ) : (
        <footer>{users.isLoading && <LoadingView color="var(--text-faint)" dotSize={6} />}</footer>
      )}
    </main>
  )
}

/** Who likes a post, its voice, its text or one of its comments. */
export const MediaLikesPage = page(MediaLikesPageState, ({ state }) => (
  <div class={styles.column}>
    <BackBar title="赞" onBack={() => state.pop()} />
    <Likers users={state.users} />
  </div>
))

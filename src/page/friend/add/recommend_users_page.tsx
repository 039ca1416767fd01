import { page } from '../../../navigation/page_state'
import { BackBar } from '../../../widget/back_arrow'
import { LoadingView } from '../../../widget/waiting/loading_view'
import frame from '../friend.module.css'
import styles from './add.module.css'
import { RecommendUsersPageState } from './add_states'
import { RecommendedUser } from './recommended_user'

export const RecommendUsersPage = page(RecommendUsersPageState, ({ state }) => (
  <main class={frame.greyPage}>
    <BackBar onBack={() => state.pop()} title="推荐用户" />
    <div class={frame.body}>
      {state.isLoading ? (
        <div class={styles.loading}>
          <LoadingView color="#000" />
        </div>
      ) : (
        <div class={styles.cards}>
          {state.users.map(user => (
            <RecommendedUser key={user.id} user={user} class={styles.card} />
          ))}
        </div>
      )}
    </div>
    <footer class={styles.bottomBar}>
      <button
        aria-label="一键添加"
        aria-busy={state.isAdding}
        onClick={() => void state.addFriendFromRecommendUsers()}
      >
        {state.isAdding ? <LoadingView /> : '一键添加'}
      </button>
    </footer>
  </main>
))

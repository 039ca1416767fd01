import { page } from '../../../navigation/page_state'
import { BackBar } from '../../../widget/back_arrow'
import { SplitLine } from '../../../widget/bars'
import { Glyph } from '../../../widget/icons/glyph'
import { ActorSessionRow } from '../../../widget/lists/summary_row'
import shared from '../actor.module.css'
import { UserAIActorListPageState, UserAIActorSessionListPageState } from './list_states'
import { ActorGrid, PagedScroller, toAddActor } from './list_views'
import styles from './lists.module.css'

export const UserAIActorListPage = page(UserAIActorListPageState, ({ state }) => (
  <main class={shared.page}>
    <BackBar
      onBack={() => state.pop()}
      title="我的AI角色"
      backgroundColor="#fff"
      actions={
        <button class={shared.barButton} onClick={toAddActor}>
          <Glyph name="add" size={16} />
          创建
        </button>
      }
    />
    <PagedScroller list={state.actors}>
      <ActorGrid actors={state.actors.items} canEdit />
    </PagedScroller>
  </main>
))

export const UserAIActorSessionListPage = page(UserAIActorSessionListPageState, ({ state }) => (
  <main class={shared.page}>
    <BackBar onBack={() => state.pop()} title="历时对话" />
    <PagedScroller list={state.sessions}>
      {state.sessions.items.map(session => (
        <div key={session.id} class={styles.session}>
          <ActorSessionRow session={session} />
          <SplitLine margin="0 0 0 70px" />
        </div>
      ))}
    </PagedScroller>
  </main>
))

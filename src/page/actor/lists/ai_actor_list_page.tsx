import type { AIActor } from '../../../model/ai_actor'
import { appNavigator } from '../../../navigation/navigator'
import { page } from '../../../navigation/page_state'
import { Header } from '../../../widget/avatars/header'
import { BackBar } from '../../../widget/back_arrow'
import { CustomIconButton } from '../../../widget/icons/custom_icon_button'
import { Glyph } from '../../../widget/icons/glyph'
import { IconType } from '../../../widget/icons/icon_type'
import { Strip } from '../../../widget/lists/strip'
import { SummaryRow, toActorChat } from '../../../widget/lists/summary_row'
import shared from '../actor.module.css'
import { AIActorListPageState } from './list_states'
import { ActorGrid, PagedScroller, toAddActor } from './list_views'
import styles from './lists.module.css'

const toUserActors = () => void appNavigator.push('/user_ai_actor_list')

export const AIActorListPage = page(AIActorListPageState, ({ state }) => (
  <main class={shared.page}>
    <BackBar
      onBack={() => state.pop()}
      title="AI角色"
      backgroundColor="#fff"
      actions={
        <CustomIconButton
          iconType={IconType.Menu}
          size={50}
          iconColor="#000"
          strokeWidth={2.4}
          label="历时对话"
          onPressed={() => void appNavigator.push('/user_ai_actor_session_list')}
        />
      }
    />
    <PagedScroller list={state.actors}>
      <div class={styles.heading}>
        <h2>我的角色</h2>
        {state.userActors.length > 0 && (
          <button onClick={toUserActors}>
            全部
            <Glyph name="chevronRight" size={18} />
          </button>
        )}
      </div>
      {state.userActors.length > 0 ? <OwnActors actors={state.userActors} /> : <NoOwnActor />}
      <div class={styles.tags} role="tablist" aria-label="标签">
        {state.tags.map(tag => (
          <button
            key={tag}
            role="tab"
            aria-selected={tag === state.tag}
            onClick={() => void state.chooseTag(tag)}
          >
            {tag}
          </button>
        ))}
      </div>
      <ActorGrid actors={state.actors.items} />
    </PagedScroller>
  </main>
))

const OwnActors = ({ actors }: { actors: AIActor[] }) => (
  <div
    class={`${styles.ownCard} ${styles.ownActors}`}
    onClick={event => event.target === event.currentTarget && toUserActors()}
  >
    <button class={styles.add} aria-label="创建AI角色" onClick={toAddActor}>
      <Glyph name="add" size={24} />
    </button>
    <Strip label="我的角色" onEnd={toUserActors} onTapBeside={toUserActors}>
      {actors.map(({ id, name, avatarMedium }) => (
        <Header key={id} avatar={avatarMedium} size={50} label={name} onTap={() => toActorChat(id)} />
      ))}
    </Strip>
  </div>
)

const NoOwnActor = () => (
  <div class={styles.ownCard}>
    <SummaryRow
      picture={<img class={styles.add} src="/images/icon_actor.png" alt="" />}
      title="暂未创建"
      preview="前往创建你的专属AI角色→"
      onTap={toAddActor}
    />
  </div>
)

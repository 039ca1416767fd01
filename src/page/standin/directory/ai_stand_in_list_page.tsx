import { useRef } from 'preact/hooks'
import { AIStandInSelectType } from '../../../model/enum/stand_in_select_type'
import { appNavigator } from '../../../navigation/navigator'
import { page } from '../../../navigation/page_state'
import { Header } from '../../../widget/avatars/header'
import { Advice, Frame } from '../../../widget/frame'
import { Glyph } from '../../../widget/icons/glyph'
import { TipView } from '../../../widget/state_views'
import { Loading, Pill } from '../parts'
import styles from './ai_stand_in_list_page.module.css'
import { AIStandInListPageState, tabs } from './ai_stand_in_list_page_state'
import { StandInAvatar, StandInCard } from './stand_in_card'
import { SwipeCards, type SwipeHandle } from './swipe_cards'

interface Props {
  state: AIStandInListPageState
}

function Recommendations({ state }: Props) {
  const stack = useRef<SwipeHandle>({}).current
  const { users, settingList } = state
  const end = (
    <div class={styles.end}>
      <div class={styles.pile}>
        <SwipeCards
          isPile
          count={Math.min(users.length, settingList.length)}
          card={index => <StandInAvatar user={users[index]!} size={90} />}
        />
      </div>
      <Glyph name="sun" size={24} color="var(--yellow)" />
      您已浏览完今日推荐，明天再来吧~
    </div>
  )
  return (
    <>
      {settingList.length > 0 && (
        <div class={styles.place}>
          <SwipeCards
            handle={stack}
            count={settingList.length}
            card={index => (
              <StandInCard user={state.ownerOf(settingList[index]!)} settings={settingList[index]!} />
            )}
            end={end}
          />
        </div>
      )}
      {users.length > 0 && (
        <button class={styles.hint} onClick={() => stack.throwTop?.()}>
          <Advice text="左右滑动切换" isPill />
        </button>
      )}
    </>
  )
}

const Visited = ({ state }: Props) =>
  state.settingList.map(settings => (
    <div key={settings.userId} class={styles.place}>
      <StandInCard user={state.ownerOf(settings)} settings={settings} buttonText="继续聊天" />
    </div>
  ))

const Visitors = ({ state }: Props) =>
  state.users.map(chatUser => (
    <div key={chatUser.id} class={styles.visitor} role="group" aria-label={chatUser.displayName}>
      <Header avatar={chatUser.avatarThumbnail} size={44} />
      <span class={styles.name}>{chatUser.displayName}</span>
      <Pill onTap={() => void appNavigator.push('/user_ai_stand_in_chat_history', { chatUser })}>
        历史记录
      </Pill>
    </div>
  ))

const contents = {
  [AIStandInSelectType.Recommend]: Recommendations,
  [AIStandInSelectType.UserChatedAIStandIn]: Visited,
  [AIStandInSelectType.AIStandInChatedUsers]: Visitors,
}

const Tabs = ({ state }: Props) => (
  <div class={styles.tabs} role="tablist">
    {[...tabs].map(([type, { label }]) => (
      <button
        key={type}
        role="tab"
        aria-selected={type === state.selectType}
        onClick={() => void state.select(type)}
      >
        {label}
      </button>
    ))}
  </div>
)

/** Nobody is there, or it isn't known who is. */
function NoUsers({ state }: Props) {
  const { failure } = state.list
  return failure ? (
    <TipView
      image="images/ic_no_network.png"
      text={failure.msg}
      buttonText="刷新页面"
      onTap={() => void state.select(state.selectType)}
    />
  ) : (
    <TipView image="images/ic_no_data.png" text={state.tab.emptyText} buttonText="" />
  )
}

export const AIStandInListPage = page(AIStandInListPageState, ({ state }) => {
  const Content = contents[state.selectType]
  return (
    <div class={styles.page}>
      <Frame
        title="AI分身"
        isGrey
        barColor="var(--ground)"
        onBack={() => state.pop()}
        onNearEnd={state.list.onNearEnd}
        header={<Tabs state={state} />}
      >
        <Content state={state} />
        {state.list.isLoading ? (
          <Loading height={100} />
        ) : (
          state.users.length === 0 && <NoUsers state={state} />
        )}
      </Frame>
    </div>
  )
})

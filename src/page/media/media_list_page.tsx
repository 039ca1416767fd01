import { useState } from 'preact/hooks'
import { appNavigator } from '../../navigation/navigator'
import { page } from '../../navigation/page_state'
import { MediaPlayerView } from '../../widget/avatars/player_headers'
import { AppBar } from '../../widget/bars'
import { CustomIconButton } from '../../widget/icons/custom_icon_button'
import { IconType } from '../../widget/icons/icon_type'
import { HollowRows } from '../../widget/lists/hollow_rows'
import { RefreshControl } from '../../widget/lists/refresh_lists'
import { RefreshState } from '../../widget/lists/refresh_state'
import { TipView } from '../../widget/state_views'
import { FeedEntry } from './feed_entry'
import { MediaListPageState } from './media_list_page_state'
import styles from './pages.module.css'

/** No screen shows more cards at once. */
const cardsAtTop = 3

const openComposer = () => void appNavigator.push('/addMedia')

function EmptyFeed({ state }: { state: MediaListPageState }) {
  const noData = { image: 'images/ic_no_data.png', buttonText: '' }
  const noNetwork = { image: 'images/ic_no_network.png', buttonText: '刷新页面', onTap: () => state.retry() }
  switch (state.refreshState) {
    case RefreshState.Visible:
      return null
    case RefreshState.Network:
      return <TipView {...noNetwork} text="似乎与网络断开了" />
    case RefreshState.ServerError:
      return <TipView {...noNetwork} text="网络似乎断开啦" />
    case RefreshState.Empty:
      return (
        <TipView
          {...noData}
          text={'好友发布的动态\n会出现在这里'}
          buttonText="发布动态"
          onTap={openComposer}
        />
      )
    case RefreshState.UserFrozen:
      return <TipView {...noData} text={'你的账号已被冻结\n暂时无法查看好友动态'} />
    case RefreshState.UserLogout:
      return <TipView {...noData} text={'你的账号已注销\n无法查看好友动态'} />
  }
}

const FeedBar = ({ onPlay }: { onPlay: () => void }) => (
  <div class={styles.frosted}>
    <AppBar
      title="动态"
      backgroundColor="transparent"
      leadingWidth={68}
      leading={
        <button class={styles.play} aria-label="播放好友动态" onClick={onPlay}>
          <MediaPlayerView borderWidth={6.5} iconWidth={20} angle={-Math.PI / 4} />
        </button>
      }
      actions={
        <CustomIconButton
          iconType={IconType.Media}
          size={54}
          iconColor="#000"
          strokeWidth={1.8}
          overlayColor="#0000000f"
          label="发动态"
          onPressed={openComposer}
        />
      }
    />
  </div>
)

/** The third tab. */
export const MediaListPage = page(MediaListPageState, ({ state }) => {
  const [rows] = useState(() => new HollowRows())
  return (
    <main class={styles.page}>
      <RefreshControl
        appBar={<FeedBar onPlay={() => state.openPlayer()} />}
        controller={state.controller}
        onRefresh={state.onRefresh}
        onLoading={state.onLoading}
        onScroll={state.videos.didScroll}
        isLoading={state.pages.isLoading}
        noMoreData={state.pages.noMoreData}
        refreshState={state.refreshState}
        isEmptyData={!state.posts.length && !state.pages.isLoading}
        padding="0 0 calc(120px + var(--bottom-bar))"
      >
        {state.posts.map((post, index) => (
          <FeedEntry key={post.media.id} post={post} feed={state} rows={rows} isAtTop={index < cardsAtTop} />
        ))}
        {!state.posts.length && <EmptyFeed state={state} />}
      </RefreshControl>
    </main>
  )
})

import { page } from '../../navigation/page_state'
import { BackBar } from '../../widget/back_arrow'
import { Glyph } from '../../widget/icons/glyph'
import { RefreshControl } from '../../widget/lists/refresh_lists'
import { TipView } from '../../widget/state_views'
import { SendActionBar } from './action_dialogs'
import { MediaItem } from './card/media_item'
import { MediaDetailPageState, MediaState } from './media_detail_page_state'
import styles from './pages.module.css'
import { showPostMenu } from './post_menu'

const noNetwork = 'images/ic_no_network.png'

const tips: Partial<Record<MediaState, { image: string; text: string }>> = {
  [MediaState.Deleted]: { image: 'images/ic_delete.png', text: '动态已删除' },
  [MediaState.NoPermission]: { image: 'images/ic_locked.png', text: '没有访问权限' },
  [MediaState.Network]: { image: noNetwork, text: '似乎与网络断开了' },
  [MediaState.MediaUserFrozen]: { image: noNetwork, text: '动态发布\n用户账号被冻结' },
  [MediaState.MediaUserLogout]: { image: noNetwork, text: '动态发布\n用户账号已注销' },
  [MediaState.UnKnow]: { image: noNetwork, text: '网络似乎断开啦' },
}

const DetailBar = ({ state }: { state: MediaDetailPageState }) => (
  <div class={styles.frosted}>
    <BackBar
      title="动态详情"
      backgroundColor="transparent"
      onBack={() => state.pop()}
      actions={
        <button
          class={styles.share}
          aria-label="分享动态"
          disabled={!state.post}
          onClick={() => state.share()}
        >
          <Glyph name="share" size={22} />
        </button>
      }
    />
  </div>
)

export const MediaDetailPage = page(MediaDetailPageState, ({ state }) => {
  const { post } = state
  const tip = tips[state.mediaState]
  return (
    <main class={styles.page}>
      <RefreshControl
        appBar={<DetailBar state={state} />}
        controller={state.controller}
        onRefresh={state.onRefresh}
        onLoading={state.onLoading}
        onScroll={state.videos.didScroll}
        isLoading={post?.isLoadingChats ?? false}
        noMoreData={!post?.hasMoreChats}
        noMoreDataText=""
        showIndicatorLoading
        isEmptyData={!post}
        padding="0 0 calc(120px + var(--bottom-bar))"
      >
        {post && <MediaItem post={post} screen={state} albumIndex={state.args.albumIndex} />}
        {tip && <TipView {...tip} onTap={() => state.pop()} />}
      </RefreshControl>
      {post && (
        <footer class={styles.panel}>
          <SendActionBar
            mediaId={post.media.id}
            send={voice => post.addMediaAIAudioChat(voice)}
            onRecording={isRecording => {
              // It has silenced the video.
              if (!isRecording) state.videos.check()
            }}
            onClickMenu={() => void showPostMenu(post.media, { isDetail: true })}
          />
        </footer>
      )}
    </main>
  )
})

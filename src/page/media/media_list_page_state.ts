import { MediaCache, mediaChanges } from '../../cache/posts/media_cache'
import { UserCache } from '../../cache/people/user_cache'
import { eventBus } from '../../eventbus/event_bus'
import {
  DeleteMediaEvent,
  FriendModifyEvent,
  HomePageChangeEvent,
  SelectedActionButtonEvent,
  UnreadFriendMediaCountEvent,
} from '../../eventbus/events'
import { AudioPlayerManager } from '../../manager/sound/audio_player_manager'
import type { Media } from '../../model/chat'
import { PageType } from '../../model/enum/app_state'
import { stopwatch } from '../../model/time'
import { appNavigator } from '../../navigation/navigator'
import { PageState, state } from '../../navigation/page_state'
import { HttpApi } from '../../net/http_api'
import { showToast } from '../../utils/message'
import { PreferenceData } from '../../utils/preferences'
import { lightMode } from '../../utils/system_bars'
import { byScore, upToDate } from '../../widget/lists/page_sources'
import { PagedList } from '../../widget/lists/paged_list'
import { RefreshController } from '../../widget/lists/refresh_frame'
import { RefreshState, stateAfterFailure } from '../../widget/lists/refresh_state'
import type { PostScreen } from './card/post_screen'
import { InlineVideos, settlingTime } from './inline_videos'
import { hearPostEvents, PostState } from './post_state'

/** In milliseconds: an older feed is loaded again when the user returns to it. */
const freshFor = 300_000
const wayToTop = 200
/** In units: a post that ends this near the screen's foot is lifted clear of its action bar. */
const actionRoom = 200

/** The posts of the user's friends and his own. */
export class MediaListPageState extends PageState implements PostScreen {
  readonly sourceTag = 'MediaList'
  readonly isDetail = false
  readonly videos = new InlineVideos(this)
  readonly controller = new RefreshController()
  /** Holds the cursor and what the server sent; `posts` is what is shown. */
  readonly pages = new PagedList<Media>(this, {
    source: upToDate(
      mediaChanges,
      byScore(
        lastScore => HttpApi.getFriendMedias({ lastScore }),
        reply => reply.medias,
      ),
    ),
    idOf: media => media.id,
    onPage: (medias, isFirst) => this.#takePage(medias, isFirst),
    onFailure: ({ code }) => (this.refreshState = stateAfterFailure(code, this.refreshState)),
  })
  @state accessor posts: PostState[] = []
  @state accessor refreshState = RefreshState.Visible
  /** In milliseconds since a page last came. */
  #age = stopwatch()
  #hasServersPage = false

  override initState() {
    hearPostEvents(this, () => this.posts)
    this.listen(DeleteMediaEvent, ({ mediaId }) => this.#remove(({ id }) => id === mediaId))
    this.listen(FriendModifyEvent, ({ removeFriendIds }) => {
      if (!removeFriendIds.length) return
      this.#remove(({ user }) => removeFriendIds.includes(user.id))
      for (const post of this.posts) post.hideCommentsOf(removeFriendIds)
    })
    this.listen(HomePageChangeEvent, ({ pageType }) => {
      if (pageType === PageType.WLog) this.checkNeedRefresh()
    })
    this.listen(SelectedActionButtonEvent, ({ key, offset }) => {
      const { scroller } = this.controller
      if (scroller && key.endsWith(this.sourceTag) && offset.y > scroller.clientHeight - actionRoom)
        scroller.scrollBy({ top: actionRoom, behavior: 'smooth' })
    })
    void this.#showStoredPage()
  }

  override didPopNext() {
    lightMode()
  }

  readonly onRefresh = () => {
    AudioPlayerManager.stop()
    markAsRead()
    return this.videos.holdDuring(this.#loadUntilShown(this.pages.refresh()), settlingTime)
  }

  readonly onLoading = () => {
    markAsRead()
    return this.videos.holdDuring(this.#loadUntilShown(this.pages.loadMore()))
  }

  /** The button under a failure. */
  retry() {
    this.refreshState = RefreshState.Visible
    this.controller.beginRefresh()
  }

  checkNeedRefresh() {
    const isStale = this.#age() > freshFor
    if (!isStale && !PreferenceData.unreadFriendMediaCount.getValue()) return this.videos.check()
    this.controller.scroller?.scrollTo({ top: 0, behavior: 'smooth' })
    // By the clock: a list that is at its top already tells of no arrival, and a long one takes its time.
    setTimeout(() => {
      this.controller.scroller?.scrollTo({ top: 0 })
      this.controller.beginRefresh()
    }, wayToTop)
  }

  openPlayer() {
    const media = this.posts[0]?.media
    if (media) void appNavigator.push('/mediaPlayer', { media, isFromFriend: true })
    else showToast('没有好友动态可以播放呢')
  }

  async #showStoredPage() {
    const medias = await MediaCache.getMedias()
    if (!this.#hasServersPage) this.posts = medias.filter(isThere).map(media => new PostState(media))
  }

  #takePage(medias: Media[], isFirst: boolean) {
    const shown = medias.filter(isThere)
    if (isFirst) {
      // Whoever has renamed himself may have told by his post alone: the newest one counts.
      void UserCache.insertOrUpdateSimpleUsers(shown.map(({ user }) => user).toReversed())
      void MediaCache.insertMedias(shown)
      this.posts = shown.map(media => this.#renewed(media))
    } else {
      for (const { id, deletedAt } of medias) if (deletedAt) void MediaCache.deleteMedia(id)
      this.posts = [...this.posts, ...shown.map(media => new PostState(media))]
    }
    this.#hasServersPage = true
    this.#age = stopwatch()
    this.#noteWhetherEmpty()
  }

  /** Behind posts that are gone the server may have others. */
  async #loadUntilShown(page: Promise<void>): Promise<void> {
    const { items } = this.pages
    await page
    const hasCome = this.pages.items !== items
    if (hasCome && !this.posts.length) await this.#loadUntilShown(this.pages.loadMore())
  }

  #noteWhetherEmpty() {
    const isEmpty = !this.posts.length && this.pages.noMoreData
    this.refreshState = isEmpty ? RefreshState.Empty : RefreshState.Visible
  }

  /** A post that stays keeps its state: a comment for it may be being recorded or sent. */
  #renewed(media: Media): PostState {
    const post = this.posts.find(other => other.media.id === media.id)
    post?.reload(media)
    return post ?? new PostState(media)
  }

  #remove(isGone: (media: Media) => boolean) {
    const kept = this.posts.filter(({ media }) => !isGone(media))
    if (kept.length === this.posts.length) return
    this.posts = kept
    if (!kept.length) {
      this.#noteWhetherEmpty()
      void this.#loadUntilShown(this.pages.loadMore())
    }
    this.videos.check()
  }
}

const isThere = ({ deletedAt }: Media) => !deletedAt

function markAsRead() {
  PreferenceData.unreadFriendMediaCount.setVal(0)
  eventBus.fire(new UnreadFriendMediaCountEvent())
}

/*
 * Shows the refresh lists in two ways: one that really loads, and many frozen in a single state.
 * In the first, RefreshControl calls Feed.load, which asks HttpApi for a page, stores the reply in
 * its fields and redraws FeedList, which hands those fields back as props. The frozen ones take
 * their props from the states table or from topic, over callbacks that do nothing.
 */
import { useState } from 'preact/hooks'
import { HttpApi } from '../src/net/http_api'
import { CachedImage } from '../src/widget/pictures/cached_image'
import { RefreshController, type RefreshListProps } from '../src/widget/lists/refresh_frame'
import { RefreshControl, RefreshLoadingControl } from '../src/widget/lists/refresh_lists'
import { RefreshState, stateAfterFailure } from '../src/widget/lists/refresh_state'
import { useRedraw } from '../src/widget/use_event'
import { Phone, Shown } from './phone'
import { friends } from './sandbox_phone'

/**
 * Extract keeps just the member of the reply union whose code is 0, so this type follows the API's
 * own declaration.
 */
type Medias = Extract<Awaited<ReturnType<typeof HttpApi.getFriendMedias>>, { code: 0 }>['medias']

/** The sandbox's feed, loaded as its screen does. */
class Feed {
  controller = new RefreshController()
  medias: Medias = []
  /**
   * Comes from the last successful reply and is sent with the next request for more, so it must
   * change together with medias.
   */
  lastScore = ''
  isLoading = false
  noMoreData = false
  refreshState = RefreshState.Visible

  /**
   * The fields are plain ones, so a change reaches the screen only when redraw is called.
   */
  constructor(readonly redraw: () => void) {}

  /**
   * A first load replaces the list and later ones append: two full replies of 5 leave 10 items. A
   * failed reply leaves medias, lastScore and noMoreData untouched, so loading more can go on from
   * the same place.
   */
  load = async (isFirst: boolean) => {
    // Two overlapping loads would send the same lastScore and append the same page twice, so a
    // call made during a load is dropped, a refresh included.
    if (this.isLoading) return
    this.isLoading = true
    this.redraw()
    const reply = await HttpApi.getFriendMedias({ lastScore: isFirst ? '' : this.lastScore, size: 5 })
    this.isLoading = false
    if (reply.code === 0) {
      this.medias = isFirst ? reply.medias : [...this.medias, ...reply.medias]
      this.lastScore = reply.lastScore
      this.noMoreData = reply.noMoreData
      // Judged by the whole list, not by the reply: an empty later page still leaves the earlier
      // items visible.
      this.refreshState = this.medias.length ? RefreshState.Visible : RefreshState.Empty
    } else this.refreshState = stateAfterFailure(reply.code, this.refreshState)
    this.redraw()
  }
}

function FeedList() {
  const redraw = useRedraw()
  // The initialiser runs only on the first render, so one Feed, with its controller and its place
  // in the feed, lasts through all redraws.
  const [feed] = useState(() => new Feed(redraw))
  return (
    <RefreshControl
      controller={feed.controller}
      appBar={<div style="background: #fff; padding: 10px">动态</div>}
      onRefresh={() => feed.load(true)}
      onLoading={() => feed.load(false)}
      isLoading={feed.isLoading}
      noMoreData={feed.noMoreData}
      isEmptyData={!feed.medias.length}
      refreshState={feed.refreshState}
    >
      {feed.medias.map(({ id, content, user, albumPaths }) => (
        <div key={id} style="display: flex; gap: 10px; padding: 12px; min-height: 90px">
          <CachedImage url={user.avatarThumbnail} width={45} height={45} />
          <div>
            {content}
            <CachedImage url={albumPaths[0]?.thumbnailPath ?? ''} width={80} height={60} />
          </div>
        </div>
      ))}
    </RefreshControl>
  )
}

const nothing = async () => {}

/** A list in one state, without the refresh that it begins with. */
const still: Omit<RefreshListProps, 'controller' | 'children'> = {
  onRefresh: nothing,
  onLoading: nothing,
  isLoading: false,
  noMoreData: false,
}
/**
 * Each entry holds only what differs from still. It is spread after still below, so its values
 * win.
 */
const states: [name: string, Partial<Parameters<typeof RefreshControl>[0]>][] = [
  ['more to load', {}],
  ['loading', { isLoading: true }],
  ['loading, round', { isLoading: true, showIndicatorLoading: true }],
  ['at the end', { noMoreData: true }],
  ['no network', { refreshState: RefreshState.Network }],
  ['server error', { refreshState: RefreshState.ServerError }],
  ['user frozen', { refreshState: RefreshState.UserFrozen }],
  ['empty', { isEmptyData: true }],
]

/**
 * May be undefined if friends is empty, hence the optional chaining in topic.
 */
const [friend] = friends
const topic = (isWaiting: boolean, isLoading: boolean, loadingText: string) => (
  <div style="height: 150px; margin-bottom: 8px; background: #fff">
    <RefreshLoadingControl
      {...still}
      controller={new RefreshController()}
      headerList={<p>{friend?.name}</p>}
      isWaiting={isWaiting}
      isLoading={isLoading}
      loadingText={loadingText}
      refreshPadding="30px 0 0"
    >
      一行
    </RefreshLoadingControl>
  </div>
)

export default () => (
  <Phone>
    <div style="height: 520px; background: #fff">
      <FeedList />
    </div>
    {states.map(([name, props]) => (
      <Shown key={name} name={name}>
        <div style="height: 100px; background: #fff">
          <RefreshControl
            {...still}
            {...props}
            controller={new RefreshController()}
            appBar={<b>标题</b>}
            key={name}
          >
            一行
          </RefreshControl>
        </div>
      </Shown>
    ))}
    <Shown name="RefreshLoadingControl: waiting, loading, at rest">
      {topic(true, false, 'Waiting...')}
      {topic(false, true, 'Loading...')}
      {topic(false, false, '')}
    </Shown>
  </Phone>
)

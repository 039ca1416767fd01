import { Component, type TargetedMouseEvent } from 'preact'
import { useLayoutEffect, useRef, useState } from 'preact/hooks'
import { Glyph } from '../../widget/icons/glyph'
import { longPress } from '../../widget/gestures/use_long_press'
import type { HollowRows } from '../../widget/lists/hollow_rows'
import { Spinner } from '../../widget/waiting/spinner'
import { MediaItem, useWatchedPost } from './card/media_item'
import type { MediaListPageState } from './media_list_page_state'
import styles from './pages.module.css'
import { openPost } from './post_menu'
import type { PostState } from './post_state'

interface FeedEntryProps {
  post: PostState
  feed: MediaListPageState
  rows: HollowRows
  /** It may be on screen from the first frame on. */
  isAtTop: boolean
}

/** A post in the feed. It follows its post by itself: a further page draws none of the earlier ones again. */
export class FeedEntry extends Component<FeedEntryProps> {
  override shouldComponentUpdate({ post }: FeedEntryProps) {
    return post !== this.props.post
  }

  override render() {
    return <LazyEntry {...this.props} />
  }
}

/** Built when it first comes near the view. From then on it stays, so that a voice goes on when it is scrolled away. */
function LazyEntry({ post, feed, rows, isAtTop }: FeedEntryProps) {
  const [isBuilt, setBuilt] = useState(isAtTop)
  const place = useRef<HTMLDivElement>(null)
  useLayoutEffect(() => rows.watch(place.current, isNear => isNear && setBuilt(true)), [rows])
  return (
    <div ref={place} class={styles.card}>
      {isBuilt ? <Entry post={post} feed={feed} /> : <div class={styles.unbuilt} />}
    </div>
  )
}

function Entry({ post, feed }: Pick<FeedEntryProps, 'post' | 'feed'>) {
  useWatchedPost(post)
  const pressedAt = useRef(0)
  const open = ({ target, detail, timeStamp }: TargetedMouseEvent<HTMLElement>) => {
    // Who holds something wants its menu, and not everything has one. A key's click follows no press.
    const isHeld = detail > 0 && timeStamp - pressedAt.current >= longPress
    if (!isHeld && !(target as Element).closest('button, a')) openPost(post.media)
  }
  return (
    <div
      class={styles.entry}
      onPointerDown={({ timeStamp }) => (pressedAt.current = timeStamp)}
      onClick={open}
    >
      <MediaItem post={post} screen={feed} />
      {post.hasMoreChats && <ReadMoreChats post={post} />}
    </div>
  )
}

/** It stays a button while it loads, so that a second tap doesn't fall through to the post. */
const ReadMoreChats = ({ post }: { post: PostState }) => (
  <button class={styles.moreChats} aria-busy={post.isLoadingChats} onClick={() => void post.loadMoreChats()}>
    {post.isLoadingChats ? (
      <Spinner size={15} color="#000" track="var(--shade)" />
    ) : (
      <>
        展开更多评论
        <i>
          <Glyph name="chevronDown" size={14} color="#fff" />
        </i>
      </>
    )}
  </button>
)

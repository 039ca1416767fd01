import { useMemo, useState } from 'preact/hooks'
import type { Media } from '../../../model/chat'
import { postSummary } from '../../../model/post_summary'
import { appNavigator } from '../../../navigation/navigator'
import { formatTimeStampIgnoreYear } from '../../../utils/time_labels'
import { AudioIconPainter } from '../../../widget/audio/audio_icon_painter'
import { CustomIcon } from '../../../widget/icons/custom_icon'
import { IconType } from '../../../widget/icons/icon_type'
import { HollowRows } from '../../../widget/lists/hollow_rows'
import { LoadingView } from '../../../widget/waiting/loading_view'
import { PostThumbnail } from '../../../widget/pictures/post_thumbnail'
import { PlayIcon } from '../../../widget/pictures/thumbnail'
import { ListFooter, UserProfileListState, UserProfileTipView } from '../../../widget/state_views'
import { EmojiText } from '../../../widget/text/emoji_text'
import { TimeLabel } from '../../../widget/text/time_label'
import { nothingRecognised } from '../../../widget/text/whole_texts'
import styles from './profile_post_list.module.css'
import type { ProfilePosts } from './profile_posts_state'
import { QuoteMark } from './quote_mark'

/** Somebody's posts, a line for each. */
export function ProfilePostList({ posts, userId }: { posts: ProfilePosts; userId: string }) {
  const [rows] = useState(() => new HollowRows())
  return (
    <div class={styles.list}>
      <ul aria-label="动态">
        {posts.list.items.map(post => (
          <PostRow key={post.id} rows={rows} post={post} />
        ))}
      </ul>
      <ListEnd posts={posts} userId={userId} />
    </div>
  )
}

function ListEnd({ posts: { list, listState }, userId }: { posts: ProfilePosts; userId: string }) {
  const { Loading, Visible } = UserProfileListState
  if (listState !== Loading && listState !== Visible)
    return <UserProfileTipView state={listState} userId={userId} />
  const isFirstAwaited = listState === Loading && !list.failure
  if (list.isLoading || isFirstAwaited)
    return (
      <div class={styles.loading}>
        <LoadingView color="var(--text-faint)" />
      </div>
    )
  if (listState === Loading) return null
  return <ListFooter isLoading={false} noMoreData={list.noMoreData} onTap={() => void list.loadMore()} />
}

const grey = 'var(--text-grey)'

/** Drawn once, and again only for a new remark or a like. */
function PostRow({ rows, post }: { rows: HollowRows; post: Media }) {
  const summary = postSummary(post)
  const open = () => void appNavigator.push('/mediaDetail', { mediaId: post.id, albumIndex: 0 })
  const play = () => void appNavigator.push('/mediaPlayer', { media: post, isFromFriend: false })
  return useMemo(
    () => (
      <li ref={rows.watch} class={styles.row}>
        <button class={styles.post} onClick={open}>
          <PostThumbnail post={post} side={50} />
          <span class={styles.content}>
            <span class={styles.summary}>
              <QuoteMark />
              {summary}
            </span>
            {post.audio && <VoiceStrip text={post.audio.asrContent} />}
            <PostFacts post={post} />
          </span>
        </button>
        <button class={styles.play} aria-label="播放动态" onClick={play}>
          <PlayIcon size={14} color="#000" />
        </button>
      </li>
    ),
    [post, summary, post.totalLikeCount],
  )
}

const VoiceStrip = ({ text }: { text: string }) => (
  <span class={styles.voice}>
    <AudioIconPainter color="#000" width={14} />
    <span>{text ? <EmojiText text={text} /> : <i>{nothingRecognised}</i>}</span>
  </span>
)

const PostFacts = ({ post: { createdAt, totalLikeCount, totalChatCount } }: { post: Media }) => (
  <span class={styles.facts}>
    <TimeLabel at={createdAt} format={formatTimeStampIgnoreYear} />
    {totalLikeCount > 0 && (
      <span role="img" aria-label={`${totalLikeCount}个赞`}>
        <CustomIcon iconType={IconType.Heart} iconWidth={14} iconColor={grey} strokeWidth={1.4} />
        {totalLikeCount}
      </span>
    )}
    {totalChatCount > 0 && (
      <span role="img" aria-label={`${totalChatCount}条评论`}>
        <AudioIconPainter color={grey} width={13} />
        {totalChatCount}
      </span>
    )}
  </span>
)

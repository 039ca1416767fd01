import { DeleteMediaEvent } from '../../../eventbus/events'
import type { Media } from '../../../model/chat'
import { postSummary } from '../../../model/post_summary'
import { page, PageState } from '../../../navigation/page_state'
import { openProfile } from '../../../widget/people/open_profile'
import { PostThumbnail } from '../../../widget/pictures/post_thumbnail'
import { PlayListCard, PlayListRow, PlayListSheet } from '../../../widget/player/play_list_card'
import styles from './media_player.module.css'
import { PlayerTitle } from './player_title'
import { newer, older, type PostRange, PostWindow } from './post_window'

const pageSize = 10

/** The posts around the one being played. It closes with the one that is picked. */
class MediaPlayerListPageState extends PageState<PostRange & { media: Media }, Media> {
  window!: PostWindow

  override initState() {
    this.window = new PostWindow(this.args, pageSize, () => this.redraw())
    // The player's own first pages have failed, or are still on their way.
    if (this.args.medias.length === 1) void Promise.all([this.window.load(newer), this.window.load(older)])
    this.listen(DeleteMediaEvent, ({ mediaId }) => {
      this.window.remove(mediaId)
      if (this.window.posts.length) this.redraw()
      else this.pop()
    })
  }
}

export const MediaPlayerListPage = page(MediaPlayerListPageState, ({ state: { args, window, pop } }) => (
  <PlayListSheet onClose={() => pop()}>
    <div class={styles.panel}>
      <PlayListCard
        title="当前播放"
        source={<PlayerTitle isFromFriend={args.isFromFriend} author={args.media.user} />}
        onNearTop={() => void window.load(newer)}
        onNearEnd={() => void window.load(older)}
      >
        {window.posts.map(({ media }) => (
          <PlayListRow
            key={media.id}
            picture={<PostThumbnail post={media} side={45} onTapAuthor={() => openProfile(media.user)} />}
            createdAt={media.createdAt}
            isCurrent={media.id === args.media.id}
            onTap={() => pop(media)}
          >
            {postSummary(media)}
          </PlayListRow>
        ))}
      </PlayListCard>
    </div>
  </PlayListSheet>
))

import { mediaChanges } from '../../cache/posts/media_cache'
import { DeleteMediaEvent } from '../../eventbus/events'
import { AudioPlayerManager } from '../../manager/sound/audio_player_manager'
import type { Media } from '../../model/chat'
import { appNavigator } from '../../navigation/navigator'
import { PageState, state } from '../../navigation/page_state'
import type { ArgsOf } from '../../navigation/route_types'
import { HttpApi } from '../../net/http_api'
import { FailureCode } from '../../net/response/failure_code'
import type { MediaResponse } from '../../net/response/media_responses'
import { runBusy } from '../../utils/run_busy'
import { RefreshController } from '../../widget/lists/refresh_frame'
import type { PostScreen } from './card/post_screen'
import { InlineVideos } from './inline_videos'
import { hearPostEvents, PostState } from './post_state'

export enum MediaState {
  Loading,
  Deleted,
  NoPermission,
  Visible,
  Network,
  MediaUserFrozen,
  MediaUserLogout,
  UnKnow,
}

const stateByFailure: Partial<Record<number, MediaState>> = {
  [FailureCode.MediaForbidden]: MediaState.NoPermission,
  [FailureCode.MediaDeleted]: MediaState.Deleted,
  [FailureCode.AuthorFrozen]: MediaState.MediaUserFrozen,
  [FailureCode.AuthorClosed]: MediaState.MediaUserLogout,
  [FailureCode.Offline]: MediaState.Network,
}

let openedPages = 0

/** One post by its id, or why it can't be shown. */
export class MediaDetailPageState extends PageState<ArgsOf<'/mediaDetail'>> implements PostScreen {
  /** Numbered: by way of a profile, a post's page can lie above another of the same post. */
  readonly sourceTag = `MediaDetail${++openedPages}`
  readonly isDetail = true
  readonly videos = new InlineVideos(this)
  readonly controller = new RefreshController()
  @state accessor mediaState = MediaState.Loading
  isGettingMedia = false
  #post: PostState | undefined

  override initState() {
    hearPostEvents(this, () => (this.#post ? [this.#post] : []))
    this.listen(DeleteMediaEvent, ({ mediaId }) => {
      if (mediaId === this.args.mediaId) this.mediaState = MediaState.Deleted
    })
  }

  /** The star may have been taken away in the list of collections. */
  override didPopNext() {
    this.redraw()
  }

  override dispose() {
    AudioPlayerManager.stop()
  }

  /** Nothing while it can't be shown. */
  get post(): PostState | undefined {
    return this.mediaState === MediaState.Visible ? this.#post : undefined
  }

  readonly onRefresh = () =>
    runBusy(this, 'isGettingMedia', () => {
      const { mark } = mediaChanges
      const { mediaId } = this.args
      const take = ({ media }: MediaResponse) => this.#show(mediaChanges.applyTo(media, mark))
      return this.learn(HttpApi.getMedia, { mediaId }, take, ({ code }) => {
        this.mediaState = stateByFailure[code] ?? MediaState.UnKnow
      })
    })

  readonly onLoading = async () => {
    if (!this.isGettingMedia) await this.post?.loadMoreChats()
  }

  share() {
    if (this.post) void appNavigator.push('/mediaShare', { media: this.post.media })
  }

  #show(media: Media) {
    if (this.#post) this.#post.reload(media)
    else {
      this.#post = new PostState(media)
      this.endWith(this.#post.watch(() => this.redraw()))
    }
    this.mediaState = media.deletedAt ? MediaState.Deleted : MediaState.Visible
  }
}

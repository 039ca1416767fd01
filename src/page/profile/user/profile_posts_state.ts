import { mediaChanges } from '../../../cache/posts/media_cache'
import type { ObjectLikeEvent, UpdateMediaPermissionEvent } from '../../../eventbus/events'
import { account } from '../../../model/account'
import type { Media } from '../../../model/chat'
import { ObjectType } from '../../../model/enum/enums'
import { SimpleUser, type User } from '../../../model/user'
import type { AnyPageState } from '../../../navigation/page_state'
import { HttpApi } from '../../../net/http_api'
import { HttpErrorResponse } from '../../../net/network'
import type { MediasResponse } from '../../../net/response/media_responses'
import { byScore, type PageSource, upToDate } from '../../../widget/lists/page_sources'
import { PagedList } from '../../../widget/lists/paged_list'
import { UserProfileListState } from '../../../widget/state_views'

/** Other failures leave the list as it was. */
const failedStates: Partial<Record<number, UserProfileListState>> = {
  [HttpErrorResponse.network.code]: UserProfileListState.Network,
  [HttpErrorResponse.unexpected.code]: UserProfileListState.ServerError,
  [HttpErrorResponse.dataStructure.code]: UserProfileListState.ServerError,
}

const noPosts: PageSource<Media> = () => Promise.resolve({ items: [], isLast: true, next: noPosts })

const postsOf = ({ id }: User) =>
  upToDate(
    mediaChanges,
    byScore(
      lastScore => HttpApi.getUserMedias({ mediaUserId: id, lastScore }),
      (reply: MediasResponse) => reply.medias,
    ),
    post => !post.deletedAt,
  )

/** The posts of whom a profile shows, and what stands below them. */
export class ProfilePosts {
  listState = UserProfileListState.Loading
  readonly list: PagedList<Media>

  constructor(profile: AnyPageState & { user: User }) {
    this.list = new PagedList<Media>(profile, {
      source: () => (profile.user.isActive ? postsOf(profile.user) : noPosts)(),
      idOf: post => post.id,
      onPage: () => {
        this.listState = this.list.isEmpty ? UserProfileListState.Empty : UserProfileListState.Visible
      },
      onFailure: ({ code }) => {
        this.listState = failedStates[code] ?? this.listState
      },
    })
  }

  applyLike({ objectId, objectType, isLike }: ObjectLikeEvent) {
    if (objectType !== ObjectType.Media) return
    const post = this.list.items.find(({ id }) => id === objectId)
    post?.setLike(SimpleUser.fromUser(account.loginUser!), isLike)
  }

  /** No row shows who may see its post, but the player that opens from it does. */
  applyPermission({ mediaId, permissionType }: UpdateMediaPermissionEvent) {
    const post = this.list.items.find(({ id }) => id === mediaId)
    if (post) post.permissionType = permissionType
  }

  remove(mediaId: string) {
    this.list.remove(({ id }) => id === mediaId)
    if (this.list.isEmpty) this.listState = UserProfileListState.Empty
  }
}

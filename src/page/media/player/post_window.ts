import { mediaChanges } from '../../../cache/posts/media_cache'
import { Media } from '../../../model/chat'
import { HttpApi } from '../../../net/http_api'
import type { Direction } from '../../../widget/player/player'
import { PostState } from '../post_state'

export const older = 1
export const newer = -1

/** What a player knows of the posts that it plays. */
export interface PostRange {
  /** Newest first; never empty. */
  medias: Media[]
  /** The posts of all friends, in place of one user's. */
  isFromFriend: boolean
  isLoadAllLatestData: boolean
  isLoadAllPreviousData: boolean
}

/** The screen that has loaded a post applies each like to it, too: a shared one would count it twice. */
const ownCopy = (media: Media) => new PostState(Media.fromJson(media.toJson()))

/** Posts in a row, of the feed or of one user, which grow at both ends. */
export class PostWindow {
  /** Newest first. */
  posts: PostState[]
  /** The last ones received at either end. A deleted one isn't shown, and further posts lie behind it all the same. */
  readonly #outermost: Record<Direction, Media>
  readonly #isFromFriend: boolean
  readonly #isComplete: Record<Direction, boolean>
  readonly #loading: Partial<Record<Direction, Promise<void>>> = {}

  constructor(
    range: PostRange,
    private readonly pageSize: number,
    private readonly didLoad: () => void,
  ) {
    this.posts = range.medias.map(ownCopy)
    this.#outermost = { [newer]: range.medias[0]!, [older]: range.medias.at(-1)! }
    this.#isFromFriend = range.isFromFriend
    this.#isComplete = { [newer]: range.isLoadAllLatestData, [older]: range.isLoadAllPreviousData }
  }

  get range(): PostRange {
    return {
      medias: this.posts.map(({ media }) => media),
      isFromFriend: this.#isFromFriend,
      isLoadAllLatestData: this.#isComplete[newer],
      isLoadAllPreviousData: this.#isComplete[older],
    }
  }

  /** The post of that id, or the one that is loaded beside it. */
  find(id: string, step: Direction | 0 = 0): PostState | undefined {
    const index = this.posts.findIndex(({ media }) => media.id === id)
    return index < 0 ? undefined : this.posts[index + step]
  }

  /** Whether anything may lie beyond that post, loaded or not. */
  goesOn(id: string, step: Direction): boolean {
    return !this.#isComplete[step] || !!this.find(id, step)
  }

  /** Whoever asks while a page is on its way waits for that one. A failure changes nothing. */
  async load(step: Direction) {
    if (this.#isComplete[step]) return
    await (this.#loading[step] ??= this.#loadPage(step).finally(() => delete this.#loading[step]))
  }

  remove(id: string) {
    this.posts = this.posts.filter(({ media }) => media.id !== id)
  }

  async #loadPage(step: Direction): Promise<void> {
    const before = this.#outermost[step]
    const { mark } = mediaChanges
    const reply = await this.#request(before, step)
    if (reply.code !== 0) return
    const { medias } = reply
    const last = medias.at(step === older ? -1 : 0) ?? before
    this.#outermost[step] = last
    const added = medias
      .map(post => mediaChanges.applyTo(post, mark))
      .filter(({ id, deletedAt }) => !deletedAt && !this.find(id))
      .map(ownCopy)
    this.#isComplete[step] = reply.noMoreData
    if (!added.length && !reply.noMoreData && last.id !== before.id) return this.#loadPage(step)
    this.posts = step === older ? [...this.posts, ...added] : [...added, ...this.posts]
    this.didLoad()
  }

  #request({ id, user }: Media, step: Direction) {
    const body = { mediaId: id, size: this.pageSize }
    if (this.#isFromFriend)
      return step === older ? HttpApi.getPreviousFriendMedias(body) : HttpApi.getLatestFriendMedias(body)
    const ofUser = { ...body, mediaUserId: user.id }
    return step === older ? HttpApi.getPreviousUserMedias(ofUser) : HttpApi.getLatestUserMedias(ofUser)
  }
}

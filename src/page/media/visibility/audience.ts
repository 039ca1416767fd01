import { UserCache } from '../../../cache/people/user_cache'
import { account } from '../../../model/account'
import { SimpleUser } from '../../../model/user'
import { state } from '../../../navigation/page_state'
import { HttpApi } from '../../../net/http_api'
import { runBusy } from '../../../utils/run_busy'
import { MissingUsers } from '../../../widget/people/missing_users'

/** The people whom a post's visibility names: first those that this phone knows, then the others, a few at a time. */
export class Audience {
  @state accessor isLoading = false
  #known: SimpleUser[] = []
  /** Nothing until the server has told who they are. */
  #missing: MissingUsers | undefined

  constructor(
    private readonly mediaId: string,
    readonly redraw: () => void,
  ) {}

  get users(): SimpleUser[] {
    return [...this.#known, ...(this.#missing?.users ?? [])]
  }

  get noMoreData(): boolean {
    return this.#missing?.isComplete ?? false
  }

  /** What has failed is asked for again. */
  async loadMore() {
    if (this.noMoreData) return
    await runBusy(this, 'isLoading', async () => {
      if (!this.#missing) await this.#loadUserIds()
      await this.#missing?.loadBatch()
    })
  }

  async #loadUserIds() {
    const { mediaId } = this
    const isSameAccount = account.watch()
    const reply = await HttpApi.getMediaPermissionUserIds({ mediaId })
    if (reply.code !== 0 || !isSameAccount()) return
    const ids = [...new Set(reply.userIds)]
    this.#known = SimpleUser.usersToSimpleUsers(await UserCache.queryUserByIds(ids))
    const knownIds = new Set(this.#known.map(({ id }) => id))
    this.#missing = new MissingUsers(
      ids.filter(id => !knownIds.has(id)),
      userIds => HttpApi.getMediaPermissionUsers({ mediaId, userIds }),
      this.redraw,
    )
  }
}

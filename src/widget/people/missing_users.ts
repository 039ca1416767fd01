import { UserCache } from '../../cache/people/user_cache'
import { account } from '../../model/account'
import type { SimpleUser } from '../../model/user'
import { state } from '../../navigation/page_state'
import type { Reply } from '../../net/http_api/endpoint'
import type { SimpleUsersResponse } from '../../net/response/user_responses'
import { runBusy } from '../../utils/run_busy'

const batchSize = 5

/** The people of a list whom this phone doesn't know, fetched a few at a time. */
export class MissingUsers {
  @state accessor users: SimpleUser[] = []
  @state accessor isLoading = false
  #position = 0

  constructor(
    private readonly ids: string[],
    private readonly fetch: (ids: string[]) => Promise<Reply<SimpleUsersResponse>>,
    readonly redraw: () => void,
  ) {}

  get isComplete(): boolean {
    return this.#position >= this.ids.length
  }

  /** A batch that failed is the next one again. */
  async loadBatch() {
    if (this.isComplete) return
    await runBusy(this, 'isLoading', async () => {
      const isSameAccount = account.watch()
      const ids = this.ids.slice(this.#position, this.#position + batchSize)
      const reply = await this.fetch(ids)
      if (reply.code !== 0 || !isSameAccount()) return
      const users = reply.users.filter(({ id }) => ids.includes(id))
      await UserCache.insertOrUpdateSimpleUsers(users)
      this.#position += ids.length
      this.users = [...this.users, ...users]
    })
  }
}

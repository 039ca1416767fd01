import { UserCache } from '../../../cache/user_cache'
import { account } from '../../../model/account'
import type { SimpleUser } from '../../../model/user'
import { state } from '../../../navigation/page_state'
import { HttpApi } from '../../../net/http_api'
import { runBusy } from '../../../utils/run_busy'

const batchSize = 5

/** The members of a friend group whom this phone doesn't know, fetched a few at a time. */
export class MissingMembers {
  @state accessor users: SimpleUser[] = []
  @state accessor isLoading = false
  #position = 0

  constructor(
    private readonly groupId: string,
    private readonly ids: string[],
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
      const memberIds = this.ids.slice(this.#position, this.#position + batchSize)
      const reply = await HttpApi.getGroupMembers({ groupId: this.groupId, memberIds })
      if (reply.code !== 0 || !isSameAccount()) return
      const users = reply.users.filter(({ id }) => memberIds.includes(id))
      await UserCache.insertOrUpdateSimpleUsers(users)
      this.#position += memberIds.length
      this.users = [...this.users, ...users]
    })
  }
}

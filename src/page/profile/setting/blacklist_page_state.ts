import { UserCache } from '../../../cache/people/user_cache'
import { account } from '../../../model/account'
import { SimpleUser } from '../../../model/user'
import { appNavigator } from '../../../navigation/navigator'
import { PageState } from '../../../navigation/page_state'
import { HttpApi } from '../../../net/http_api'
import type { BaseResponse } from '../../../net/response/base_response'
import { isUnsure } from '../../../net/response/failure_code'
import { showErrorSnackBar } from '../../../utils/message'
import { showLoadingDialog } from '../../../widget/dialogs/loading_dialog'
import { byScore } from '../../../widget/lists/page_sources'
import { PagedList } from '../../../widget/lists/paged_list'

export class BlacklistPageState extends PageState {
  /** Added before the first page came, which replaces the rows and may be older than the addition. */
  #addedEarly: SimpleUser[] = []
  /** Whose removal is on its way: a second one might be answered only after he has been added anew. */
  readonly #leavingIds = new Set<string>()
  readonly users: PagedList<SimpleUser> = new PagedList(this, {
    source: byScore(
      lastScore => HttpApi.getBlacklist({ lastScore }),
      reply => reply.users,
    ),
    idOf: user => user.id,
    onPage: (_, isFirst) => isFirst && this.users.append(this.#addedEarly),
  })

  override initState() {
    void this.users.loadMore()
  }

  get #shownIds() {
    return this.users.items.map(user => user.id)
  }

  async addUsers() {
    const chosen = await appNavigator.push('/friendsSelector', {
      selectedUserIds: this.#shownIds,
      title: '添加黑名单用户',
      actionText: '添加',
      skipSelectedUserIds: true,
    })
    if (!chosen || !this.mounted) return
    const userIds = chosen.filter(id => !this.#shownIds.includes(id))
    const isSameAccount = account.watch()
    const closeDialog = showLoadingDialog('正在更新')
    const reply = await HttpApi.addBlacklist({ userIds }).finally(closeDialog)
    if (!isSameAccount()) return
    if (reply.code !== 0) return this.#fail(reply, reply.msg)
    const added = SimpleUser.usersToSimpleUsers(await UserCache.queryFriendByIds(reply.addUserIds))
    this.#addedEarly.push(...added)
    this.users.append(added)
    // One whose reply was lost has added them already, and then the next one names nobody.
    if (reply.addUserIds.length < userIds.length) await this.users.renew()
  }

  async removeUser(userId: string) {
    if (this.#leavingIds.has(userId)) return
    this.#leavingIds.add(userId)
    const isSameAccount = account.watch()
    const reply = await HttpApi.deleteBlacklist({ userId }).finally(() => this.#leavingIds.delete(userId))
    if (!isSameAccount()) return
    if (reply.code === 0 || isUnsure(reply))
      this.#addedEarly = this.#addedEarly.filter(user => user.id !== userId)
    if (reply.code !== 0) return this.#fail(reply, '移除黑名单失败')
    this.users.remove(user => user.id === userId)
    // A page that is on its way may still have him.
    if (this.users.isLoading) await this.users.renew()
  }

  /** The server may have taken the change all the same. */
  async #fail(reply: BaseResponse, text: string) {
    showErrorSnackBar(text)
    if (isUnsure(reply)) await this.users.renew()
  }
}

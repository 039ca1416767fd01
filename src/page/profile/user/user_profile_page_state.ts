import { silently } from '../../../answers/look_up'
import { CollectionCache } from '../../../cache/posts/collection_cache'
import {
  compareFriends,
  relationChanges,
  storeFormerFriend,
} from '../../../cache/people/friend_synchronisation'
import { MediaCache } from '../../../cache/posts/media_cache'
import { StatusCache } from '../../../cache/people/status_cache'
import { UserCache } from '../../../cache/people/user_cache'
import { eventBus } from '../../../eventbus/event_bus'
import {
  DeleteMediaEvent,
  FriendModifyEvent,
  FriendRemarkUpdateEvent,
  FriendSynchronizedEvent,
  ObjectLikeEvent,
  UpdateMediaPermissionEvent,
  UpdateUserInfoEvent,
  UpdateUserProfileEvent,
  UpdateUserStatusEvent,
} from '../../../eventbus/events'
import { loginUserChanges } from '../../../manager/account/login_user'
import { setCollection } from '../../../manager/marks/object_marks'
import { account } from '../../../model/account'
import type { AIStandInSetting } from '../../../model/ai_stand_in'
import { ObjectType, RelationType } from '../../../model/enum/enums'
import type { Status } from '../../../model/status'
import { activeState, SimpleUser, User } from '../../../model/user'
import { appNavigator } from '../../../navigation/navigator'
import { PageState, state } from '../../../navigation/page_state'
import type { ArgsOf } from '../../../navigation/route_types'
import { HttpApi } from '../../../net/http_api'
import type { GetUserProfileResponse } from '../../../net/response/user_responses'
import { showErrorSnackBar, showSnackBar } from '../../../utils/message'
import { pause } from '../../../utils/pause'
import { runBusy } from '../../../utils/run_busy'
import { darkStatusBarMode, lightMode } from '../../../utils/system_bars'
import { BottomMenuAction, showBottomMenu } from '../../../widget/dialogs/bottom_menu'
import { addFriend } from '../../../widget/people/add_friend'
import { coverBlur, hasCoverPicture } from '../cover/cover_look'
import { profileMenu } from './profile_menu'
import { ProfilePosts } from './profile_posts_state'

/** A refresh is seen for this long after it has ended, however quick it was. */
const refreshLingers = 1000

/** A summary doesn't know the state of its account, which is in use until the server says otherwise. */
const withState = (user: User, state: number) =>
  user.state ? user : Object.assign(new User(), user, { state })

export class UserProfilePageState extends PageState<ArgsOf<'/user_profile'>> {
  /** The argument at first, then the stored row, then what the server says. */
  @state accessor user = new User()
  @state accessor relation = RelationType.UnKnown
  @state accessor isRefreshing = false
  /** Why the account isn't in use. */
  message = ''
  standIn: AIStandInSetting | undefined
  readonly posts: ProfilePosts = new ProfilePosts(this)
  isChangingFriend = false
  isCollecting = false
  /** Counts what makes a load that is under way out of date. */
  #changes = 0
  /** Of `relationChanges`: the relation may lack whatever came after it. */
  #relationMark = 0

  override initState() {
    darkStatusBarMode()
    const { user } = this.args
    // What the signed-in user is changing of himself is known only in memory.
    this.user = withState(user.isLoginUser ? account.loginUser! : user, activeState)
    if (user.isLoginUser) this.relation = RelationType.LoginUser
    this.listen(UpdateUserProfileEvent, () => {
      if (!this.user.isLoginUser) return
      this.#changes++
      this.user = account.loginUser!
    })
    this.listen(FriendRemarkUpdateEvent, ({ userId }) => userId === user.id && this.redraw())
    this.endWith(relationChanges.watch(() => this.#layChangesOver(this.relation)))
    for (const change of [FriendModifyEvent, FriendSynchronizedEvent])
      this.listen(change, () => void this.#loadRelation())
    this.listen(DeleteMediaEvent, ({ mediaId }) => this.posts.remove(mediaId))
    this.listen(UpdateMediaPermissionEvent, event => this.posts.applyPermission(event))
    this.listen(ObjectLikeEvent, event => {
      this.posts.applyLike(event)
      this.redraw()
    })
    void this.#loadAll()
  }

  override didPushNext() {
    lightMode()
  }

  override didPopNext() {
    darkStatusBarMode()
  }

  override dispose() {
    lightMode()
  }

  /** The variant that the 我 tab opens, with the user's own tools. */
  get isOwnHome(): boolean {
    return this.relation === RelationType.LoginUser && this.args.isFromHomePage === true
  }

  async startRefresh() {
    await runBusy(this, 'isRefreshing', async () => {
      await this.#loadAll()
      await pause(refreshLingers)
    })
  }

  /** `height` is how much of the cover is seen now. */
  openCover(height: number) {
    const { user } = this
    if (hasCoverPicture(user))
      void appNavigator.push('/editUserCover', { user, height, sigma: coverBlur(user) })
  }

  chatWithStandIn() {
    const chatUser = SimpleUser.fromUser(this.user)
    void appNavigator.push('/ai_stand_in_chat', { chatUser, sessionId: '' })
  }

  async addFriend() {
    await runBusy(this, 'isChangingFriend', () =>
      addFriend(this.user, () => {
        showSnackBar(`你和${this.user.displayName}是好友了`)
        if (this.mounted) void this.#loadUserProfile()
      }),
    )
  }

  async showBottomMenu() {
    const isCollected = CollectionCache.isCollection(this.user.id, ObjectType.User)
    const action = await showBottomMenu(profileMenu(this.user, this.relation, isCollected))
    if (!action || !this.mounted) return
    if (action === BottomMenuAction.RemarkUser)
      await appNavigator.push('/editFriendRemark', { user: this.user })
    else if (action === BottomMenuAction.DeleteUser)
      await runBusy(this, 'isChangingFriend', () => this.#deleteFriend())
    else await runBusy(this, 'isCollecting', () => this.#collect(!isCollected))
  }

  #collect(isWanted: boolean) {
    const onRefusal = () => showErrorSnackBar(isWanted ? '收藏失败' : '取消收藏失败')
    return appNavigator.showBusy(setCollection(this.user.id, ObjectType.User, isWanted, onRefusal))
  }

  async #deleteFriend() {
    const isSameAccount = account.watch()
    const reply = await appNavigator.showBusy(HttpApi.deleteFriend({ deleteUserID: this.user.id }))
    if (!isSameAccount()) return
    if (reply.code !== 0) return showErrorSnackBar('删除好友失败')
    showSnackBar('已删除好友')
    const { id } = this.user
    relationChanges.note(id, { relation: RelationType.Stranger })
    // The server's list of friends, which comes later, tells nothing new of him.
    await storeFormerFriend(id)
    await MediaCache.deleteMediaInMediaUserIds([id])
    if (!isSameAccount()) return
    eventBus.fire(new FriendModifyEvent([id]))
    void compareFriends()
  }

  async #loadRelation() {
    const isSameAccount = account.watch()
    const { id, isLoginUser } = this.user
    const { mark } = relationChanges
    const isFriend = !isLoginUser && (await UserCache.isFriend(id))
    if (!isLoginUser && this.mounted && isSameAccount()) this.#learnRelation(isFriend, mark)
  }

  /** Whoever says so may not know what has changed since the mark. */
  #learnRelation(isFriend: boolean, mark: number) {
    this.#relationMark = mark
    this.#layChangesOver(isFriend ? RelationType.Friend : RelationType.Stranger)
  }

  #layChangesOver(relation: RelationType) {
    const before = this.relation
    this.relation = relationChanges.applyTo({ id: this.user.id, relation }, this.#relationMark).relation
    // A friend may see more.
    if (before === RelationType.Stranger && this.relation === RelationType.Friend)
      void this.posts.list.refresh()
  }

  async #loadAll() {
    await this.#loadUserProfile()
    if (this.mounted) await this.posts.list.refresh()
  }

  async #loadUserProfile() {
    const changes = ++this.#changes
    const isSameAccount = account.watch()
    const isWanted = () => changes === this.#changes && isSameAccount()
    const { id, isLoginUser } = this.user
    const { mark } = relationChanges
    const { mark: userMark } = loginUserChanges
    if (!isLoginUser) {
      const [stored, isFriend] = await Promise.all([UserCache.queryUser(id), UserCache.isFriend(id)])
      if (!isWanted()) return
      if (stored) this.user = withState(stored, this.user.state)
      this.#learnRelation(isFriend, mark)
    }
    const take = ({ user, isFriend, message, aiStandInSetting, status }: GetUserProfileResponse) => {
      this.message = message
      this.standIn = aiStandInSetting
      // The user's own profile may be newer by now.
      if (!isWanted()) return this.redraw()
      this.user = loginUserChanges.applyTo(user, userMark)
      if (!isLoginUser) this.#learnRelation(isFriend, mark)
      void updateUserCache(user, this.relation, status)
    }
    await this.learn(HttpApi.getUserProfile, { friendId: id }, take, silently)
  }
}

/** Stores what the server said, and tells the other screens. */
async function updateUserCache(user: User, relation: RelationType, status: Status | undefined) {
  const isSameAccount = account.watch()
  await UserCache.insertOrUpdateUser(user, relation)
  if (!isSameAccount()) return
  eventBus.fire(new UpdateUserInfoEvent(user))
  // Meanwhile the user may have made another one, or a push may have told of it.
  const known = status && (await StatusCache.queryStatusByUserId(user.id))
  if (!status || !isSameAccount() || (known && known.createdAt > status.createdAt)) return
  await StatusCache.insertOrUpdateStatus([status])
  if (isSameAccount()) eventBus.fire(new UpdateUserStatusEvent([user.id]))
}

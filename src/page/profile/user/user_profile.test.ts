import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { StatusCache } from '../../../cache/people/status_cache'
import { UserCache } from '../../../cache/people/user_cache'
import { eventBus } from '../../../eventbus/event_bus'
import { DeleteMediaEvent, FriendModifyEvent, ObjectLikeEvent } from '../../../eventbus/events'
import { changeLoginUser, saveLoginUser } from '../../../manager/account/login_user'
import { account } from '../../../model/account'
import { Audio } from '../../../model/audio'
import { Media } from '../../../model/chat'
import { ObjectType, RelationType } from '../../../model/enum/enums'
import { postSummary } from '../../../model/post_summary'
import { Status } from '../../../model/status'
import { SimpleUser, User } from '../../../model/user'
import { Video } from '../../../model/video'
import { appNavigator } from '../../../navigation/navigator'
import { HttpErrorResponse } from '../../../net/network'
import { BaseResponse } from '../../../net/response/base_response'
import { answerRequests, newPhone, signIn } from '../../../testing/account'
import { installMessenger } from '../../../utils/message'
import { pause } from '../../../utils/pause'
import { BottomMenuAction } from '../../../widget/dialogs/bottom_menu'
import { UserProfileListState } from '../../../widget/state_views'
import { hasCoverPicture } from '../cover/cover_look'
import { profileMenu } from './profile_menu'
import { UserProfilePageState } from './user_profile_page_state'

const { Friend, Stranger } = RelationType
const { Loading, Visible, Empty, Network, ServerError } = UserProfileListState
const [profilePath, postsPath] = ['/friend/get_user_profile', '/media/get_user_medias']
const summary = SimpleUser.of({ id: 'li', name: '李小雨' })
const li = { id: 'li', name: '李大雨', userType: 1, state: 1 }

let profile: UserProfilePageState | undefined
let said: string[]

const open = (user = User.fromSimpleUser(summary)) => (profile = new UserProfilePageState().start({ user }))

async function choose(page: UserProfilePageState, action: BottomMenuAction) {
  const choosing = page.showBottomMenu()
  appNavigator.pop(action)
  await choosing
}

beforeEach(async () => {
  await newPhone()
  await signIn('me')
  said = []
  installMessenger({ showSnackBar: text => void said.push(text), showToast() {} })
})
afterEach(() => {
  profile?.end()
  vi.restoreAllMocks()
})

test('what the server says overrides the store, and is stored with the status', async () => {
  await UserCache.insertOrUpdateSimpleUsers([summary], { relationship: Friend })
  const status = { id: 's', userId: 'li', condition: 'happy', expiration: 1 }
  answerRequests({ [profilePath]: { user: li, isFriend: false, status, aiStandInSetting: '' } })
  const page = open()
  await expect.poll(() => StatusCache.queryStatusByUserId('li')).toMatchObject({ condition: 'happy' })
  expect([page.relation, page.user.name, page.standIn]).toEqual([Stranger, '李大雨', undefined])
  expect([await UserCache.isFriend('li'), (await UserCache.queryUser('li'))?.name]).toEqual([false, '李大雨'])
})

test('a profile that comes late leaves a newer status in its place', async () => {
  const status = (condition: string, createdAt: number) =>
    Status.of({ id: condition, userId: 'li', condition, createdAt })
  await StatusCache.insertOrUpdateStatus([status('new', 9)])
  answerRequests({ [profilePath]: { user: li, status: status('old', 5).toJson() } })
  open()
  await expect.poll(async () => (await UserCache.queryUser('li'))?.name).toBe('李大雨')
  await pause(50)
  expect((await StatusCache.queryStatusByUserId('li'))?.condition).toBe('new')
})

test('offline, a friend known only by a summary is still a friend in normal use', async () => {
  await UserCache.insertOrUpdateSimpleUsers([summary], { relationship: Friend })
  answerRequests({ [profilePath]: HttpErrorResponse.network, [postsPath]: HttpErrorResponse.network })
  const page = open(await UserCache.queryUser('li'))
  await expect.poll(() => page.posts.listState).toBe(Network)
  expect([page.relation, page.user.isActive]).toEqual([Friend, true])
})

test('the user’s own profile is the one in memory, and no late reply takes a change back', async () => {
  const old = User.of({ id: 'me', name: '旧名字', state: 1 })
  await UserCache.insertOrUpdateUser(old, RelationType.LoginUser)
  let answer: (body: unknown) => void = () => {}
  answerRequests({ [profilePath]: () => new Promise(resolve => (answer = resolve)) })
  const page = open(old)
  expect(page.user.name).toBe('me')
  saveLoginUser(User.of({ id: 'me', name: '新名字', state: 1 }))
  await expect.poll(() => page.user.name).toBe('新名字')
  answer({ user: old.toJson(), message: '账号异常' })
  await expect.poll(() => page.posts.listState).toBe(ServerError)
  expect([page.user.name, page.message]).toEqual(['新名字', '账号异常'])
})

test('the user’s own profile, opened while he is being renamed, shows the new name', async () => {
  answerRequests({ [profilePath]: { user: { id: 'me', name: '旧名字', state: 1 } } })
  void changeLoginUser({ name: '新名字' }, () => new Promise(() => {}))
  await pause(0)
  const page = open(account.loginUser)
  await expect.poll(() => page.posts.listState).toBe(ServerError)
  expect(page.user.name).toBe('新名字')
})

test('a deleted friend is a stranger at once on every page, whatever a late reply says', async () => {
  await UserCache.insertOrUpdateSimpleUsers([summary], { relationship: Friend })
  const answers: ((body: unknown) => void)[] = []
  answerRequests({
    [profilePath]: () => new Promise(resolve => answers.push(resolve)),
    '/friend/delete_friend': {},
  })
  const former: string[] = []
  onTestFinished(
    eventBus.on(FriendModifyEvent, ({ removeFriendIds }) => void former.push(...removeFriendIds)),
  )
  const below = new UserProfilePageState().start({ user: User.fromSimpleUser(summary) })
  onTestFinished(() => below.end())
  const page = open()
  await expect.poll(() => answers.length).toBe(2)
  // A message tells of his new name.
  await UserCache.insertOrUpdateSimpleUser(SimpleUser.of({ id: 'li', name: '李新雨' }))
  await choose(page, BottomMenuAction.DeleteUser)
  expect((await UserCache.queryUser('li'))?.name).toBe('李新雨')
  for (const answer of answers) answer({ user: li, isFriend: true })
  await expect.poll(() => [page.user.name, below.user.name]).toEqual(['李大雨', '李大雨'])
  expect([page.relation, below.relation, former]).toEqual([Stranger, Stranger, ['li']])
  await expect.poll(async () => (await UserCache.queryUser('li'))?.name).toBe('李大雨')
  expect(await UserCache.isFriend('li')).toBe(false)
})

test('who adds the user again, before the reply to his own deletion has come, stays a friend, and shows his posts', async () => {
  await UserCache.insertOrUpdateSimpleUsers([summary], { relationship: Friend })
  let asked = 0
  answerRequests({
    [profilePath]: { user: li, isFriend: true },
    [postsPath]: () => ({ medias: [{ id: `p${++asked}`, user: li }], noMoreData: true }),
    '/friend/get_modify_friends': ({ friendIds }: { friendIds: string[] }) => ({
      friendsVersion: 'v2',
      addFriends: ['li'].filter(id => !friendIds.includes(id)).map(id => ({ id, name: id })),
      removeFriendIds: [],
    }),
    // The news of both changes are quicker than this reply.
    '/friend/delete_friend': () => UserCache.checkModifyFriends('v2').then(() => ({})),
  })
  const page = open()
  await expect.poll(() => page.posts.list.items.map(({ id }) => id)).toEqual(['p1'])
  await choose(page, BottomMenuAction.DeleteUser)
  await expect.poll(() => UserCache.isFriend('li')).toBe(true)
  await expect.poll(() => [page.relation, page.posts.list.items[0]?.id]).toEqual([Friend, 'p2'])
})

test.each([
  ['no post', 1, { medias: [], noMoreData: true }, Empty],
  [
    'only deleted posts so far',
    1,
    { medias: [{ id: 'p', user: li, deletedAt: 5 }], lastScore: 'p' },
    Visible,
  ],
  ['an unreadable page', 1, { medias: 'broken' }, ServerError],
  ['another refusal', 1, new BaseResponse(6000, '不行'), Loading],
  ['a closed account', 2, HttpErrorResponse.network, Empty],
])('the posts after %s', async (_, state, answer, listState) => {
  answerRequests({ [profilePath]: { user: { ...li, state } }, [postsPath]: answer })
  const page = open()
  const refresh = vi.spyOn(page.posts.list, 'refresh')
  await expect.poll(() => refresh.mock.settledResults[0]?.type).toBe('fulfilled')
  expect([page.posts.listState, page.posts.list.items, said]).toEqual([listState, [], []])
})

test('a post that is deleted leaves the list, and the last one leaves the tip', async () => {
  const medias = ['p', 'q'].map(id => ({ id, user: li }))
  answerRequests({ [profilePath]: { user: li }, [postsPath]: { medias, noMoreData: true } })
  const { posts } = open()
  const shown = () => [posts.listState, ...posts.list.items.map(({ id }) => id)]
  await expect.poll(shown).toEqual([Visible, 'p', 'q'])
  eventBus.fire(new DeleteMediaEvent('p'))
  await expect.poll(shown).toEqual([Visible, 'q'])
  eventBus.fire(new DeleteMediaEvent('q'))
  await expect.poll(shown).toEqual([Empty])
})

test('a like that is given or taken back on another screen is counted in its post’s row', async () => {
  const medias = ['p', 'q'].map(id => ({ id, user: li, totalLikeCount: 3 }))
  answerRequests({ [profilePath]: { user: li }, [postsPath]: { medias, noMoreData: true } })
  const { posts } = open()
  const counts = () => posts.list.items.map(post => post.totalLikeCount)
  await expect.poll(counts).toEqual([3, 3])
  eventBus.fire(new ObjectLikeEvent('q', ObjectType.MediaAudio, true))
  eventBus.fire(new ObjectLikeEvent('p', ObjectType.Media, true))
  await expect.poll(counts).toEqual([4, 3])
  eventBus.fire(new ObjectLikeEvent('q', ObjectType.Media, false))
  await expect.poll(counts).toEqual([4, 2])
})

test('a refused action says so in its own words and changes nothing', async () => {
  answerRequests({ [profilePath]: { user: li, isFriend: true } })
  const page = open()
  await expect.poll(() => UserCache.isFriend('li')).toBe(true)
  await choose(page, BottomMenuAction.DeleteUser)
  await choose(page, BottomMenuAction.CollectionUser)
  expect([said, page.relation, await UserCache.isFriend('li')]).toEqual([
    ['删除好友失败', '收藏失败'],
    Friend,
    true,
  ])
})

test.each([
  [Friend, 1, 1, false, '备注好友 收藏名片 删除好友'],
  [Friend, 2, 1, true, '取消收藏名片'],
  [Friend, 2, 2, false, '备注好友 删除好友'],
  [Stranger, 1, 2, false, '收藏名片'],
])('the menu for relation %i, type %i, state %i', (relation, userType, state, isCollected, menu) => {
  expect(profileMenu(User.of({ userType, state }), relation, isCollected).join(' ')).toBe(menu)
})

test.each([
  [{ userType: 1, avatarThumbnail: 'a/face' }, true],
  [{ userType: 1, avatarThumbnail: '0xFF3366CC' }, false],
  [{ userType: 2, avatarThumbnail: 'a/face' }, false],
  [{ userType: 2, coverThumbnail: 'a/cover' }, true],
])('whether the cover of %o can be opened', (user, canBeOpened) => {
  expect(hasCoverPicture(User.of(user))).toBe(canBeOpened)
})

const picture = { largePath: '', mediumPath: '', thumbnailPath: '' }
test.each([
  [{ audio: new Audio() }, '李小雨发布了1条语音'],
  [{ content: '看', video: new Video() }, '李小雨发布了1段文字和1条视频'],
  [
    { content: '看', audio: new Audio(), albumPaths: [picture, picture] },
    '李小雨发布了1段文字1条语音和2张图片',
  ],
  [{ user: SimpleUser.of({ id: 'me' }), albumPaths: [picture] }, '你发布了1张图片'],
])('the summary of a post, %#', (post, line) => {
  expect(postSummary(Media.of({ user: summary, ...post }))).toBe(line)
})

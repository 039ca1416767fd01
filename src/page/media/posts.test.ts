import { beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { LikeCache } from '../../cache/posts/like_cache'
import { MediaCache } from '../../cache/posts/media_cache'
import { UserCache } from '../../cache/people/user_cache'
import { eventBus } from '../../eventbus/event_bus'
import {
  DeleteMediaEvent,
  FriendModifyEvent,
  NewWithdrawChatEvent,
  ObjectLikeEvent,
  PushConnectedEvent,
  UpdateUserInfoEvent,
} from '../../eventbus/events'
import { AudioPlayerManager } from '../../manager/sound/audio_player_manager'
import { Audio } from '../../model/audio'
import { Chat, Media } from '../../model/chat'
import { ChatData, ChatDataState } from '../../model/chat_data'
import { ChatType } from '../../model/enum/chat_type'
import { EditMenuType } from '../../model/enum/edit_menu_type'
import { ObjectType } from '../../model/enum/enums'
import type { JsonMap } from '../../model/json'
import { nowInSeconds } from '../../model/time'
import { SimpleUser, User } from '../../model/user'
import { spokenVoice } from '../../model/voice'
import { appNavigator } from '../../navigation/navigator'
import { HttpErrorResponse } from '../../net/network'
import { BaseResponse } from '../../net/response/base_response'
import { answerRequests, newPhone, signIn } from '../../testing/account'
import { hearMessages } from '../../testing/messages'
import { startScreen } from '../../testing/screens'
import { eventsDelivered, soon } from '../../testing/waiting'
import { draftFor } from '../../widget/chat/speech_draft'
import { BottomMenuAction } from '../../widget/dialogs/bottom_menu'
import { RefreshState } from '../../widget/lists/refresh_state'
import { showReplyActionDialog, showSendActionDialog } from './action_dialogs'
import { commentMenuOf } from './card/card_menus'
import { MediaDetailPageState, MediaState } from './media_detail_page_state'
import { MediaListPageState } from './media_list_page_state'
import { showPostMenu } from './post_menu'
import { postCollection, postLike, watchPostMarks } from './post_marks'
import { PostState } from './post_state'

const refusal = new BaseResponse(6000, '不行')
const person = (id: string) => SimpleUser.of({ id, name: id })
const comment = (id: string, by = 'ben', content = '') => Chat.of({ id, sender: person(by), content })
const postBy = (by: string, id: string, parts: Partial<Media> = {}) =>
  Media.of({ id, user: person(by), ...parts })
const json = (value: object) => JSON.parse(JSON.stringify(value)) as JsonMap
const voice = (id: string, asrContent = '', atUsers = new Map<string, string>()) =>
  spokenVoice('job', Audio.of({ id, asrContent }), atUsers)
const rowsOf = ({ chats }: PostState) => chats.map(({ chat, state }) => `${chat.id} ${ChatDataState[state]}`)
const idsOf = ({ posts }: MediaListPageState) => posts.map(({ media }) => media.id)

/** An answer that the test gives when it likes. */
function later() {
  let give!: (answer: unknown) => void
  const answer = new Promise(resolve => (give = resolve))
  return { answer: () => answer, give }
}

let said: string[]

async function feedOf(...medias: Media[]) {
  answerRequests({ '/media/get_friend_medias': json({ medias, lastScore: '', noMoreData: true }) })
  const feed = startScreen(new MediaListPageState(), undefined)
  await feed.onRefresh()
  return feed
}

beforeEach(async () => {
  await newPhone()
  await signIn('me')
  said = hearMessages()
  vi.spyOn(AudioPlayerManager, 'stop').mockReturnValue()
  // After the screens have ended, which stop the player.
  onTestFinished(() => {
    AudioPlayerManager.currentAudioId = ''
    vi.restoreAllMocks()
  })
})

test('a further page of comments leaves unsent ones as they are, and lists none twice', async () => {
  const post = new PostState(postBy('anna', 'p', { chats: [comment('c1')], totalChatCount: 2 }))
  const sending = later()
  const replies = [() => refusal, sending.answer]
  answerRequests({
    '/chat/add_media_ai_audio_chat': () => replies.shift()!(),
    '/media/get_media_chats': json({
      chats: [comment('c1'), comment('c2')],
      lastScore: '0',
      noMoreData: true,
    }),
  })
  await post.addMediaAIAudioChat(voice('refused'))
  const sent = post.addMediaAIAudioChat(voice('local'))
  expect(post.hasMoreChats).toBe(true)
  await post.loadMoreChats()
  expect(rowsOf(post)).toEqual(['local Sending', 'refused Failed', 'c1 Sent', 'c2 Sent'])
  expect(post.hasMoreChats).toBe(false)

  sending.give(json({ chat: comment('c3', 'me') }))
  await sent
  post.removeMediaChat(post.chats[1]!)
  expect(rowsOf(post)).toEqual(['c3 TempSent', 'c1 Sent', 'c2 Sent'])
  expect(post.media.chats.map(({ id }) => id)).toEqual(['c3', 'c1', 'c2'])
})

test('a comment that failed and is sent once more stands there once, beside a failed answer of the same voice', async () => {
  const post = new PostState(postBy('anna', 'p', { chats: [comment('c1')], totalChatCount: 1 }))
  const answers: Record<string, unknown> = { '/chat/add_media_ai_audio_chat': refusal }
  answerRequests(answers)
  await post.addMediaAIAudioChat(voice('phrase'), post.chats[0]!.chat)
  await post.addMediaAIAudioChat(voice('phrase'))
  expect(rowsOf(post)).toEqual(['phrase Failed', 'phrase Failed', 'c1 Sent'])
  answers['/chat/add_media_ai_audio_chat'] = json({ chat: comment('c2', 'me') })
  await post.addMediaAIAudioChat(voice('phrase'))
  expect(rowsOf(post)).toEqual(['c2 TempSent', 'phrase Failed', 'c1 Sent'])
})

test('a comment that a refresh brings before its own reply is listed once, and mentions only who is named', async () => {
  const post = new PostState(postBy('anna', 'p'))
  const sending = later()
  const asked = answerRequests({ '/chat/add_media_ai_audio_chat': sending.answer })
  const picked = new Map(Object.entries({ b: '本', c: '陈' }))
  const sent = post.addMediaAIAudioChat(voice('local', '@本 你看', picked))
  post.reload(postBy('anna', 'p', { chats: [comment('c1', 'me')], totalChatCount: 1 }))
  sending.give(json({ chat: comment('c1', 'me') }))
  await sent
  expect(rowsOf(post)).toEqual(['c1 Sent'])
  expect(asked[0]!.body.atUsers).toEqual({ b: '本' })
})

/** The server's copy of what is said here just now. */
const copyOf = (asrContent: string) =>
  Object.assign(comment('mine', 'me'), {
    audio: Audio.of({ id: 'mine', audioPath: 'mine', asrContent }),
    createdAt: nowInSeconds(),
  })

test('a comment that another screen has found counts a like once on both', async () => {
  const [feed, page] = [new PostState(postBy('anna', 'p')), new PostState(postBy('anna', 'p'))]
  answerRequests({
    '/chat/add_media_ai_audio_chat': HttpErrorResponse.unexpected,
    '/media/get_media': json({ media: postBy('anna', 'p') }),
  })
  await feed.addMediaAIAudioChat(voice('local', '真好看'))
  page.reload(postBy('anna', 'p', { chats: [copyOf('真好看')] }))
  for (const post of [feed, page]) post.applyLike(new ObjectLikeEvent('mine', ObjectType.MediaChat, true))
  expect([feed, page].map(({ chats }) => chats.map(({ chat }) => chat.likeCount))).toEqual([[1], [1]])
})

test.each([
  ['a refresh', async (post: PostState, media: Media) => post.reload(media)],
  // That of a post from the phone's store begins with the first ones.
  ['a page of comments', (post: PostState) => post.loadMoreChats()],
])(
  'a comment that %s brings before its own reply is lost isn’t marked as failed beside that',
  async (_, load) => {
    const post = new PostState(postBy('anna', 'p', { totalChatCount: 2 }))
    const media = postBy('anna', 'p', { chats: [copyOf('真好看'), comment('c1')], totalChatCount: 2 })
    const sending = later()
    answerRequests({
      '/chat/add_media_ai_audio_chat': sending.answer,
      '/media/get_media_chats': json({ chats: media.chats, lastScore: '', noMoreData: true }),
      '/media/get_media': json({ media }),
    })
    const sent = post.addMediaAIAudioChat(voice('local', '真好看'))
    await load(post, media)
    sending.give(HttpErrorResponse.unexpected)
    expect([await sent, rowsOf(post)]).toEqual([true, ['mine Sent', 'c1 Sent']])
  },
)

test.each([
  ['', () => {}, 'mine TempSent'],
  [', once the connection returns', () => eventBus.fire(new PushConnectedEvent()), 'mine TempSent'],
  [', once it is loaded anew', (feed: MediaListPageState) => feed.onRefresh(), 'mine Sent'],
] as const)(
  'a comment that arrived without a reply counts as sent%s, and leaves the composer',
  async (when, act, row) => {
    const feed = await feedOf(postBy('anna', 'p'))
    const media = postBy('anna', 'p', { chats: [copyOf('真好看')], totalChatCount: 1 })
    const answers: Record<string, unknown> = {}
    const reach = () =>
      Object.assign(answers, {
        '/media/get_media': json({ media }),
        '/media/get_friend_medias': json({ medias: [media], lastScore: '', noMoreData: true }),
      })
    answerRequests(answers)
    if (!when) reach()
    const draft = draftFor('post', 'p')
    await draft.sendOrKeep('真好看', () => feed.posts[0]!.addMediaAIAudioChat(voice('local', '真好看')))
    const until = when ? ['local Failed', '真好看'] : [row, '']
    expect([...rowsOf(feed.posts[0]!), draft.text]).toEqual(until)
    reach()
    await act(feed)
    await soon(() => expect([rowsOf(feed.posts[0]!), draft.text]).toEqual([[row], '']))
  },
)

test('of comments that say the same, no more count as sent than have arrived', async () => {
  const [post] = (await feedOf(postBy('anna', 'p'))).posts
  const first = copyOf('嗯')
  const second = Object.assign(copyOf('嗯'), { id: 'second' })
  const replies = [json({ chat: first }), HttpErrorResponse.unexpected, HttpErrorResponse.unexpected]
  const listed = [first]
  answerRequests({
    '/chat/add_media_ai_audio_chat': () => replies.shift(),
    '/media/get_media': () => json({ media: postBy('anna', 'p', { chats: listed }) }),
  })
  const say = (id: string) => post!.addMediaAIAudioChat(voice(id, '嗯'))
  expect([await say('one'), await say('two')]).toEqual([true, false])
  listed.unshift(second)
  expect(await say('three')).toBe(true)
  expect(rowsOf(post!)).toEqual(['second TempSent', 'two Failed', 'mine TempSent'])
})

test('a burst of messages looks for a failed comment once, and once more', async () => {
  const feed = await feedOf(postBy('anna', 'p'))
  const asked = answerRequests({ '/chat/add_media_ai_audio_chat': refusal, '/media/get_media': refusal })
  await feed.posts[0]!.addMediaAIAudioChat(voice('local'))
  await Promise.all(Array.from({ length: 9 }, () => feed.posts[0]!.findFailed()))
  expect(asked.slice(1).map(({ path }) => path)).toEqual(['/media/get_media', '/media/get_media'])
})

test.each([
  ['was read before it', { c1: 10 }, ['mine TempSent', 'c1 Sent']],
  ['lists it', { mine: 20, c1: 10 }, ['mine Sent', 'c1 Sent']],
  ['has only newer ones on its first page', { c2: 30 }, ['c2 Sent']],
])('an accepted comment keeps its place through a refresh that %s', async (_, listed, rows) => {
  const written = ([id, createdAt]: [string, number]) => Object.assign(comment(id), { createdAt })
  const post = new PostState(postBy('anna', 'p'))
  answerRequests({ '/chat/add_media_ai_audio_chat': json({ chat: written(['mine', 20]) }) })
  await post.addMediaAIAudioChat(voice('local'))
  post.reload(postBy('anna', 'p', { chats: Object.entries(listed).map(written) }))
  expect(rowsOf(post)).toEqual(rows)
})

const { Reply, Like, Collection, Withdraw, Copy, Delete } = EditMenuType

test.each([
  ['ben', '', ChatDataState.Sent, [Reply, Like, Collection]],
  ['me', '好', ChatDataState.TempSent, [Like, Collection, Withdraw, Copy]],
  ['me', '', ChatDataState.Sending, []],
  ['me', '', ChatDataState.Failed, [Delete]],
])('the menu of a comment by %s that says "%s" in state %i', (by, content, state, entries) => {
  expect(commentMenuOf(ChatData.message(comment('c', by, content), state))).toEqual(entries)
})

test('a like is asked for once however often it is tapped meanwhile, and a refused one is taken back', async () => {
  const [post] = (await feedOf(postBy('anna', 'p'))).posts
  const liking = later()
  const replies = [liking.answer, () => refusal]
  const asked = answerRequests({ '/chat/set_media_like': () => replies.shift()!() })
  const liked = postLike.toggle('p')
  await postLike.toggle('p')
  expect([postLike.isOn('p'), asked.length]).toEqual([true, 1])
  liking.give({})
  await liked
  await soon(() => expect(post!.media).toMatchObject({ totalLikeCount: 1, likeUsers: [{ id: 'me' }] }))
  // As when the post was loaded anew while the like was on its way.
  post!.applyLike(new ObjectLikeEvent('p', ObjectType.Media, true))
  expect(post!.media.totalLikeCount).toBe(1)

  await postLike.toggle('p')
  expect([postLike.isOn('p'), LikeCache.isLike('p', ObjectType.Media), said]).toEqual([true, true, ['不行']])
})

test('what only the server knows after a deletion and a like without a reply is shown once it is reached', async () => {
  vi.spyOn(appNavigator, 'show').mockResolvedValue(BottomMenuAction.DeleteMedia)
  const feed = await feedOf(postBy('me', 'gone'), postBy('anna', 'liked'))
  const answers: Record<string, unknown> = {}
  const asked = answerRequests(answers)
  await Promise.all([showPostMenu(feed.posts[0]!.media), postLike.toggle('liked')])
  const deletions = () => asked.filter(({ path }) => path === '/media/delete_media')
  await expect.poll(() => [deletions().length, said.length]).toEqual([2, 2])
  expect([idsOf(feed), postLike.isOn('liked')]).toEqual([['gone', 'liked'], false])

  answers['/media/get_media'] = new BaseResponse(6146, '动态已删除')
  const like = { objectType: ObjectType.Media, objectId: 'liked', createdAt: 1, updatedAt: 1, deletedAt: 0 }
  answers['/like/get_simple_likes'] = { likes: [like] }
  eventBus.fire(new PushConnectedEvent())
  await expect.poll(() => idsOf(feed)).toEqual(['liked'])
  await expect.poll(() => [postLike.isOn('liked'), feed.posts[0]!.media.totalLikeCount]).toEqual([true, 1])
})

test.each([
  ['lost, too', HttpErrorResponse.unexpected],
  ['a refusal, since the post has gone meanwhile', new BaseResponse(6050, '内容不存在，无法收藏')],
])('a heart and a star that the server’s lists have stay when the second reply is %s', async (_, second) => {
  const taken = { objectType: ObjectType.Media, objectId: 'p', createdAt: 1, updatedAt: 1, deletedAt: 0 }
  const change = () =>
    vi.fn<() => BaseResponse>().mockReturnValueOnce(HttpErrorResponse.unexpected).mockReturnValue(second)
  answerRequests({
    '/chat/set_media_like': change(),
    '/collection/add_collection': change(),
    '/like/get_simple_likes': { likes: [taken] },
    '/collection/get_simple_collections': { collections: [taken] },
  })
  await Promise.all([postLike.toggle('p'), postCollection.toggle('p')])
  expect([postLike.isOn('p'), postCollection.isOn('p'), said]).toEqual([true, true, []])
})

test('a heart and a star that have got there after all are drawn when the connection returns', async () => {
  answerRequests({})
  await Promise.all([postLike.toggle('p'), postCollection.toggle('p')])
  let drawn: boolean[] = []
  onTestFinished(watchPostMarks(() => (drawn = [postLike.isOn('p'), postCollection.isOn('p')])))
  const taken = { objectType: ObjectType.Media, objectId: 'p', createdAt: 1, updatedAt: 1, deletedAt: 0 }
  answerRequests({
    '/like/get_simple_likes': { likes: [taken] },
    '/collection/get_simple_collections': { collections: [taken] },
  })
  eventBus.fire(new PushConnectedEvent())
  await expect.poll(() => drawn).toEqual([true, true])
})

test('a like that is given while the feed is being loaded stays beside those that the feed brings', async () => {
  const feed = await feedOf(postBy('anna', 'p'))
  const page = later()
  // Read before the like, after another's.
  const read = postBy('anna', 'p', { likeUsers: [person('ben')], totalLikeCount: 1 })
  answerRequests({ '/media/get_friend_medias': page.answer, '/chat/set_media_like': {} })
  const refreshed = feed.onRefresh()
  await postLike.toggle('p')
  page.give(json({ medias: [read], lastScore: '', noMoreData: true }))
  await refreshed
  const { likeUsers, totalLikeCount } = feed.posts[0]!.media
  expect([likeUsers.map(({ id }) => id), totalLikeCount]).toEqual([['me', 'ben'], 2])
})

test('comments that don’t come are asked for again only after a moment, however the list is scrolled', async () => {
  const post = new PostState(postBy('anna', 'p', { totalChatCount: 1 }))
  const asked = answerRequests({ '/media/get_media_chats': refusal })
  vi.useFakeTimers()
  onTestFinished(() => void vi.useRealTimers())
  const scroll = () => {
    void post.loadMoreChats()
    return vi.advanceTimersByTimeAsync(400)
  }
  for (let times = 0; times < 5; times++) await scroll()
  expect(asked).toHaveLength(2)
})

test('a former friend’s posts go, and his comments stay only under the user’s own', async () => {
  const chats = [comment('c1', 'ben'), comment('c2', 'anna')]
  const feed = await feedOf(
    postBy('ben', 'his'),
    postBy('anna', 'hers', { chats, totalChatCount: 4 }),
    postBy('me', 'mine', { chats }),
  )
  eventBus.fire(new FriendModifyEvent(['ben']))
  await soon(() => expect(idsOf(feed)).toEqual(['hers', 'mine']))
  const next = [comment('c3', 'ben'), comment('c4', 'anna')]
  answerRequests({ '/media/get_media_chats': json({ chats: next, lastScore: '0', noMoreData: false }) })
  await feed.posts[0]!.loadMoreChats()
  expect(feed.posts.map(rowsOf)).toEqual([
    ['c2 Sent', 'c4 Sent'],
    ['c1 Sent', 'c2 Sent'],
  ])
  expect(feed.posts[0]!.hasMoreChats).toBe(false)
})

test('the feed follows a new name, and is empty once its last post is deleted', async () => {
  const feed = await feedOf(
    postBy('me', 'p', { likeUsers: [person('me')], chats: [comment('c', 'me')] }),
    postBy('anna', 'gone', { deletedAt: 1 }),
  )
  eventBus.fire(new UpdateUserInfoEvent(User.of({ id: 'me', name: '新' })))
  const renamed = { name: '新' }
  await soon(() =>
    expect(feed.posts).toMatchObject([
      { media: { user: renamed, likeUsers: [renamed], chats: [{ sender: renamed }] } },
    ]),
  )
  eventBus.fire(new DeleteMediaEvent('p'))
  await soon(() => expect([feed.posts, feed.refreshState]).toEqual([[], RefreshState.Empty]))
})

const send = async () => true
const answer = { mediaId: 'p', chatId: 'c', replyUser: person('ben'), send }
const deleted = (id: string) => new DeleteMediaEvent(id)
const withdrawn = (id: string) => new NewWithdrawChatEvent([id])

test.each([
  ['that comments', 'the post is deleted', () => showSendActionDialog('p', send), deleted('q'), deleted('p')],
  ['that answers', 'the post is deleted', () => showReplyActionDialog(answer), deleted('q'), deleted('p')],
  ['that answers', 'the comment goes', () => showReplyActionDialog(answer), withdrawn('d'), withdrawn('c')],
])('the bar %s closes when %s', async (_bar, _when, open, other, own) => {
  const closed = vi.fn<(result: unknown) => void>()
  void open().then(closed)
  eventBus.fire(other)
  await eventsDelivered()
  expect(closed).not.toHaveBeenCalled()
  eventBus.fire(own)
  await soon(() => expect(closed).toHaveBeenCalledWith(undefined))
})

test('whoever has renamed himself is known by his newest post; a feed that tells nothing new of people is no news', async () => {
  await UserCache.insertOrUpdateSimpleUsers([person('ben'), person('anna')])
  const told: string[] = []
  onTestFinished(eventBus.on(UpdateUserInfoEvent, ({ user }) => void told.push(user.name)))
  const user = SimpleUser.of({ id: 'ben', name: '小本' })
  const feed = await feedOf(postBy('anna', 'hers'), postBy('ben', 'new', { user }), postBy('ben', 'old'))
  await soon(() => expect(told).toEqual(['小本']))
  await feed.onRefresh()
  await eventsDelivered()
  expect([told, (await UserCache.queryUser('ben'))?.name]).toEqual([['小本'], '小本'])
})

test('nor does an older page of the feed bring a former name back', async () => {
  const pages: Record<string, object> = {
    '': {
      medias: [postBy('ben', 'new', { user: SimpleUser.of({ id: 'ben', name: '小本' }) })],
      lastScore: '1',
    },
    1: { medias: [postBy('ben', 'old')], lastScore: '2', noMoreData: true },
  }
  answerRequests({ '/media/get_friend_medias': ({ lastScore }: JsonMap) => json(pages[String(lastScore)]!) })
  const feed = startScreen(new MediaListPageState(), undefined)
  await feed.onRefresh()
  await feed.onLoading()
  await eventsDelivered()
  expect([idsOf(feed), (await UserCache.queryUser('ben'))?.name]).toEqual([['new', 'old'], '小本'])
})

test.each([
  ['a friend who leaves', 0],
  ['nobody, since they are deleted', 1],
])('behind a first page of posts by %s, the feed goes on to those of others', async (_, deletedAt) => {
  const pages: Record<string, object> = {
    '': { medias: [postBy('ben', 'first', { deletedAt })], lastScore: '1' },
    1: { medias: [], lastScore: '2' },
    2: { medias: [postBy('anna', 'behind')], lastScore: '3', noMoreData: true },
  }
  answerRequests({
    '/media/get_friend_medias': ({ lastScore }: { lastScore: string }) => json(pages[lastScore]!),
  })
  const feed = startScreen(new MediaListPageState(), undefined)
  await feed.onRefresh()
  eventBus.fire(new FriendModifyEvent(['ben']))
  await soon(() => expect([idsOf(feed), feed.refreshState]).toEqual([['behind'], RefreshState.Visible]))
})

test('what the user takes back on a post’s page leaves the feed, also while that is being refreshed', async () => {
  const medias = [postBy('me', 'gone'), postBy('me', 'kept', { chats: [comment('c', 'me')] })]
  const feed = await feedOf(...medias)
  const refreshing = later()
  answerRequests({
    '/media/get_friend_medias': refreshing.answer,
    '/media/get_media': json({ media: medias[1]! }),
    '/media/delete_media': {},
    '/chat/withdraw_media_chat': {},
  })
  const detail = startScreen(new MediaDetailPageState(), { mediaId: 'kept', albumIndex: 0 })
  await detail.onRefresh()
  await detail.post!.withdrawMediaChat(detail.post!.chats[0]!)
  await soon(() => expect(feed.posts[1]!.chats[0]!.chat.chatType).toBe(ChatType.Withdraw))

  const refreshed = feed.onRefresh()
  vi.spyOn(appNavigator, 'show').mockResolvedValue(BottomMenuAction.DeleteMedia)
  await showPostMenu(medias[0]!)
  await soon(() => expect(idsOf(feed)).toEqual(['kept']))
  refreshing.give(json({ medias, lastScore: '', noMoreData: true }))
  await refreshed
  expect(idsOf(feed)).toEqual(['kept'])
})

test.each([
  [1000, RefreshState.Network],
  [1001, RefreshState.ServerError],
  [6299, RefreshState.UserFrozen],
])('the stored first page stays when the server fails with %i', async (code, refreshState) => {
  await MediaCache.insertMedias([postBy('anna', 'stored')])
  answerRequests({ '/media/get_friend_medias': new BaseResponse(code, '') })
  const feed = startScreen(new MediaListPageState(), undefined)
  await feed.onRefresh()
  await soon(() => expect([idsOf(feed), feed.refreshState]).toEqual([['stored'], refreshState]))
})

test.each([
  [new BaseResponse(6136, ''), MediaState.NoPermission],
  [new BaseResponse(6146, ''), MediaState.Deleted],
  [new BaseResponse(6297, ''), MediaState.MediaUserFrozen],
  [new BaseResponse(6298, ''), MediaState.MediaUserLogout],
  [new BaseResponse(1000, ''), MediaState.Network],
  [refusal, MediaState.UnKnow],
  [json({ media: postBy('anna', 'p', { deletedAt: 1 }) }), MediaState.Deleted],
])('a post’s page says why it shows no post (%#)', async (answer, mediaState) => {
  answerRequests({ '/media/get_media': answer })
  const detail = startScreen(new MediaDetailPageState(), { mediaId: 'p', albumIndex: 0 })
  await detail.onRefresh()
  expect([detail.mediaState, detail.post]).toEqual([mediaState, undefined])
})

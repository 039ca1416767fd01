import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { DatabaseManager } from '../../../cache/database_manager'
import { MediaCache } from '../../../cache/posts/media_cache'
import { eventBus } from '../../../eventbus/event_bus'
import {
  DeleteMediaEvent,
  NewWithdrawChatEvent,
  ObjectLikeEvent,
  UpdateMediaPermissionEvent,
} from '../../../eventbus/events'
import { Audio } from '../../../model/audio'
import { Chat, Media } from '../../../model/chat'
import { ChatDataState } from '../../../model/chat_data'
import { ChatType } from '../../../model/enum/chat_type'
import { MediaPermissionType, ObjectType } from '../../../model/enum/enums'
import type { JsonMap } from '../../../model/json'
import { SimpleUser } from '../../../model/user'
import { spokenVoice } from '../../../model/voice'
import { HttpErrorResponse } from '../../../net/network'
import { BaseResponse } from '../../../net/response/base_response'
import { answerRequests, signIn } from '../../../testing/account'
import { play } from '../../../testing/clock'
import { ListeningPhone, pass } from '../../../testing/listening_phone'
import { hearMessages } from '../../../testing/messages'
import * as sentCard from '../../../widget/player/send_audio_dialog'
import { MediaPlayerPageState } from './media_player_page_state'
import { postGroupOf } from './post_items'
import { newer, older } from './post_window'

const olderPosts = '/media/get_previous_friend_medias'
const newerPosts = '/media/get_latest_friend_medias'
const commentPages = '/media/get_media_chats'

const person = (id: string) => SimpleUser.of({ id, name: id })
const post = (id: string, parts: Partial<Media> = {}) =>
  Media.of({ id, user: person('A'), content: id, ...parts })
const comment = (id: string, by = 'B', to = 'A', parts: Partial<Chat> = {}) =>
  Chat.of({ id, sender: person(by), chatUser: person(to), content: id, ...parts })
const json = (value: object) => JSON.parse(JSON.stringify(value)) as JsonMap
const postsReply = (medias: Media[], noMoreData = true) => json({ medias, lastScore: '', noMoreData })
const commentsReply = (chats: Chat[], lastScore = '') => json({ chats, lastScore, noMoreData: !lastScore })

let phone: ListeningPhone
let screen: MediaPlayerPageState | undefined
let answers: Record<string, unknown>
let asked: ReturnType<typeof answerRequests>

beforeEach(async () => {
  await DatabaseManager.clean()
  phone = await ListeningPhone.start()
  await signIn('me')
  answers = { [olderPosts]: postsReply([]), [newerPosts]: postsReply([]), [commentPages]: commentsReply([]) }
  asked = answerRequests(answers)
})
afterEach(() => {
  screen?.end()
  vi.useRealTimers()
  vi.restoreAllMocks()
})

async function open(media: Media, isFromFriend = true) {
  screen = new MediaPlayerPageState().start({ media, isFromFriend })
  await pass(300)
  return screen
}

/** Holds back the replies to that path until the test gives one. */
function holdBack(path: string) {
  let give!: (answer: unknown) => void
  const answer = new Promise(resolve => (give = resolve))
  answers[path] = () => answer
  return give
}

/** Without the summaries. */
const heard = () => phone.heard.filter(sound => !/发[布送]了/.test(sound))

test('a post is played from its summary to its comments, which are cut where sender or addressee changes', () => {
  const audio = Audio.of({ audioPath: 'voice' })
  const picture = { largePath: 'l', mediumPath: 'm', thumbnailPath: 't' }
  const likes = { likeUsers: [person('B'), person('me')], totalLikeCount: 5 }
  const { items } = postGroupOf(post('p', { audio, albumPaths: [picture, picture], ...likes }), [
    comment('1'),
    comment('withdrawn', 'C', 'A', { chatType: ChatType.Withdraw }),
    comment('2', 'B', 'A', { audio, content: '' }),
    comment('3', 'B', 'C'),
    comment('deleted', 'C', 'A', { audio, deletedAt: 1 }),
    comment('4', 'me'),
  ])
  expect(items.map(item => (item.type === 'text' ? item.text : `(${item.type})`))).toEqual([
    'A发布了1段文字1条语音和2张图片',
    '(voice)',
    'p',
    '(media)',
    'B、你等2位好友点赞了动态',
    'B发送了1条语音和1段文字',
    '1',
    '(voice)',
    'B回复了C1段文字',
    '3',
    '你发送了1段文字',
    '4',
  ])
  expect(new Set(items.map(({ key }) => key)).size).toBe(items.length)
})

test.each([
  [true, olderPosts, {}],
  [false, '/media/get_previous_user_medias', { mediaUserId: 'A' }],
])('it pages on to the oldest post and pauses there (of friends: %s)', async (isFromFriend, path, whose) => {
  answers[path] = ({ mediaId }: JsonMap) =>
    mediaId === 'a' ? postsReply([post('gone', { deletedAt: 1 }), post('b')], false) : postsReply([post('c')])
  const screen = await open(post('a'), isFromFriend)
  await phone.playToEnd()
  expect(heard()).toEqual(['a', 'b', 'c'])
  expect([screen.player.isPlaying, screen.canSkip(older), screen.canSkip(newer)]).toEqual([
    false,
    false,
    true,
  ])
  expect(asked.filter(request => request.path === path).map(({ body }) => body)).toEqual(
    ['a', 'b'].map(mediaId => ({ ...whose, mediaId, size: 5 })),
  )
})

test('a post that ends while its neighbours are being loaded is followed by them', async () => {
  const give = holdBack(olderPosts)
  await open(post('a'))
  await phone.playToEnd()
  give(postsReply([post('b')]))
  await phone.playToEnd()
  expect(heard()).toEqual(['a', 'b'])
})

test('newer posts that could not be loaded are asked for again when the user goes back', async () => {
  answers[newerPosts] = HttpErrorResponse.network
  const screen = await open(post('c'))
  expect(screen.canSkip(newer)).toBe(true)
  answers[newerPosts] = postsReply([post('a'), post('b')])
  screen.player.skip(newer)
  await pass(300)
  expect(screen.media.id).toBe('b')
})

test('every page of comments is played before the next post, even behind a page that is all withdrawn', async () => {
  const pages: Record<string, JsonMap> = {
    '': commentsReply([comment('1')], 'second'),
    second: commentsReply([comment('2', 'B', 'A', { chatType: ChatType.Withdraw })], 'third'),
    third: commentsReply([comment('3'), comment('4')]),
  }
  answers[commentPages] = ({ mediaId, lastScore }: JsonMap) =>
    mediaId === 'a' ? pages[lastScore as string] : commentsReply([])
  answers[olderPosts] = postsReply([post('b')])
  await open(post('a'))
  await phone.playToEnd()
  expect(heard()).toEqual(['a', '1', '3', '4', 'b'])
})

test('a server that repeats its comments isn’t asked without end', async () => {
  const last = 20
  answers[commentPages] = () =>
    asked.length < last ? commentsReply([comment('1')], 'the same place') : new Promise(() => {})
  await open(post('a'))
  await phone.playToEnd()
  expect(heard()).toEqual(['a', '1'])
  expect(asked.length).toBeLessThan(last)
})

test('a skip waits for no comments, and those that come late leave the next post’s alone', async () => {
  const give = holdBack(commentPages)
  answers[olderPosts] = postsReply([post('b')])
  const { player } = await open(post('a'))
  answers[commentPages] = commentsReply([comment('on b'), comment('withdrawn')])
  player.skip(older)
  await pass(300)
  give(commentsReply([comment('on a')]))
  eventBus.fire(new NewWithdrawChatEvent(['withdrawn']))
  await phone.playToEnd()
  expect(heard()).toEqual(['b', 'on b'])
})

test('a first like is played and a new visibility known, while the feed’s own post stays untouched', async () => {
  const ofFeed = post('a', { chats: [comment('in the feed')], lastChatScore: 'cursor' })
  const before = json(ofFeed)
  answers[commentPages] = commentsReply([comment('1')])
  const screen = await open(ofFeed)
  eventBus.fire(new ObjectLikeEvent('a', ObjectType.Media, true))
  eventBus.fire(new UpdateMediaPermissionEvent('a', MediaPermissionType.SelfReadable))
  await phone.playToEnd()
  expect(heard()).toEqual(['a', '你点赞了动态', '1'])
  expect(screen.media.permissionType).toBe(MediaPermissionType.SelfReadable)
  expect(json(ofFeed)).toEqual(before)
})

test('deleted posts are left, and the player goes with the last one', async () => {
  answers[olderPosts] = postsReply([post('b'), post('c')])
  const screen = await open(post('a'))
  const pop = vi.spyOn(screen, 'pop')
  for (const id of ['b', 'a']) eventBus.fire(new DeleteMediaEvent(id))
  await pass(0)
  expect([screen.media.id, pop.mock.calls.length]).toEqual(['c', 0])
  eventBus.fire(new DeleteMediaEvent('c'))
  await pass(0)
  expect(pop).toHaveBeenCalled()
})

test('posts lie behind whole pages of deleted ones, and a server that repeats such a page isn’t asked without end', async () => {
  const pages = new Map([
    ['a', post('gone', { deletedAt: 1 })],
    ['gone', post('b')],
    ['b', post('gone too', { deletedAt: 1 })],
    ['gone too', post('gone too', { deletedAt: 1 })],
  ])
  answers[olderPosts] = ({ mediaId }: JsonMap) => postsReply([pages.get(mediaId as string)!], false)
  await open(post('a'))
  await phone.playToEnd()
  expect(heard()).toEqual(['a', 'b'])
})

test('a post that is taken back while its page is on its way is not played', async () => {
  const answer = holdBack(olderPosts)
  await open(post('a'))
  await play(MediaCache.deleteMedia('b'))
  answer(postsReply([post('b'), post('c')]))
  await phone.playToEnd()
  expect(heard()).toEqual(['a', 'c'])
})

test.each([
  [HttpErrorResponse.network, '似乎与网络断开了，发送语音评论失败'],
  [new BaseResponse(6000, '不行'), '不行'],
])('a comment that is not taken is marked so, and not played (%#)', async (reply, text) => {
  const said = hearMessages()
  const shown = vi.spyOn(sentCard, 'showSendAudioDialog').mockResolvedValue()
  answers['/chat/add_media_ai_audio_chat'] = reply
  const screen = await open(post('a'))
  await screen.addMediaAIAudioChat(screen.media, spokenVoice('job', phone.voice('mine'), new Map()))
  await phone.playToEnd()
  expect([shown.mock.calls[0]![1].state, said, heard()]).toEqual([ChatDataState.Failed, [text], ['a']])
})

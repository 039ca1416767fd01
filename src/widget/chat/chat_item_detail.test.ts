import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { CollectionCache } from '../../cache/posts/collection_cache'
import { LikeCache } from '../../cache/posts/like_cache'
import { eventBus } from '../../eventbus/event_bus'
import { NewWithdrawChatEvent, ObjectLikeEvent, PushConnectedEvent } from '../../eventbus/events'
import { AudioPlayerManager } from '../../manager/sound/audio_player_manager'
import { TtsManager } from '../../manager/sound/tts_manager'
import { ChatData } from '../../model/chat_data'
import { ChatType } from '../../model/enum/chat_type'
import { EditMenuType, MenuSourceType } from '../../model/enum/edit_menu_type'
import { ObjectType } from '../../model/enum/enums'
import { appNavigator } from '../../navigation/navigator'
import { BaseResponse } from '../../net/response/base_response'
import { HttpErrorResponse } from '../../net/network'
import { answerRequests, newPhone, signIn } from '../../testing/account'
import { delivered } from '../../testing/delivery'
import { hearMessages } from '../../testing/messages'
import { posts, sampleMessage, session, voice } from '../../testing/sample_messages'
import { ChatItemDetailDialogState, type DetailSubject } from './chat_item_detail_state'
import { TtsChatControlState } from './tts_chat_control'

const { Like, Collection } = EditMenuType
const refusal = new BaseResponse(6138, '作者仅允许好友互动')
let said: string[]

beforeEach(async () => {
  await newPhone()
  await signIn('me')
  LikeCache.clean()
  CollectionCache.clean()
  said = hearMessages()
})
afterEach(() => void vi.restoreAllMocks())

const media = posts.album
const postText: DetailSubject = { menuSource: MenuSourceType.MediaContent, media }
const chatData = ChatData.message(sampleMessage(ChatType.Text, { id: 'message' }))

function open(subject: DetailSubject) {
  const dialog = new ChatItemDetailDialogState()
  return dialog.start({ subject, menuTypes: [], itemTop: 0 }, () => dialog.end())
}

test('a message that is recalled closes its card, which offers nothing any more', async () => {
  const dialog = open({ menuSource: MenuSourceType.Chat, session, chatData })
  eventBus.fire(new NewWithdrawChatEvent(['another']))
  await delivered()
  expect(dialog.phase).toBe('open')
  eventBus.fire(new NewWithdrawChatEvent(['another', 'message']))
  await delivered()
  await dialog.select(EditMenuType.Copy)
  expect([dialog.phase, dialog.mounted]).toEqual(['closing', true])
})

test.each<[DetailSubject, number, string]>([
  [{ menuSource: MenuSourceType.Chat, session, chatData }, 3, 'message'],
  [{ menuSource: MenuSourceType.MediaChat, media, chatData }, 2, 'message'],
  [{ menuSource: MenuSourceType.MediaAudio, media }, 4, 'post'],
  [{ menuSource: MenuSourceType.MediaVideo, media }, 7, 'post'],
  [{ menuSource: MenuSourceType.MediaAlbum, media, albumIndex: 2 }, 8, 'post#2'],
  [postText, 9, 'post'],
])('source %# is collected, and taken out again', async (subject, objectType, objectId) => {
  const asked = answerRequests({ '/collection/add_collection': {}, '/collection/delete_collection': {} })
  await open(subject).select(Collection)
  expect(open(subject).isDone(Collection)).toBe(true)
  await open(subject).select(Collection)
  expect(open(subject).isDone(Collection)).toBe(false)
  expect(asked).toEqual([
    { path: '/collection/add_collection', body: { objectType, objectId } },
    { path: '/collection/delete_collection', body: { objectType, objectId } },
  ])
  expect(said).toEqual(['已收藏', '已取消收藏'])
})

test('what the server refuses is not collected', async () => {
  answerRequests({ '/collection/add_collection': refusal })
  await open(postText).select(Collection)
  expect([open(postText).isDone(Collection), said]).toEqual([false, [refusal.msg]])
})

/** Likes the post's text; the server refuses when the returned function is called. */
async function likeInVain() {
  const told: boolean[] = []
  onTestFinished(eventBus.on(ObjectLikeEvent, ({ isLike }) => told.push(isLike)))
  let answer: (reply: BaseResponse) => void
  answerRequests({ '/like/add_like': () => new Promise(resolve => (answer = resolve)) })
  const liking = open(postText).select(Like)
  await expect.poll(() => told).toEqual([true])
  return async () => {
    answer(refusal)
    await liking
    await delivered()
    return told
  }
}

test('a like shows before the reply, and is undone by a refusal', async () => {
  const refuse = await likeInVain()
  expect(open(postText).isDone(Like)).toBe(true)
  expect(await refuse()).toEqual([true, false])
  expect([LikeCache.isLike('post', ObjectType.MediaContent), said]).toEqual([false, [refusal.msg]])
})

test('a like that is given again after a lost reply counts once', async () => {
  let count = 0
  onTestFinished(eventBus.on(ObjectLikeEvent, ({ isLike }) => void (count += isLike ? 1 : -1)))
  answerRequests({})
  await open(postText).select(Like)
  const likes = [{ objectType: ObjectType.MediaContent, objectId: 'post', createdAt: 1 }]
  const asked = answerRequests({ '/like/add_like': {}, '/like/get_simple_likes': { likes } })
  await open(postText).select(Like)
  eventBus.fire(new PushConnectedEvent())
  await expect.poll(() => asked.map(({ path }) => path)).toContain('/like/get_simple_likes')
  await delivered()
  expect([open(postText).isDone(Like), count]).toEqual([true, 1])
})

test('a like stays though the server’s list was asked for before it got there', async () => {
  const lost = HttpErrorResponse.unexpected
  answerRequests({
    '/like/get_simple_likes': { likes: [] },
    '/like/add_like': async () => {
      await LikeCache.isDone(lost, 'another', ObjectType.MediaContent, true)
      return {}
    },
  })
  await open(postText).select(Like)
  expect(open(postText).isDone(Like)).toBe(true)
})

test('a like that is taken back before either tap was answered leaves no heart when both are refused', async () => {
  const replies: ((reply: BaseResponse) => void)[] = []
  const refuseLater = () => new Promise<BaseResponse>(resolve => replies.push(resolve))
  answerRequests({ '/like/add_like': refuseLater, '/like/delete_like': refuseLater })
  const liking = open(postText).select(Like)
  await expect.poll(() => LikeCache.isLike('post', ObjectType.MediaContent)).toBe(true)
  const takingBack = open(postText).select(Like)
  for (const index of [0, 1]) {
    await expect.poll(() => replies.length).toBe(index + 1)
    replies[index]!(refusal)
  }
  await Promise.all([liking, takingBack])
  expect(open(postText).isDone(Like)).toBe(false)
})

test('a refusal for the last account does nothing to the next', async () => {
  const refuse = await likeInVain()
  await signIn('next')
  expect([await refuse(), said]).toEqual([[true], []])
})

test('a comment is played with its post; a player that fails to open leaves no card behind', async () => {
  const replace = vi.spyOn(appNavigator, 'pushReplacement').mockResolvedValue(undefined)
  const dialog = open({ menuSource: MenuSourceType.MediaChat, media, chatData })
  await dialog.didExpand()
  expect(replace).toHaveBeenCalledWith(dialog, '/mediaPlayer', { media, isFromFriend: true })
  expect(dialog.mounted).toBe(false)
})

function speechControl() {
  const synthesise = vi.spyOn(TtsManager, 'startTextToAudio').mockResolvedValue('/m1tts.wav')
  vi.spyOn(AudioPlayerManager, 'generateAudioData').mockResolvedValue(voice())
  vi.spyOn(AudioPlayerManager, 'stop').mockReturnValue()
  const play = vi.spyOn(AudioPlayerManager, 'play').mockReturnValue()
  const args = { id: 'm1tts', text: '@张三快来', atUsers: new Map([['zhang', '张三']]) }
  return { control: new TtsChatControlState().start(args), synthesise, play }
}

test('a text is read once for two quick taps, and can be tried again after a failure', async () => {
  const { control, synthesise, play } = speechControl()
  synthesise.mockRejectedValueOnce(new Error('no voice'))
  await expect(control.startTextToSpeech()).rejects.toThrow()
  expect(said).toEqual(['语音生成失败，请重试'])

  synthesise.mockClear()
  await Promise.all([control.startTextToSpeech(), control.startTextToSpeech()])
  expect(synthesise.mock.calls).toEqual([['m1tts', '提到张三，快来']])
  expect(play.mock.calls).toEqual([['m1tts', '/m1tts.wav']])
})

test('nothing is heard of a text whose dialog has closed meanwhile', async () => {
  const { control, play } = speechControl()
  const speaking = control.startTextToSpeech()
  control.end()
  await speaking
  expect(play).not.toHaveBeenCalled()
})

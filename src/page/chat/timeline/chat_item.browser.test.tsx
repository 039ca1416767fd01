import { render } from 'preact'
import { afterEach, beforeAll, expect, test, vi } from 'vitest'
import { eventBus } from '../../../eventbus/event_bus'
import { AudioStateChangeEvent, ChatEvent } from '../../../eventbus/events'
import { AudioPlayerManager } from '../../../manager/sound/audio_player_manager'
import { account } from '../../../model/account'
import type { Chat } from '../../../model/chat'
import { ChatData, ChatDataState, ChatTipsType } from '../../../model/chat_data'
import { allChatTypes, ChatType } from '../../../model/enum/chat_type'
import { SessionType } from '../../../model/enum/enums'
import { appNavigator } from '../../../navigation/navigator'
import { HttpErrorResponse, Network } from '../../../net/network'
import type { BaseResponse } from '../../../net/response/base_response'
import { startBrowserApp } from '../../../testing/browser_app'
import { me, picture, posts, sampleMessage, session, voice } from '../../../testing/sample_messages'
import { toUnits } from '../../../widget/screen'
import '../../../widget/styles.css'
import { ChatItem } from './chat_item'
import { chatItemHeight } from './chat_item_height'

const app = Object.assign(document.createElement('div'), { id: 'app' })

beforeAll(async () => {
  await startBrowserApp('rows@example.com')
  document.body.append(app)
})
afterEach(() => {
  render(null, app)
  vi.restoreAllMocks()
})

const message = (type: ChatType, parts?: Partial<Chat>, state = ChatDataState.Sent) =>
  ChatData.message(sampleMessage(type, parts), state, false)
const draw = (chatData: ChatData, props?: Partial<ChatItem['props']>) =>
  render(<ChatItem session={session} chatData={chatData} {...props} />, app)
const labelled = (label: string) => app.querySelector<HTMLElement>(`[aria-label^="${label}"]`)
/** Components begin to listen after the frame in which they appear. */
const settled = () => new Promise(resolve => requestAnimationFrame(() => setTimeout(resolve, 50)))

test('every row comes out as high as it was reckoned', () => {
  account.userRemarks.set('zhang', '一个很长很长的备注名字')
  const long = '很长的一段话[哈哈]，with some words in it。'.repeat(5)
  const variants: Partial<Chat>[] = [{}, { sender: me() }, { sessionType: SessionType.Group }]
  const rows = [
    ...variants.flatMap(parts => allChatTypes.map(type => message(type, parts))),
    ...['', 'a\n\nb\n', long].flatMap(content => [
      message(ChatType.Text, { content }),
      message(ChatType.System, { content }),
      message(ChatType.SetChatGroupAnnouncement, { content }),
      message(ChatType.Audio, { audio: voice(content) }),
    ]),
    message(ChatType.Audio, { deletedAt: 1 }),
    message(ChatType.Image, { image: picture(1000, 100) }),
    message(ChatType.Image, { image: undefined }),
    message(ChatType.MediaLike, { media: posts.text }),
    message(ChatType.MediaAudioLike, { media: posts.text }),
    ChatData.tips(ChatTipsType.NewDataPosition, '以下为新消息'),
    ChatData.time(1),
  ]
  const misfits = rows.flatMap(row => {
    draw(row)
    const drawn = toUnits(app.firstElementChild!.getBoundingClientRect().height)
    const reckoned = chatItemHeight(session, row)
    return Math.abs(drawn - reckoned) < 0.5 ? [] : [[ChatType[row.chat!.chatType], drawn, reckoned]]
  })
  account.userRemarks.clear()
  expect(misfits).toEqual([])
})

test.each<[string, ChatType, Partial<Chat>, number]>([
  ['a wide picture', ChatType.Image, { image: picture(300, 150) }, 105],
  [
    'a tall one in a group',
    ChatType.Image,
    { image: picture(100, 300), sessionType: SessionType.Group },
    200,
  ],
  ['a picture of unknown size', ChatType.Image, { image: picture(0, 0) }, 180],
  ['a line of text', ChatType.Text, { content: '好[哈哈]' }, 85.2],
  ['a like of pictures', ChatType.MediaLike, {}, 139],
  ['a kind from the future', 37 as ChatType, {}, 49.6],
])('%s has its height', (_, type, parts, height) => {
  expect(chatItemHeight(session, message(type, parts))).toBeCloseTo(height, 0)
})

test('a row is drawn again only when it would look different, and still calls its newest callbacks', () => {
  const row = message(ChatType.Text)
  const drawings = vi.spyOn(ChatItem.prototype, 'render')
  const [stale, fresh] = [vi.fn<() => void>(), vi.fn<() => void>()]
  draw(row, { isMultiple: true, onSelected: stale })
  draw(row, { isMultiple: true, onSelected: fresh })
  labelled('选择消息')!.click()
  expect([drawings, stale, fresh].map(({ mock }) => mock.calls.length)).toEqual([1, 0, 1])

  row.chat.chatType = ChatType.Withdraw
  draw(row, { isMultiple: true })
  expect(app.textContent).toBe('李小雨撤回了一条消息')
})

test('a picture shows its upload, and opens only once it is sent', async () => {
  const push = vi.spyOn(appNavigator, 'push').mockResolvedValue(undefined)
  const row = message(ChatType.Image, { sender: me() }, ChatDataState.Sending)
  draw(row)
  row.imageUploadProgress = 100
  eventBus.fire(new ChatEvent(row.chat.id, row))
  await expect.poll(() => labelled('正在上传')?.ariaValueNow).toBe('99')
  labelled('图片')!.click()
  expect(push).not.toHaveBeenCalled()

  eventBus.fire(new ChatEvent('another', message(ChatType.Text)))
  eventBus.fire(new ChatEvent(row.chat.id, message(ChatType.Image, { sender: me(), expiration: -1 })))
  await expect.poll(() => labelled('正在上传')).toBeNull()
  labelled('图片')!.click()
  const expired = expect.objectContaining({ imageErrorResponse: HttpErrorResponse.ossFileExpired })
  expect(push).toHaveBeenCalledWith('/imageDetail', expired)
})

test('the dot of a voice goes when that voice is heard', async () => {
  const row = message(ChatType.Audio)
  draw(row)
  await settled()
  eventBus.fire(new AudioStateChangeEvent('anotherchat', false))
  expect([row.isPlayed, labelled('未播放') !== null]).toEqual([false, true])
  eventBus.fire(new AudioStateChangeEvent(`${row.chat.id}chat`, false))
  await expect.poll(() => labelled('未播放')).toBeNull()
  expect(row.isPlayed).toBe(true)
})

test("a voice goes on playing when its message gets the server's id", async () => {
  const row = message(ChatType.Audio, { sender: me() }, ChatDataState.Sending)
  draw(row)
  await settled()
  AudioPlayerManager.currentAudioId = `${row.chat.id}chat`
  const sent = message(ChatType.Audio, { sender: me() })
  draw(sent)
  await settled()
  expect(AudioPlayerManager.currentAudioId).toBe(`${sent.chat.id}chat`)
  expect(labelled('语音')!.ariaPressed).toBe('true')
})

test("a voice that is tapped just before its message gets the server's id is heard all the same", async () => {
  let arrive = () => {}
  const fetching = new Promise<BaseResponse>(resolve => (arrive = () => resolve(HttpErrorResponse.success)))
  const download = vi.spyOn(Network, 'download').mockReturnValue(fetching)
  const play = vi.spyOn(AudioPlayerManager, 'playWithPosition').mockReturnValue()
  const [row, sent] = [ChatDataState.Sending, ChatDataState.Sent].map(state =>
    Object.assign(message(ChatType.Audio, { sender: me() }, state), { rowId: 7 }),
  )
  draw(row!)
  await settled()
  labelled('语音')!.click()
  await expect.poll(() => download.mock.calls).toHaveLength(1)
  draw(sent!)
  await settled()
  arrive()
  await expect.poll(() => play.mock.calls[0]?.[0]).toBe(`${sent!.chat!.id}chat`)
})

import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { eventBus } from '../../eventbus/event_bus'
import { SelectedPicturesEvent } from '../../eventbus/events'
import type { MemoryPhone } from '../../host/memory/memory_phone'
import { AudioPlayerManager } from '../../manager/sound/audio_player_manager'
import { Audio } from '../../model/audio'
import { PageType } from '../../model/enum/app_state'
import { AudioType, MediaPermissionType } from '../../model/enum/enums'
import { spokenVoice } from '../../model/voice'
import { appNavigator } from '../../navigation/navigator'
import { HttpErrorResponse } from '../../net/network'
import { BaseResponse } from '../../net/response/base_response'
import { answerRequests, newPhone, signIn } from '../../testing/account'
import { hearMessages } from '../../testing/messages'
import { soon } from '../../testing/waiting'
import { exists } from '../../utils/files'
import * as photoOpeners from '../../widget/pictures/photo_openers'
import { AddMediaPageState } from './add_media_page_state'
import { MediaPermissionPageState } from './media_permission_page_state'
import { type PostDraft, UploadMediaDialogState } from './upload_media_dialog_state'

const grantPath = '/user/get_publish_permission'
const postPath = '/media/add_ai_media'
const grant = { basePath: 'base', requestId: 'leave', token: {} }
const picked = new Map(Object.entries({ u1: '张三', u2: '李四' }))
const voice = spokenVoice('job', Audio.of({ asrContent: '@张三 你看' }), picked)
const video = { videoPath: '/support/video', coverPath: '/support/cover' }
const refusal = new BaseResponse(6000, '不行')

let phone: MemoryPhone
let said: string[]
const put = vi.fn<() => unknown>()
const cancelPut = vi.fn<() => void>()

beforeEach(async () => {
  phone = await newPhone()
  await signIn('me')
  said = hearMessages()
  for (const path of Object.values(video)) await phone.files.write(path, new Blob(['bytes']))
  const measured = { duration: 1, size: 5, width: 2, height: 2, frameCount: 1 }
  phone.methods.set('quorbel/oss getVideoInfo', () => measured)
  phone.methods.set('quorbel/oss putMedia', put.mockReset().mockReturnValue(true))
  phone.methods.set('quorbel/oss cancelPutMedia', cancelPut.mockReset())
})
afterEach(() => vi.restoreAllMocks())

function publish(draft: PostDraft, answers: Record<string, unknown> = {}) {
  const asked = answerRequests({ [grantPath]: grant, [postPath]: {}, ...answers })
  const goHome = vi.spyOn(appNavigator, 'pushAlone').mockResolvedValue(undefined)
  const dialog = new UploadMediaDialogState()
  dialog.start(draft, () => dialog.end())
  return { dialog, goHome, bodyOf: (path: string) => asked.find(request => request.path === path)?.body }
}

/** An answer that the test gives when it likes; it then waits for what follows from it. */
function later() {
  let resolve!: (answer: unknown) => void
  const answer = vi.fn<() => Promise<unknown>>(() => new Promise(settle => (resolve = settle)))
  return {
    answer,
    isAsked: () => soon(() => expect(answer).toHaveBeenCalled()),
    async give(value: unknown) {
      resolve(value)
      await new Promise(setImmediate)
    },
  }
}

test.each([
  [{ voice, images: [] }, [1], { video: {}, albumPath: '', albumCount: 0, audioType: AudioType.AIClone }],
  [{ images: ['a', 'b'] }, [3], { albumPath: 'base/album', albumCount: 2, audioType: AudioType.UnKnown }],
  [
    { voice, images: [], video },
    [1, 2],
    { video: { videoPath: 'base/video/video.mp4', coverPath: 'base/video/cover' } },
  ],
])('draft %# is published for everybody, and the feed opens', async (draft: PostDraft, ossPutTypes, body) => {
  const { goHome, bodyOf } = publish(draft)
  await soon(() => expect(goHome).toHaveBeenCalledWith('/home', { pageType: PageType.WLog }))
  expect(bodyOf(grantPath)).toEqual({ ossPutTypes })
  expect(bodyOf(postPath)).toMatchObject({ ...body, permissionType: 1, requestId: 'leave' })
  expect(bodyOf(postPath)?.atUsers).toEqual(draft.voice ? { u1: '张三' } : {})
  expect(put).toHaveBeenCalledTimes(draft.video || draft.images.length ? 1 : 0)
})

test.each([
  ['动态发布失败', () => ({ [grantPath]: refusal })],
  ['动态发布失败', () => void put.mockReturnValue(false)],
  ['视频封面截取失败', () => void phone.files.contents.delete(video.coverPath)],
  ['视频导出失败', () => void phone.files.contents.delete(video.videoPath)],
  ['不行', () => ({ [postPath]: refusal })],
])('failure %# closes the dialog with %s, and keeps the mentions', async (text, spoil) => {
  const { dialog, goHome } = publish({ voice, images: [], video }, spoil())
  await soon(() => expect(dialog.mounted).toBe(false))
  expect(said).toEqual([text])
  expect(goHome).not.toHaveBeenCalled()
  expect(voice.atUsers.size).toBe(2)
})

test.each([
  ['a voice is called off', [], async (dialog: UploadMediaDialogState) => dialog.cancel()],
  ['a photo is called off', ['a'], async (dialog: UploadMediaDialogState) => dialog.cancel()],
  ['another user signs in', [], () => signIn('other')],
])('nothing is published when %s before the grant has come', async (_, images, interrupt) => {
  const leave = later()
  const { dialog, bodyOf } = publish({ voice, images }, { [grantPath]: leave.answer })
  await leave.isAsked()
  await interrupt(dialog)
  await leave.give(grant)
  expect([bodyOf(postPath), put.mock.calls, said, dialog.mounted]).toEqual([undefined, [], [], false])
})

test('a transfer that is called off is stopped, and not published even if it has arrived', async () => {
  const transfer = later()
  put.mockImplementation(transfer.answer)
  const { dialog, bodyOf } = publish({ images: ['a'] })
  await transfer.isAsked()
  dialog.cancel()
  await transfer.give(true)
  expect(cancelPut).toHaveBeenCalledOnce()
  expect([bodyOf(postPath), said]).toEqual([undefined, []])
})

test('once the server has been asked to publish, the dialog stays for its reply', async () => {
  const reply = later()
  const { dialog, goHome } = publish({ voice, images: [] }, { [postPath]: reply.answer })
  await reply.isAsked()
  dialog.cancel()
  expect([dialog.onBack(), dialog.mounted]).toEqual([false, true])
  await reply.give({})
  expect(goHome).toHaveBeenCalledOnce()
})

test('the phone’s screen stays lit while a post is sent, also once the user has left the app and returned', async () => {
  const document = Object.assign(new EventTarget(), { hidden: false })
  vi.stubGlobal('document', document)
  onTestFinished(() => void vi.unstubAllGlobals())
  const asked: boolean[] = []
  phone.methods.set('screen keepOn', args => void asked.push((args as { isOn: boolean }).isOn))
  const { dialog } = publish({ images: ['a'] }, { [grantPath]: later().answer })
  for (document.hidden of [true, false]) document.dispatchEvent(new Event('visibilitychange'))
  dialog.cancel()
  document.dispatchEvent(new Event('visibilitychange'))
  await soon(() => expect(asked).toEqual([true, true, false]))
})

test('a post that may have been made goes out as the same one, without another upload', async () => {
  const draft: PostDraft = { images: ['a'] }
  const requestIds: unknown[] = []
  const grants = ['first', 'second', 'third'].map(requestId => ({ ...grant, requestId }))
  const trouble = new BaseResponse(5000, '服务器开小差了')
  const { unexpected, dataStructure } = HttpErrorResponse
  for (const reply of [unexpected, dataStructure, trouble, refusal, refusal]) {
    const { dialog, bodyOf } = publish(draft, { [grantPath]: () => grants.shift(), [postPath]: reply })
    await soon(() => expect(dialog.mounted).toBe(false))
    requestIds.push(bodyOf(postPath)?.requestId)
  }
  // What was refused hasn't been made.
  expect(requestIds).toEqual(['first', 'first', 'first', 'first', 'second'])
  expect(put).toHaveBeenCalledTimes(2)
})

test('a composer hands over the same draft until it is changed', () => {
  vi.spyOn(AudioPlayerManager, 'stop').mockReturnValue()
  const show = vi.spyOn(appNavigator, 'show').mockResolvedValue(undefined)
  const composer = new AddMediaPageState().start()
  composer.voice = voice
  composer.photoPaths = ['a', 'b']
  composer.submit()
  composer.submit()
  composer.removePhoto(0)
  composer.submit()
  const [first, second, third] = show.mock.calls.map(([, draft]) => draft)
  expect(second).toBe(first)
  expect(third).toMatchObject({ images: ['b'] })
})

test('a composer asks before it is left over a voice that is on its way, which then disturbs nothing', async () => {
  vi.spyOn(AudioPlayerManager, 'stop').mockReturnValue()
  const ask = vi.spyOn(appNavigator, 'show').mockResolvedValue(false)
  const leave = vi.fn<() => void>()
  const composer = new AddMediaPageState().start(undefined, leave)
  composer.setRecording(true)
  await composer.leave()
  expect([ask.mock.calls.length, leave.mock.calls.length]).toEqual([1, 0])
  composer.setRecording(false)
  await composer.leave()
  expect([ask.mock.calls.length, leave.mock.calls.length]).toEqual([1, 1])

  composer.end()
  const stop = vi.spyOn(AudioPlayerManager, 'stop').mockClear()
  composer.setVoice(voice)
  expect(stop).not.toHaveBeenCalled()
})

test('an audience that names nobody is not confirmed; each kind keeps its own people', async () => {
  const nobody = {
    readableFriendIds: [],
    readableGroupIds: [],
    unReadableFriendIds: [],
    unReadableGroupIds: [],
  }
  const pop = vi.fn<() => void>()
  const picker = new MediaPermissionPageState().start(
    { ...nobody, permissionType: MediaPermissionType.UnKnown },
    pop,
  )
  picker.confirm()
  picker.select(MediaPermissionType.SomeFriendsReadable)
  vi.spyOn(appNavigator, 'push').mockResolvedValue(['g1'])
  await picker.pick('readableGroupIds')
  picker.select(MediaPermissionType.SomeFriendsUnReadable)
  picker.confirm()
  expect(pop).not.toHaveBeenCalled()

  await picker.pick('unReadableGroupIds')
  picker.confirm()
  expect(pop).toHaveBeenCalledWith({
    ...nobody,
    permissionType: MediaPermissionType.SomeFriendsUnReadable,
    readableGroupIds: ['g1'],
    unReadableGroupIds: ['g1'],
  })
})

test('a post with one photo has room for two more', async () => {
  vi.spyOn(photoOpeners, 'mayUsePhotos').mockResolvedValue(true)
  const push = vi.spyOn(appNavigator, 'push').mockResolvedValue(undefined)
  const composer = new AddMediaPageState().start()
  composer.photoPaths = ['a']
  await composer.toPhotoSelector()
  expect(push).toHaveBeenCalledWith('/photoSelector', expect.objectContaining({ maxSelectCount: 2 }))
  eventBus.fire(new SelectedPicturesEvent(['b', 'c']))
  await soon(() => expect(composer.photoPaths).toEqual(['a', 'b', 'c']))
  await composer.toPhotoSelector()
  expect(said).toEqual(['最多选择3张图片'])
})

test('a composer that ends deletes the files of a video that was replaced, too', async () => {
  phone.methods.set('quorbel/common videoInfo', () => ({ width: 2, height: 2, duration: 1, size: 5 }))
  const composer = new AddMediaPageState().start()
  await composer.initVideo(video)
  await composer.initVideo({ videoPath: '/support/second', coverPath: '/support/second_cover' })
  expect([composer.video?.videoPath, await exists(video.videoPath)]).toEqual(['/support/second', true])
  composer.end()
  await expect.poll(() => Promise.all(Object.values(video).map(exists))).toEqual([false, false])
})

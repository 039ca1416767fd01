import { beforeEach, expect, onTestFinished, test } from 'vitest'
import { eventBus } from '../../../eventbus/event_bus'
import { SelectedPicturesEvent, SelectedVideoEvent, VideoActionEvent } from '../../../eventbus/events'
import { MemoryCamera } from '../../../host/memory/memory_camera'
import type { MemoryPhone } from '../../../host/memory/memory_phone'
import { VideoAction } from '../../../model/enum/picker_actions'
import { appNavigator } from '../../../navigation/navigator'
import { page, PageState } from '../../../navigation/page_state'
import { routeKinds } from '../../../navigation/route_kinds'
import type { EmbeddedView } from '../../../platform_view/embedded_view'
import { newPhone } from '../../../testing/account'
import { delivered } from '../../../testing/delivery'
import { hearMessages } from '../../../testing/messages'
import type { VideoSelectorState } from '../../../widget/video/video_selector_state'
import type { PhotoSelectorState } from './photo_selector_state'
import type { PhotosPreviewPageState } from './photos_preview_page_state'
import { chatActionRoutes } from './routes'
import type { TakePicturePageState } from './take_picture_page_state'

const fromRouteName = '/support'

class Opener extends PageState {
  readonly picks: unknown[] = []
  override initState() {
    this.listen(SelectedPicturesEvent, ({ paths }) => this.picks.push(this.isInFront && paths))
    this.listen(SelectedVideoEvent, ({ path }) => this.picks.push(this.isInFront && path))
  }
}

let phone: MemoryPhone
let camera: MemoryCamera
let opener: Opener
let said: string[]

/** The state of the screen of that name, once it is on top. */
async function onTop<State>(name: string) {
  await expect.poll(() => appNavigator.top?.name).toBe(name)
  return appNavigator.top!.state as State
}

/** Puts an album on screen that notes its calls, and tells what the test has it tell. */
function showAlbum(view: EmbeddedView) {
  const calls: unknown[] = []
  const methods = ['initData', 'insertPhoto', 'selectPhoto', 'unselectPhoto', 'insertVideo']
  for (const kind of ['photo', 'video'])
    for (const method of methods)
      phone.methods.set(`quorbel/native_${kind}_selector_0 ${method}`, args => calls.push([method, args]) > 0)
  view.onPlatformCreated(0)
  return { calls, tell: view.hear }
}

async function openPhotoSelector(maxSelectCount: number) {
  void appNavigator.push('/photoSelector', { fromRouteName, sendText: '发送', maxSelectCount })
  const selector = await onTop<PhotoSelectorState>('/photoSelector')
  return { selector, ...showAlbum(selector.selectorView) }
}

async function openCamera() {
  const state = await onTop<TakePicturePageState>('/takePicture')
  onTestFinished(state.view.show(undefined as never))
  await expect.poll(() => camera.lens).toBeDefined()
  return state
}

beforeEach(async () => {
  phone = await newPhone()
  camera = new MemoryCamera(phone)
  said = hearMessages()
  const start = { kind: routeKinds.instant, load: async () => page(Opener, () => null) }
  appNavigator.install({ ...chatActionRoutes, [fromRouteName]: start }, fromRouteName)
  void appNavigator.pushAlone(fromRouteName)
  await delivered()
  opener = await onTop<Opener>(fromRouteName)
})

test('the selector hands over what its album last told, once the opener is in front again', async () => {
  const { selector, tell } = await openPhotoSelector(3)
  selector.confirm()
  tell({ dataInitialized: true, selectPaths: ['a', 'b'], onSelectedMaxCount: 3, showCloudSyncTip: true })
  expect([selector.isLoading, said]).toEqual([false, ['最多选择3张图片', '图片同步中']])
  selector.confirm()
  await delivered()
  expect(opener.picks).toEqual([['a', 'b']])
})

test('the preview’s marks reach the album as far as its limit goes', async () => {
  const { selector, calls, tell } = await openPhotoSelector(1)
  tell({ clickPath: 'a' })
  const first = await onTop<PhotosPreviewPageState>('/photosPreview')
  first.confirm()
  first.toggle()
  await delivered()
  expect([calls.at(-1), selector.selectedPaths, said]).toEqual([['selectPhoto', { path: 'a' }], [], []])
  tell({ selectPaths: ['a'] })
  first.pop()

  tell({ clickPath: 'b' })
  const second = await onTop<PhotosPreviewPageState>('/photosPreview')
  second.toggle()
  await delivered()
  expect([second.isCurrentSelected, calls.length, said]).toEqual([false, 2, ['最多选择1张图片']])
  second.currentPath = 'a'
  second.toggle()
  await delivered()
  expect(calls.at(-1)).toEqual(['unselectPhoto', { path: 'a' }])
  second.currentPath = 'b'
  second.toggle()
  second.confirm()
  await delivered()
  expect(opener.picks).toEqual([['b']])
})

test('a photo that is taken when no other fits takes the place of one that was selected', async () => {
  const { calls, tell } = await openPhotoSelector(1)
  tell({ selectPaths: ['a'], clickCamera: true })
  const state = await openCamera()
  await state.takePicture()
  ;(await onTop<PhotosPreviewPageState>('/photosPreview')).confirm()
  await delivered()
  const [taken] = (await phone.files.list('/support/camera')).map(({ path }) => path)
  expect(opener.picks).toEqual([[taken]])
  // The album has room by the time it selects the new one.
  expect(calls.slice(1)).toEqual([
    ['unselectPhoto', { path: 'a' }],
    ['insertPhoto', { path: taken }],
  ])
})

test('each photo joins the album, and in place of the last the selection that the camera was opened with', async () => {
  const { calls, tell } = await openPhotoSelector(3)
  tell({ selectPaths: ['a'], clickCamera: true })
  const state = await openCamera()
  await Promise.all([state.takePicture(), state.takePicture()])
  ;(await onTop<PhotosPreviewPageState>('/photosPreview')).pop()
  await expect.poll(() => camera.lens).toBeDefined()
  await state.takePicture()
  ;(await onTop<PhotosPreviewPageState>('/photosPreview')).confirm()
  await delivered()

  const taken = (await phone.files.list('/support/camera')).map(({ path }) => path)
  expect(taken).toHaveLength(2)
  expect(calls.slice(1)).toEqual([
    ['insertPhoto', { path: taken[0] }],
    ['unselectPhoto', { path: taken[0] }],
    ['insertPhoto', { path: taken[1] }],
  ])
  expect([opener.picks, camera.lens]).toEqual([[['a', taken[1]]], undefined])
})

test('a photo for a cover is the screen’s result, also after one that failed', async () => {
  const pick = { selectedPaths: [], maxSelectCount: 1, sendText: '', fromRouteName: '' }
  const result = appNavigator.push('/takePicture', { ...pick, isFromAvatarSelector: true })
  const state = await openCamera()
  camera.before.takePicture = () => Promise.reject(new Error('The disk is full'))
  await expect(state.takePicture()).rejects.toThrow('full')
  delete camera.before.takePicture
  await state.takePicture()
  expect(await result).toMatch(/^\/support\/camera\/picture_\d{8}_\d+\.jpg$/)
  expect([said, opener.picks]).toEqual([['拍照失败，请重试'], []])
})

test('the video selector takes in new clips, and sends only while one is selected', async () => {
  void appNavigator.push('/videoSelector', { fromRouteName })
  const selector = await onTop<VideoSelectorState<unknown>>('/videoSelector')
  const { calls, tell } = showAlbum(selector.selectorView)
  eventBus.fire(new VideoActionEvent(VideoAction.Insert, 'new', 5_400_999))
  await delivered()
  expect(calls.at(-1)).toEqual(['insertVideo', { path: 'new', duration: 5400 }])
  for (const selectPath of ['a', '']) tell({ selectPath })
  selector.confirm()
  tell({ dataInitialized: true, count: 12, selectPath: 'b' })
  selector.confirm()
  await delivered()
  expect([selector.isLoading, opener.picks]).toEqual([false, ['b']])
})

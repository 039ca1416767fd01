import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { CommonPlugin } from '../../channel/common_plugin'
import { OSSPlugin } from '../../channel/oss_plugin'
import { EditVideoFinishEvent } from '../../eventbus/events'
import type { MemoryPhone } from '../../host/memory/memory_phone'
import { AppTextStyles } from '../../model/custom_text_style'
import {
  EditVideoAction,
  ElementActionType,
  FilterType,
  RenderElementType,
  SelectActionType,
  VideoState,
} from '../../model/enum/editor'
import type { JsonMap } from '../../model/json'
import { ElementEditAction, RenderElement } from '../../model/render_element'
import { appNavigator } from '../../navigation/navigator'
import { page, PageState } from '../../navigation/page_state'
import { routeKinds } from '../../navigation/route_kinds'
import { newPhone } from '../../testing/account'
import { delivered } from '../../testing/delivery'
import { hearMessages } from '../../testing/messages'
import { EditConfig } from './edit_config'
import { EditVideoState } from './edit_video_state'
import { editElement } from './element_edits'
import { actOnElement } from './selector/bar_actions'

const second = 1_000_000

class Composer extends PageState {
  readonly videos: string[] = []
  override initState() {
    this.listen(EditVideoFinishEvent, ({ videoPath }) => this.videos.push(videoPath))
  }
}

let phone: MemoryPhone
let composer: Composer
let editor: EditVideoState
let said: string[]
let rastersMayEnd: Promise<void>
/** What the phone's canvas has been asked, in order. */
let calls: { method: string; args: JsonMap }[]

function answer(method: string, reply: (args: JsonMap) => unknown = () => {}) {
  phone.methods.set(`quorbel/native_video_0 ${method}`, args => {
    calls.push({ method, args: args as JsonMap })
    return reply(args as JsonMap)
  })
}
const asked = (name: string) => calls.filter(({ method }) => method === name).map(({ args }) => args)
const tell = (report: JsonMap) => editor.controller.hear(report)

/** Rasters don't end until the answer is called. */
function holdRasters() {
  let release = () => {}
  rastersMayEnd = new Promise(resolve => (release = resolve))
  return async () => {
    release()
    await delivered()
  }
}

/** As if it had been added. */
function put(values: Partial<RenderElement>) {
  const element = RenderElement.of({ id: 'one', duration: 3 * second, ...values })
  editor.canvas.putElement(element)
  return element
}

beforeEach(async () => {
  phone = await newPhone()
  said = hearMessages()
  calls = []
  rastersMayEnd = Promise.resolve()
  vi.spyOn(EditConfig, 'downloadConfigs').mockReturnValue()
  vi.spyOn(OSSPlugin, 'getResourcePermission').mockResolvedValue()
  vi.spyOn(RenderElement, 'textSizeWithin').mockReturnValue({ width: 75, height: 55 })
  vi.spyOn(RenderElement, 'fitFontSize').mockReturnValue(12)
  vi.spyOn(RenderElement.prototype, 'generateData').mockImplementation(async function (this: RenderElement) {
    await rastersMayEnd
    this.data = this.byteArray ?? new TextEncoder().encode(this.text)
  })
  vi.stubGlobal('innerWidth', 375)

  for (const method of [
    'pause',
    'deleteElement',
    'selectElementAction',
    'selectFilterAction',
    'currentFilterFrames',
  ])
    answer(method)
  for (const method of ['addElement', 'updateElement']) answer(method, ({ element }) => element)
  answer('videoInfos', () => [])
  answer('maxDuration', () => 60 * second)

  const entry = (State: new () => Composer | EditVideoState) => ({
    kind: routeKinds.instant,
    load: async () => page(State, () => null),
  })
  appNavigator.install({ '/addMedia': entry(Composer), '/editVideo': entry(EditVideoState) }, '/addMedia')
  void appNavigator.pushAlone('/addMedia')
  await delivered()
  void appNavigator.push('/editVideo', { videoPaths: ['/clip.mp4'] })
  await delivered()
  ;[composer, editor] = appNavigator.open.map(({ state }) => state) as [Composer, EditVideoState]
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  editor.videoView.onPlatformCreated(0)
  await vi.advanceTimersByTimeAsync(200)
  vi.useRealTimers()
})

afterEach(() => {
  editor.end()
  vi.restoreAllMocks()
})

test('a new text lies in the middle from the playhead on; a changed one keeps its box', async () => {
  tell({ currentTime: second })
  editor.actions.finishText('你好', AppTextStyles.whiteBlack, false)
  await delivered()
  const [element] = editor.canvas.elements
  expect(element).toMatchObject({ start: second, position: { x: 150, y: 160 }, textStyle: { fontSize: 30 } })
  expect(editor.canvas.selectedElementId).toBe(element!.id)

  editor.redrawActionView({ type: SelectActionType.Text, element })
  editor.actions.finishText('再见', AppTextStyles.whiteBlack, true)
  await delivered()
  const changed = { text: '再见', size: element!.size, textStyle: { fontSize: 12 }, isAutoFit: true }
  expect(editor.canvas.elements).toMatchObject([changed])
  expect(asked('updateElement')).toMatchObject([
    { element: { ...changed, data: new TextEncoder().encode('再见') } },
  ])
})

test('a picture that was dragged on the time line can still be drawn anew', async () => {
  const byteArray = Uint8Array.of(7)
  const picture = put({ type: RenderElementType.Image, imagePath: '/cat.png', byteArray })
  tell({ element: { ...picture.toJson(), start: second } })
  editElement(ElementEditAction.Resize, editor.canvas.findElement('one')!.copyWith())
  await delivered()
  expect(asked('updateElement')).toMatchObject([{ element: { start: second, data: byteArray } }])
})

test('a raster that ends late brings back neither an older state nor a deleted element', async () => {
  const element = put({})
  let endRasters = holdRasters()
  editElement(ElementEditAction.Rotate, element.copyWith({ rotation: 1 }))
  await delivered()
  tell({ element: { ...element.toJson(), rotation: 1, start: second } })
  await endRasters()
  expect(asked('updateElement')).toMatchObject([{ element: { rotation: 1, start: second } }])

  calls = []
  endRasters = holdRasters()
  editElement(ElementEditAction.Rotate, element.copyWith({ rotation: 2 }))
  await delivered()
  editElement(ElementEditAction.Delete, element)
  await delivered()
  await endRasters()
  expect(calls).toEqual([{ method: 'deleteElement', args: { elementId: 'one' } }])
  expect(editor.canvas.elements).toEqual([])
})

const tapOnBar = (action: ElementActionType) =>
  actOnElement(editor.actions, { elementId: 'one', x: 0, y: 0 }, action, false)

test('a split music goes on where its first part ends', async () => {
  put({ type: RenderElementType.Music, start: second, cutStart: 2 * second, cutDuration: 10 * second })
  tell({ currentTime: 5 * second })
  tapOnBar(ElementActionType.Split)
  await delivered()
  expect(calls.slice(-2)).toMatchObject([
    {
      method: 'updateElement',
      args: { element: { id: 'one', cutStart: 2 * second, cutDuration: 4 * second } },
    },
    {
      method: 'addElement',
      args: { element: { start: 5 * second, cutStart: 6 * second, cutDuration: 6 * second } },
    },
  ])
})

test.each([
  [0.9, ['当前位置不可分割'], [3]],
  [1, ['分割距离太近'], [3]],
  [1.5, [], [0.5, 2.5]],
  [3.6, ['分割距离太近'], [3]],
  [4.1, ['当前位置不可分割'], [3]],
])('a text from 1 s to 4 s is split at %d s', async (at, tips, lengths) => {
  put({ start: second })
  tell({ currentTime: at * second })
  tapOnBar(ElementActionType.Split)
  await delivered()
  expect(said).toEqual(tips)
  expect(editor.canvas.elements.map(({ duration }) => duration / second)).toEqual(lengths)
})

test('a copy lies a little aside, in a row of its own, and is selected', async () => {
  put({})
  tapOnBar(ElementActionType.Copy)
  await delivered()
  const copy = { id: editor.canvas.selectedElementId, row: 1, position: { x: 10, y: 10 } }
  expect(editor.canvas.elements).toMatchObject([{ id: 'one' }, copy])
  expect(asked('addElement')).toMatchObject([{ element: copy }])
})

test.each([
  ['the back button', () => appNavigator.back()],
  ['playing', () => tell({ videoState: VideoState.PLAY })],
  ['a tap on the time line', () => tell({ clickVideo: { videoIndex: -1 } })],
])('%s closes the filters, and drops the one that was tried', async (_, leave) => {
  await editor.onTapAction(EditVideoAction.Filter)
  editor.actions.selectFilter(FilterType.Sea, false, false, true)
  leave()
  await delivered()
  expect(asked('selectFilterAction')).toMatchObject([{ filterType: FilterType.Sea }, { isClosed: true }])
  expect([editor.mounted, editor.actions.selectType]).toEqual([true, SelectActionType.None])
})

test('the frames can be touched again when the bar of a clip has closed', () => {
  tell({ clickVideo: { videoIndex: 0 } })
  expect(editor.canvas.ignorePointer).toBe(true)
  editor.actions.reset()
  expect(editor.canvas.ignorePointer).toBe(false)
})

/** The finger has lifted; the conversion ends when the answer is called. */
function record() {
  let convert!: (isConverted: boolean) => void
  editor.actions.addVoiceOver('voice', '/record', new Promise(resolve => (convert = resolve)))
  return async (isConverted: boolean) => {
    convert(isConverted)
    await delivered()
  }
}

test('a voice-over that is ready late lies where it was recorded, and leaves the panel that is open by then', async () => {
  const convert = record()
  tell({ currentTime: second })
  await editor.onTapAction(EditVideoAction.Text)
  await convert(true)
  expect(editor.canvas.elements).toMatchObject([{ id: 'voice', audioPath: '/record.mp3', start: 0 }])
  expect(editor.actions.selectType).toBe(SelectActionType.Text)
})

test.each([true, false])(
  'an export waits for a voice-over that is converting (success: %s)',
  async isConverted => {
    answer('startExportVideo', () => false)
    const convert = record()
    const exporting = editor.onTapAction(EditVideoAction.Export)
    await delivered()
    await delivered()
    expect(asked('startExportVideo')).toEqual([])
    await convert(isConverted)
    await exporting
    expect(calls.slice(-2).map(({ method }) => method)).toEqual([
      isConverted ? 'addElement' : 'maxDuration',
      'startExportVideo',
    ])
  },
)

test('a text that is still being typed is in the exported video', async () => {
  answer('startExportVideo', () => false)
  const confirm = () => editor.actions.finishText('你好', AppTextStyles.whiteBlack, false)
  editor.redrawActionView({ type: SelectActionType.Text, confirm })
  await editor.onTapAction(EditVideoAction.Export)
  expect(calls.slice(-2).map(({ method }) => method)).toEqual(['addElement', 'startExportVideo'])
})

test.each([
  ['has been read', ElementEditAction.InitData, ['updateElement', 'startExportVideo']],
  ["can't be read", ElementEditAction.Delete, ['deleteElement', 'startExportVideo']],
])(
  'an export waits until the file of a picture %s, though an earlier one shows the same',
  async (_, action, last) => {
    answer('startExportVideo', () => false)
    put({ type: RenderElementType.Image, imagePath: '/cat.png', byteArray: Uint8Array.of(7) })
    vi.spyOn(CommonPlugin, 'getImageSize').mockResolvedValue({ width: 4, height: 3 })
    editor.actions.addPicture('/cat.png', false)
    const exporting = editor.onTapAction(EditVideoAction.Export)
    await delivered()
    await delivered()
    expect(asked('startExportVideo')).toEqual([])
    // As its frame tells.
    editElement(action, editor.canvas.elements[1]!.copyWith({ byteArray: Uint8Array.of(7) }))
    await exporting
    expect(calls.slice(-2).map(({ method }) => method)).toEqual(last)
  },
)

test('a sound that the canvas refuses is no part of the document', async () => {
  answer('addElement', () => ({}))
  await record()(true)
  expect([asked('addElement').length, editor.canvas.elements]).toEqual([1, []])
})

test('neither the video nor a music goes on under another screen', async () => {
  editor.redrawActionView({ type: SelectActionType.Music })
  void appNavigator.push('/addMedia')
  await delivered()
  expect([asked('pause').length, editor.actions.selectType]).toEqual([1, SelectActionType.None])
})

test('a video of more than a minute is not exported', async () => {
  answer('maxDuration', () => 60 * second + 1)
  await editor.onTapAction(EditVideoAction.Export)
  expect(said).toEqual(['视频时长大于60s'])
})

test('an export waits for the last edit, runs once, cannot be left, and ends in the composer', async () => {
  answer('startExportVideo', () => new Promise(() => {}))
  const endRasters = holdRasters()
  editElement(ElementEditAction.Translate, put({}))
  await delivered()
  void editor.onTapAction(EditVideoAction.Export)
  void editor.onTapAction(EditVideoAction.Export)
  await delivered()
  await endRasters()
  expect(calls.slice(-2).map(({ method }) => method)).toEqual(['updateElement', 'startExportVideo'])
  appNavigator.back()
  expect(appNavigator.open).toHaveLength(3)

  tell({ progress: 100, isDone: true })
  await delivered()
  await delivered()
  expect(composer.videos).toEqual(asked('startExportVideo').map(paths => paths.fastStartVideoPath))
  expect(composer.isInFront).toBe(true)
})

test('after a failed export the edit stays, and can be exported again, into a file of its own', async () => {
  answer('startExportVideo', () => false)
  await editor.onTapAction(EditVideoAction.Export)
  vi.spyOn(Date, 'now').mockReturnValue(Date.now() + 1)
  await editor.onTapAction(EditVideoAction.Export)
  expect(new Set(asked('startExportVideo').map(paths => paths.fastStartVideoPath)).size).toBe(2)
  expect([editor.isInFront, composer.videos]).toEqual([true, []])
})

test('the back button asks before it drops the edit', async () => {
  appNavigator.back()
  await delivered()
  expect([editor.mounted, appNavigator.open.length]).toEqual([true, 3])
})

test('an editor that is left before its canvas exists asks nothing of it', async () => {
  const early = new EditVideoState().start({ videoPaths: [] })
  const pause = vi.spyOn(early.controller, 'pause')
  await early.onTapAction(EditVideoAction.Text)
  early.end()
  expect([pause.mock.calls, early.actions.selectType]).toEqual([[], SelectActionType.None])
})

/*
 * Runs the embedded media views in the browser: the video editor with its timeline, the photo and
 * video selectors, and the waveform. Before anything is rendered, top-level awaits fetch the
 * sandbox's videos, pictures and music to files and fill the album, so the components can use the
 * paths at once. Each component creates its view or controller once and keeps it in state, and
 * what the views report back is printed beneath them.
 */
import { useState } from 'preact/hooks'
import { AudioPlugin } from '../src/channel/audio_plugin'
import { phone } from '../src/channel/phone'
import { addPicked } from '../src/host/browser/views/album'
import { fetchFile } from '../src/manager/files/source_url'
import { AnimationType, RenderElementType, VideoActionType } from '../src/model/enum/editor'
import type { JsonMap } from '../src/model/json'
import type { EmbeddedView } from '../src/platform_view/embedded_view'
import {
  AudioFftPlatformView,
  EditContainerPlatformView,
  PhotoSelectorPlatformView,
  VideoSelectorPlatformView,
} from '../src/platform_view/media_views'
import { PlatformView } from '../src/platform_view/platform_view'
import { VideoPlatformView, VideoViewController } from '../src/platform_view/video_view'
import { TextButton } from '../src/widget/bars'
import { toUnits } from '../src/widget/screen'
import { Phone, Row, Shown } from './phone'
import { medias } from './sandbox_phone'

const fileOf = async (value: string) => (await fetchFile(value)).path
/**
 * At most two videos, in the order of medias; Promise.all keeps that order however the fetches
 * finish.
 */
const videoPaths = await Promise.all(
  medias.flatMap(({ video }) => (video ? [fileOf(video.videoPath)] : [])).slice(0, 2),
)
const photoPaths = await Promise.all(
  medias.flatMap(({ albumPaths }) => albumPaths.map(({ largePath }) => fileOf(largePath))).slice(0, 5),
)
/**
 * Needs at least one media with audio; without it the page fails while loading.
 */
const music = await fileOf(medias.find(({ audio }) => audio)!.audio!.audioPath)

// An album as if somebody had used the phone for a while.
const { files } = phone()
// Only an empty photos folder is filled, so a reload doesn't add the same pictures again. The
// videos hang on the same test. The files are added one after another, in the order of their
// paths.
if (!(await files.list(`${files.supportDirectory}/imported/photos`)).length) {
  for (const path of photoPaths) await addPicked(files, 'photos', await files.read(path))
  for (const path of videoPaths) await addPicked(files, 'videos', await files.read(path))
}

/** A view with what it has told. */
function Told<View extends EmbeddedView>({
  height,
  make,
}: {
  height: number
  /**
   * Builds the view from two callbacks: hear takes each event that the view reports, and created
   * is for the view to call once it can be initialised.
   */
  make: (hear: (event: JsonMap) => void, created: () => void) => View & { initData(): Promise<void> }
}) {
  const [told, setTold] = useState<string[]>([])
  // The initialiser runs once, so the view survives the redraws that its own events cause.
  const [view] = useState(() => {
    // Newest first, and no more than three, which is what the small box below has room for.
    const hear = (event: JsonMap) => setTold(before => [JSON.stringify(event), ...before].slice(0, 3))
    // created refers to made, which has no value until make returns. The view must therefore call
    // it later, not from within its constructor.
    const made: ReturnType<typeof make> = make(hear, () => void made.initData())
    return made
  })
  return (
    <div style="background: #fff">
      <div style={{ height: `${height}px` }}>
        <PlatformView view={view} />
      </div>
      <pre style="font-size: 10px; height: 45px; overflow: hidden">{told.join('\n')}</pre>
    </div>
  )
}

function Waveform() {
  const [view, setView] = useState<AudioFftPlatformView>()
  const [start, setStart] = useState(0)
  const open = async () => {
    // Awaited before the view exists, and started with the same key and path that the view is then
    // given.
    await AudioPlugin.startGenFftData('music', music)
    const made: AudioFftPlatformView = new AudioFftPlatformView('music', music, () => void made.initData())
    setView(made)
  }
  return (
    <>
      <div style="height: 50px">{view && <PlatformView view={view} />}</div>
      <Row>
        <TextButton text="波形" onTap={() => void open()} />
        <TextButton text="播放" onTap={() => void view?.play()} />
        <TextButton text="开始" onTap={() => void view?.cutStart().then(setStart)} />
        {start}
      </Row>
    </>
  )
}

const element = {
  id: 'text',
  type: RenderElementType.Text,
  text: '你好',
  start: 0,
  duration: 2_000_000,
  position: { x: 100, y: 100 },
  size: { width: 100, height: 40 },
  rotation: 0.2,
  row: 0,
  speed: 1,
  volume: 1,
  animationType: AnimationType.ZOOM_IN,
}
/**
 * Takes over the text element's timing and other fields; the id must differ, as both are added to
 * the same editor.
 */
const sound = { ...element, id: 'sound', type: RenderElementType.Music, audioName: '音乐', audioPath: music }

/**
 * Renders the text to raw RGBA bytes, four for each pixel. At a devicePixelRatio of 2 the 100 × 40
 * element becomes 200 × 80 pixels, or 64,000 bytes.
 */
function drawn(text: string) {
  const canvas = document.createElement('canvas')
  canvas.width = element.size.width * devicePixelRatio
  canvas.height = element.size.height * devicePixelRatio
  const context = canvas.getContext('2d')!
  // Comes after the sizes are set, because setting a canvas's size resets its context. From here
  // on, the font size and the position count in the element's units, not in device pixels.
  context.scale(devicePixelRatio, devicePixelRatio)
  context.font = '700 30px sans-serif'
  context.fillStyle = '#fff'
  context.fillText(text, 10, 30)
  // Reads canvas.width and height back, since a fractional ratio is cut to whole pixels there.
  return new Uint8Array(context.getImageData(0, 0, canvas.width, canvas.height).data)
}

/**
 * The canvas view and the timeline share the videos through the controller's setup: the timeline
 * is put in only after the controller's first callback has set isReady. Events are merged into
 * told, so the last value for each key stays on show; element is set to undefined when printed,
 * and JSON.stringify then leaves it out.
 */
function Editor() {
  const [told, setTold] = useState<JsonMap>({})
  const [isReady, setReady] = useState(false)
  const [controller] = useState(
    () =>
      new VideoViewController(
        () => setReady(true),
        event => setTold(before => ({ ...before, ...event })),
        videoPaths,
      ),
  )
  const [canvas] = useState(() => {
    // As wide as the window in the app's units but at most 430, and used for the height too, so
    // the canvas is square.
    const width = Math.min(toUnits(innerWidth), 430)
    return new VideoPlatformView(controller, width, width)
  })
  const [line] = useState(() => new EditContainerPlatformView())
  const addElements = async () => {
    // The text goes in before the sound, and each call is awaited, so they arrive in that order;
    // the text sits in row 0 and the sound in row 1.
    await controller.addElement({ ...element, data: drawn(element.text) })
    await controller.addElement({ ...sound, row: 1, cutStart: 0, cutDuration: 1_500_000 })
  }
  const act = (action: VideoActionType) => void controller.selectVideoAction(action, 0, false)
  return (
    <div style="background: #f5f6f5">
      <PlatformView view={canvas} />
      <div style="height: 180px">{isReady && <PlatformView view={line} />}</div>
      <Row>
        <TextButton text="播放" onTap={() => void controller.play()} />
        <TextButton text="暂停" onTap={() => void controller.pause()} />
        <TextButton text="元素" onTap={() => void addElements()} />
        <TextButton text="分割" onTap={() => act(VideoActionType.Split)} />
        <TextButton text="复制" onTap={() => act(VideoActionType.Copy)} />
        <TextButton text="旋转" onTap={() => act(VideoActionType.Rotate)} />
        <TextButton text="删除" onTap={() => act(VideoActionType.Delete)} />
        <TextButton text="两倍" onTap={() => void controller.updateVideoSpeed(0, 2)} />
      </Row>
      <pre style="font-size: 10px; white-space: pre-wrap">
        {JSON.stringify({ ...told, element: undefined })}
      </pre>
    </div>
  )
}

export default () => (
  <Phone>
    <Shown name="VideoPlatformView and EditContainerPlatformView">
      <Editor />
    </Shown>
    <Shown name="PhotoSelectorPlatformView, at most 2">
      <Told height={280} make={(hear, created) => new PhotoSelectorPlatformView(created, hear, 2)} />
    </Shown>
    <Shown name="VideoSelectorPlatformView">
      <Told height={190} make={(hear, created) => new VideoSelectorPlatformView(created, hear)} />
    </Shown>
    <Shown name="AudioFftPlatformView">
      <Waveform />
    </Shown>
  </Phone>
)

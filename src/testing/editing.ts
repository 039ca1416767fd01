import {
  AudioBufferSource,
  BufferTarget,
  CanvasSource,
  Mp4OutputFormat,
  Output,
  Quality,
  type Rotation,
} from 'mediabunny'
import { installPhone } from '../channel/phone'
import { withWaveHeader } from '../host/browser/media/sounds'
import { browserViews } from '../host/browser/views'
import { MemoryPhone } from '../host/memory/memory_phone'
import { AppTextStyles } from '../model/custom_text_style'
import type { JsonMap } from '../model/json'
import { RenderElement } from '../model/render_element'
import { EditContainerPlatformView } from '../platform_view/media_views'
import { VideoPlatformView, VideoViewController } from '../platform_view/video_view'

// For tests and measurements in Chromium: the editing canvas without the editor's screen, and files to edit.

export const canvasSide = 375
const sampleRate = 48_000
const frameRate = 30

const sine = (hertz: number, seconds: number) =>
  Float32Array.from(
    { length: seconds * sampleRate },
    (_, at) => 0.4 * Math.sin((2 * Math.PI * hertz * at) / sampleRate),
  )

/** A WAV file of tones, a second each. */
export function tones(...hertz: number[]): Blob {
  const seconds = hertz.map(each => Int16Array.from(sine(each, 1), sample => sample * 0x7fff))
  return withWaveHeader(new Blob(seconds), sampleRate)
}

interface ClipOptions {
  seconds: number
  /** The time is in seconds. */
  paint: (context: OffscreenCanvasRenderingContext2D, time: number) => void
  /** Without it the clip has no sound. */
  hertz?: number
  width?: number
  height?: number
  /** As a camera that was held upright notes it. */
  rotation?: Rotation
}

export async function makeClip({ seconds, paint, hertz, width = 320, height = 180, rotation }: ClipOptions) {
  const context = new OffscreenCanvas(width, height).getContext('2d', { willReadFrequently: true })!
  const output = new Output({ format: new Mp4OutputFormat(), target: new BufferTarget() })
  const quality = new Quality('high')
  const pictures = new CanvasSource(context.canvas, { codec: 'avc', quality, keyFrameInterval: 1 })
  const sounds = new AudioBufferSource({ codec: 'opus', quality })
  output.addVideoTrack(pictures, { frameRate, rotation })
  if (hertz) output.addAudioTrack(sounds)
  await output.start()
  if (hertz) {
    const sound = new AudioBuffer({ sampleRate, length: seconds * sampleRate })
    sound.copyToChannel(sine(hertz, seconds), 0)
    await sounds.add(sound)
  }
  for (let frame = 0; frame < seconds * frameRate; frame++) {
    paint(context, frame / frameRate)
    await pictures.add(frame / frameRate, 1 / frameRate)
  }
  await output.finalize()
  return new Blob([output.target.buffer!])
}

export async function textElement(text: string, values: Partial<RenderElement>) {
  const { textStyle = AppTextStyles.whiteBlack.copyWith({ fontSize: 30 }) } = values
  const size = RenderElement.singleLineTextSize(text, textStyle)
  const element = RenderElement.of({ id: text, text, textStyle, size, ...values })
  await element.generateData()
  return element
}

/** Shows the canvas and its time line on a phone that holds `files`, with those at `paths` as its clips. */
export async function openCanvas(files: Record<string, Blob>, paths: string[]) {
  const phone = new MemoryPhone()
  installPhone(phone)
  Object.assign(phone.views.types, browserViews)
  for (const [path, file] of Object.entries(files)) await phone.files.write(path, file)

  const screen = document.body.appendChild(document.createElement('div'))
  screen.style.cssText = `position: fixed; top: 0; left: 0; width: ${canvasSide}px`
  screen.innerHTML = '<div></div><div style="position: relative; height: 190px"></div>'
  const [stage, line] = screen.children as unknown as [HTMLElement, HTMLElement]

  const events: JsonMap[] = []
  let ready = () => {}
  const controller = new VideoViewController(
    () => ready(),
    event => events.push(event),
    paths,
  )
  const removeCanvas = new VideoPlatformView(controller, canvasSide, canvasSide).show(stage)
  await new Promise<void>(resolve => (ready = resolve))
  const removeLine = new EditContainerPlatformView().show(line)

  return {
    phone,
    controller,
    canvas: stage.querySelector('canvas')!,
    /** All that the canvas has told under a key. */
    told: (key: string) => events.filter(event => key in event).map(event => event[key]),
    add: async (element: RenderElement) =>
      RenderElement.fromJson(await controller.addElement(element.toJson())),
    close() {
      removeLine()
      removeCanvas()
      screen.remove()
    },
  }
}

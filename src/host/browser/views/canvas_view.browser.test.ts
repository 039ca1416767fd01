import core from '@ffmpeg/core?url'
import wasm from '@ffmpeg/core/wasm?url'
import { FFmpeg } from '@ffmpeg/ffmpeg'
import { afterEach, beforeAll, expect, test, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { CustomTextStyle } from '../../../model/custom_text_style'
import {
  AnimationType,
  FilterType,
  RenderElementType,
  VideoActionType,
  VideoState,
  VideoTransferType,
} from '../../../model/enum/editor'
import { RenderElement } from '../../../model/render_element'
import { canvasSide, makeClip, openCanvas, textElement, tones } from '../../../testing/editing'
import '../../../widget/styles.css'
import { seek, withVideo } from '../media/videos'
import { editing } from './editor/composition'
import { second } from './editor/edit'

vi.setConfig({ testTimeout: 90_000, hookTimeout: 60_000 })

const [wide, upright, melody, spoilt] = [
  '/support/wide',
  '/support/upright',
  '/support/melody',
  '/support/spoilt',
]
const output = ['/support/cover.png', '/support/output.mp4', '/support/fs_output.mp4'] as const
let files: Record<string, Blob>
let editor: Awaited<ReturnType<typeof openCanvas>>

function fill(context: OffscreenCanvasRenderingContext2D, left: string, right = left) {
  for (const [index, color] of [left, right].entries()) {
    context.fillStyle = color
    context.fillRect(index * 160, 0, 160, 180)
  }
}

beforeAll(async () => {
  files = {
    // Red for a second, then green.
    [wide]: await makeClip({
      seconds: 2,
      hertz: 400,
      paint: (context, time) => fill(context, time < 1 ? '#e00' : '#0e0'),
    }),
    // Blue above yellow, without sound.
    [upright]: await makeClip({ seconds: 2, rotation: 90, paint: context => fill(context, '#00e', '#ee0') }),
    [melody]: tones(700, 1000, 1300),
    [spoilt]: new Blob(['no video']),
  }
})
afterEach(() => editor.close())

const open = async (...paths: string[]) => (editor = await openCanvas(files, paths))

function pixelsOf(source: CanvasImageSource, side: number) {
  const context = new OffscreenCanvas(side, side).getContext('2d', { willReadFrequently: true })!
  context.drawImage(source, 0, 0, side, side)
  return context
}

const colors = {
  black: [0, 0, 0],
  white: [255, 255, 255],
  grey: [50, 50, 50],
  red: [238, 0, 0],
  green: [0, 238, 0],
  blue: [0, 0, 238],
  yellow: [238, 238, 0],
  magenta: [255, 0, 255],
}

/** The name of the colour at a place, in units. */
function colorAt(source: CanvasImageSource, x: number, y: number): string {
  const { data } = pixelsOf(source, canvasSide).getImageData(x, y, 1, 1)
  const isNear = (color: number[]) => color.every((part, index) => Math.abs(part - data[index]!) < 20)
  return Object.entries(colors).find(([, color]) => isNear(color))?.[0] ?? data.join()
}
const previewAt = (x: number, y: number) => expect.poll(() => colorAt(editor.canvas, x, y))

/** The mean difference of two pictures, of 255. */
function differenceOf(one: CanvasImageSource, other: CanvasImageSource): number {
  const [first, last] = [one, other].map(source => pixelsOf(source, 90).getImageData(0, 0, 90, 90).data)
  return first!.reduce((sum, part, at) => sum + Math.abs(part - last![at]!), 0) / first!.length
}

/** How loud a tone is in the tenth of a second after `time`; those in the files are 0.4. */
function loudnessOf(sound: AudioBuffer, hertz: number, time: number): number {
  const { sampleRate } = sound
  const samples = sound.getChannelData(0).subarray(time * sampleRate, (time + 0.1) * sampleRate)
  const parts = [Math.sin, Math.cos].map(wave =>
    samples.reduce((sum, sample, at) => sum + sample * wave((2 * Math.PI * hertz * at) / sampleRate), 0),
  )
  return Math.round((Math.hypot(...parts) / samples.length) * 20) / 10
}

async function exported() {
  expect(await editor.controller.startExportVideo(...output)).toBe(true)
  const video = await editor.phone.files.read(output[2])
  const sound = await new OfflineAudioContext(1, 1, 48_000).decodeAudioData(await video.arrayBuffer())
  return { video, sound }
}

async function withFfmpeg<T>(use: (ffmpeg: FFmpeg) => Promise<T>): Promise<T> {
  const ffmpeg = new FFmpeg()
  await ffmpeg.load({ coreURL: core, wasmURL: wasm })
  return use(ffmpeg).finally(() => ffmpeg.terminate())
}

const streamsOf = (video: Blob): Promise<unknown> =>
  withFfmpeg(async ffmpeg => {
    await ffmpeg.writeFile('video.mp4', new Uint8Array(await video.arrayBuffer()))
    const show = ['-v', 'error', '-count_frames', '-show_streams', '-of', 'json']
    await ffmpeg.ffprobe([...show, 'video.mp4', '-o', 'streams'])
    return JSON.parse(String(await ffmpeg.readFile('streams', 'utf8')))
  })

const magentaBox = (values: Partial<RenderElement>) =>
  textElement('好', {
    textStyle: CustomTextStyle.of({ backgroundColor: 0xffff00ff }),
    position: { x: 20, y: 20 },
    size: { width: 120, height: 40 },
    ...values,
  })

/** A second of one colour, in a file that doesn't tell how its colours are meant. */
const untagged = (width: number, height: number, color: string) =>
  withFfmpeg(async ffmpeg => {
    const canvas = new OffscreenCanvas(width, height)
    const context = canvas.getContext('2d')!
    context.fillStyle = color
    context.fillRect(0, 0, width, height)
    await ffmpeg.writeFile('a.png', new Uint8Array(await (await canvas.convertToBlob()).arrayBuffer()))
    await ffmpeg.exec('-loop 1 -i a.png -t 1 -pix_fmt yuv420p -preset ultrafast a.mp4'.split(' '))
    return new Blob([(await ffmpeg.readFile('a.mp4')) as Uint8Array<ArrayBuffer>])
  })

test.each([
  [640, 480],
  [1280, 720],
])('a clip of %i by %i that does not tell its colours looks as it does in a player', async (...size) => {
  const clip = await untagged(...size, 'rgb(200 60 50)')
  const middleOf = (source: CanvasImageSource) =>
    pixelsOf(source, canvasSide).getImageData(canvasSide / 2, canvasSide / 2, 1, 1).data
  const played = await withVideo(clip, async video => middleOf(video))
  const { canvas } = (editor = await openCanvas({ '/support/untagged': clip }, ['/support/untagged']))
  const difference = () => {
    const shown = middleOf(canvas)
    return Math.max(...played.map((part, index) => Math.abs(part - shown[index]!)))
  }
  await expect.poll(difference).toBeLessThan(4)
})

test('the export looks as the preview did, and sounds as the time line says', async () => {
  const { controller, canvas, add, told, phone } = await open(wide, upright)
  await controller.selectTransfer(VideoTransferType.WHITE, 0)
  await controller.updateVideoVolume(0, 0.5)
  await add(
    RenderElement.of({
      id: 'filter',
      type: RenderElementType.Filter,
      filterType: FilterType.BlackWhite,
      duration: 0.6 * second,
    }),
  )
  await add(
    await magentaBox({
      start: 2.5 * second,
      duration: 3 * second,
      rotation: Math.PI / 2,
      animationType: AnimationType.MOVE_IN,
    }),
  )
  await add(
    RenderElement.of({
      id: 'music',
      type: RenderElementType.Music,
      audioPath: melody,
      start: 1.5 * second,
      cutStart: second,
      cutDuration: 3 * second,
    }),
  )

  const { video, sound } = await exported()
  expect(told('isDone').filter(Boolean)).toHaveLength(1)
  expect(told('progress').length).toBeGreaterThan(50)
  expect(await streamsOf(video)).toMatchObject({
    streams: [
      { codec_name: 'h264', width: 720, height: 720, nb_read_frames: '120' },
      { codec_type: 'audio', channels: 2 },
    ],
  })
  const head = await video.slice(0, 200).text()
  expect(head).toContain('moov')
  expect(colorAt(await createImageBitmap(await phone.files.read(output[0])), 187, 187)).toBe('green')

  const heard = (time: number) => [400, 700, 1000, 1300].map(hertz => loudnessOf(sound, hertz, time))
  expect([0.5, 1.6, 2.2, 3, 3.7].map(heard)).toEqual([
    [0.2, 0, 0, 0],
    [0.2, 0, 0.4, 0],
    [0, 0, 0.4, 0],
    [0, 0, 0, 0.4],
    [0, 0, 0, 0],
  ])

  await withVideo(video, async player => {
    const seen = async (time: number, ...places: [number, number][]) => {
      await seek(player, time + 0.01)
      return places.map(place => colorAt(player, ...place))
    }
    expect(await seen(0.3, [187, 187], [187, 20])).toEqual(['grey', 'black'])
    expect(await seen(0.8, [187, 187])).toEqual(['red'])
    expect(await seen(2, [187, 187], [5, 5])).toEqual(['white', 'white'])
    expect(await seen(2.5, [187, 90], [187, 280], [70, 90])).toEqual(['blue', 'yellow', 'black'])
    // Turned about its middle, the box stands upright.
    expect(await seen(3.6, [70, 90], [30, 50])).toEqual(['magenta', 'black'])

    for (const time of [0.3, 1.2, 1.8, 2.3]) {
      await seen(time)
      editing.composition!.playback.seek(time * second)
      await expect.poll(() => differenceOf(player, canvas)).toBeLessThan(2)
    }
  })
})

test('with the clips silenced, a voice-over is heard for as long as its file is', async () => {
  const { controller, add } = await open(wide, wide)
  await controller.videoVolumeOff()
  const voice = await add(
    RenderElement.of({ id: 'voice', type: RenderElementType.Audio, audioPath: melody, duration: 1000 }),
  )
  expect([voice.audioTime, voice.cutDuration]).toEqual([3 * second, 3 * second])
  const { sound } = await exported()
  expect([400, 700].map(hertz => loudnessOf(sound, hertz, 0.5))).toEqual([0, 0.4])
})

test('it plays through its clips, and draws texts only meanwhile', async () => {
  const { controller, add, told } = await open(wide, upright)
  const text = await add(await magentaBox({ isAutoFit: true }))
  await previewAt(187, 187).toBe('red')
  expect(colorAt(editor.canvas, 130, 50)).toBe('black')
  await controller.play()
  await previewAt(130, 50).toBe('magenta')
  await expect.poll(() => told('videoState'), { timeout: 30_000 }).toEqual([VideoState.PLAY, VideoState.END])
  expect(told('currentTime').at(-1)).toBe(4 * second)
  await previewAt(130, 50).toBe('blue')

  await controller.deleteElement(text.id)
  await controller.updateElement(text.toJson())
  expect(editing.composition!.timeline.elements).toEqual([])
})

test('a video of more than a minute plays on, and a sound is taken up where the video stands', async () => {
  const { controller, add, told } = await open(...Array<string>(31).fill(upright))
  const music = { id: 'music', type: RenderElementType.Music, audioPath: melody, start: 59 * second }
  await add(RenderElement.of(music))
  const sources = vi.spyOn(AudioBufferSourceNode.prototype, 'start')
  editing.composition!.playback.seek(59.5 * second)
  await controller.play()
  await expect.poll(() => told('videoState'), { timeout: 30_000 }).toEqual([VideoState.PLAY, VideoState.END])
  expect(told('currentTime').at(-1)).toBe(62 * second)
  const beginnings = sources.mock.calls.map(([, offset, length], index) => {
    const { buffer } = sources.mock.contexts[index] as AudioBufferSourceNode
    return [length, ...[700, 1000].map(hertz => loudnessOf(buffer!, hertz, offset!))]
  })
  expect(beginnings).toEqual([
    [0.5, 0.4, 0],
    [2, 0, 0.4],
  ])
})

test('a filter that is tried is seen until its panel goes, whichever way', async () => {
  const { controller, told } = await open(wide)
  await controller.currentFilterFrames()
  const [{ data }] = told('previewFilterFrame') as [{ data: Uint8Array<ArrayBuffer>[] }]
  const pictures = await Promise.all(data.map(RenderElement.loadImage))
  expect([FilterType.None, FilterType.BlackWhite].map(type => colorAt(pictures[type]!, 187, 187))).toEqual([
    'red',
    'grey',
  ])
  expect(pictures).toHaveLength(20)

  const waysOut = [
    () => controller.selectFilterAction('', FilterType.BlackWhite, false, true),
    () => page.getByRole('button', { name: '视频 1' }).click({ position: { x: 20, y: 20 } }),
  ]
  for (const leave of waysOut) {
    await controller.selectFilterAction('', FilterType.BlackWhite, false, false)
    await previewAt(187, 187).toBe('grey')
    await leave()
    await previewAt(187, 187).toBe('red')
  }
})

test('the time line moves the video, and tells what is tapped and dragged', async () => {
  const { controller, add, told } = await open(wide, upright)
  await add(await textElement('你好', { isAutoFit: true }))
  await expect.element(page.getByRole('timer')).toHaveTextContent('00:00 / 00:04')
  page.getByRole('group', { name: '时间轴' }).element().scrollLeft = 90
  await previewAt(187, 187).toBe('green')
  await expect.poll(() => told('frameScrollState')).toEqual([0, 2])

  await page.getByRole('button', { name: '转场 1：无' }).click()
  const noClip = { videoIndex: -1 }
  expect(told('clickVideo')).toEqual([noClip])
  const picture = expect.any(Uint8Array)
  await expect
    .poll(() => told('clickTransfer'))
    .toMatchObject([{ transferType: 0, videoIndex: 0, firstData: picture, secondData: picture }])

  const bar = page.getByRole('button', { name: '你好' })
  await bar.click()
  expect(told('clickElement')).toMatchObject([{ elementId: '你好', y: canvasSide + 92 }])
  await userEvent.dragAndDrop(bar.element().querySelector('[data-grip=start]')!, bar)
  const [{ start, duration, isAutoFit }] = told('element') as [RenderElement]
  expect([start + duration, isAutoFit]).toEqual([4 * second, false])
  expect(start).toBeGreaterThan(second)

  await controller.selectVideoAction(VideoActionType.Split, 1, false)
  expect(told('tip')).toEqual(['当前位置不可分割'])
  await controller.selectVideoAction(VideoActionType.Delete, 0, false)
  await controller.selectVideoAction(VideoActionType.Rotate, 0, false)
  await previewAt(280, 187).toBe('blue')
  expect([told('clickVideo'), told('videosEmpty')]).toEqual([[noClip, noClip], []])
  await controller.selectVideoAction(VideoActionType.Delete, 0, false)
  expect(told('videosEmpty')).toEqual([true])
})

test('a sound that cannot be opened is told of, and not placed', async () => {
  const { controller, told } = await open(upright)
  const sound = RenderElement.of({ id: 'sound', type: RenderElementType.Music, audioPath: spoilt })
  expect(await controller.addElement(sound.toJson())).toEqual({})
  await expect.poll(() => told('tip')).toEqual(['音频无法打开'])
})

test('a clip that cannot be opened and an export that cannot be written are told of, and the edit stays', async () => {
  const { controller, told, phone } = await open(spoilt, upright)
  expect(controller.videoInfos).toMatchObject([
    { frameWidth: 180, frameHeight: 320, frameRate: 30, duration: 2 * second },
  ])
  vi.spyOn(console, 'warn').mockImplementationOnce(() => {})
  const write = vi.spyOn(phone.files, 'write').mockRejectedValueOnce(new Error('The disk is full'))
  const twice = await Promise.all([
    controller.startExportVideo(...output),
    controller.startExportVideo(...output),
  ])
  expect([twice, write.mock.calls.length]).toEqual([[false, false], 1])
  expect(told('tip')).toEqual(['视频无法打开', '视频导出失败'])
  expect(told('isDone')).not.toContain(true)
  await exported()
})

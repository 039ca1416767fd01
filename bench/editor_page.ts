// The half of the editor's measurement that runs in the page.
import { editing } from '../src/host/browser/views/editor/composition'
import { second } from '../src/host/browser/views/editor/edit'
import { AppTextStyles } from '../src/model/custom_text_style'
import { FilterType, RenderElementType } from '../src/model/enum/editor'
import { RenderElement } from '../src/model/render_element'
import { makeClip, openCanvas, textElement, tones } from '../src/testing/editing'

const seconds = 10
const text = '今天的天气真不错，很适合和朋友出去走走。'
let editor: Awaited<ReturnType<typeof openCanvas>>

/** Movement all over the picture, so that the codecs have work to do. */
function paint(context: OffscreenCanvasRenderingContext2D, time: number) {
  for (let index = 0; index < 300; index++) {
    context.fillStyle = `hsl(${index * 37 + time * 40} 60% ${30 + (index % 50)}%)`
    context.fillRect(
      ((index * 97 + time * (index % 7) * 60) % 1400) - 120,
      ((index * 53) % 800) - 80,
      120,
      80,
    )
  }
}

export async function prepare() {
  document.body.replaceChildren()
  const clip = await makeClip({ seconds, paint, hertz: 400, width: 1280, height: 720 })
  const music = tones(...Array<number>(seconds).fill(700))
  editor = await openCanvas({ '/support/clip': clip, '/support/music': music }, ['/support/clip'])
  await editor.add(
    RenderElement.of({
      id: 'filter',
      type: RenderElementType.Filter,
      filterType: FilterType.Film,
      isAutoFit: true,
    }),
  )
  await editor.add(
    RenderElement.of({ id: 'music', type: RenderElementType.Music, audioPath: '/support/music' }),
  )
  await editor.add(await textElement('周末出游', { isAutoFit: true }))
}

async function timeOf(work: () => unknown): Promise<number> {
  const start = performance.now()
  await work()
  return performance.now() - start
}

export async function measure() {
  const { studio, playback } = editing.composition!
  const exporting = await timeOf(async () => {
    if (!(await editor.controller.startExportVideo('/support/cover', '', '/support/video')))
      throw new Error('No export')
  })

  let drawn = () => {}
  const run = studio.run.bind(studio)
  studio.run = (job, ...args) => run(job, ...args).finally(() => job === 'show' && drawn())

  let frames = 0
  drawn = () => frames++
  playback.play()
  while (playback.isPlaying) await new Promise(resolve => setTimeout(resolve, 200))
  const frameRate = frames / seconds

  const scrubs: number[] = []
  for (const time of [3.3, 7.9, 1.5, 5.1, 4.7, 8.6, 0.4])
    scrubs.push(
      await timeOf(() => {
        playback.seek(time * second)
        return new Promise<void>(resolve => (drawn = resolve))
      }),
    )
  const fitting = await timeOf(() => RenderElement.fitFontSize(text, AppTextStyles.whiteBlack, 300, 200))
  return { frameRate, scrubs, exporting, fitting }
}

import { contextOf, drawFrame } from '../draw_frame'
import type { Edit } from '../edit'
import { encode } from './encode'
import { ClipReader } from './frame_reader'
import { drawSound, openSound, openVideo, readSound } from './sources'
import { film, filteredStills, still } from './stills'

// Decodes, draws and encodes for one editing canvas, so that the page stays free for the user's fingers.

let preview: OffscreenCanvasRenderingContext2D
let previewed: Edit
const previewReader = new ClipReader()

const jobs = {
  useCanvas: (canvas: OffscreenCanvas) => void (preview = contextOf(canvas)),

  /** One at a time. `edit` is given when it has changed. */
  async show(time: number, hasOverlays: boolean, edit?: Edit) {
    if (edit) {
      for (const { raster } of previewed?.overlays ?? []) raster.close()
      previewed = edit
    }
    const picture = await previewReader.at(previewed.clips, time)
    drawFrame(preview, hasOverlays ? previewed : { ...previewed, overlays: [] }, time, picture)
  },

  openVideo,
  openSound,
  readSound,
  drawSound,
  film,
  still,
  filteredStills,
  encode,
}

export type Jobs = typeof jobs

export interface Request {
  id: number
  job: keyof Jobs
  args: unknown[]
  /** Whether the job gets a last argument with which it reports. */
  isHeard: boolean
}
export type Reply = { id: number } & ({ report: unknown } | { result: unknown } | { error: string })

const reply = (message: Reply) => postMessage(message)

addEventListener('message', async ({ data: { id, job, args, isHeard } }: MessageEvent<Request>) => {
  const work = jobs[job] as (...args: unknown[]) => unknown
  if (isHeard) args.push((report: unknown) => reply({ id, report }))
  try {
    reply({ id, result: await work(...args) })
  } catch (error) {
    reply({ id, error: String(error) })
  }
})

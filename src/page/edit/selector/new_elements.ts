import { AudioPlugin } from '../../../channel/audio_plugin'
import { CommonPlugin } from '../../../channel/common_plugin'
import { DownloadTaskManager } from '../../../manager/files/download_task_manager'
import type { CustomTextStyle } from '../../../model/custom_text_style'
import { type FilterType, RenderElementType } from '../../../model/enum/editor'
import { RenderElement } from '../../../model/render_element'
import { refitted } from '../element/frame_geometry'
import type { RenderElementCanvas } from '../element/render_element_canvas'

// What a panel's result becomes. The phone's canvas has the last word on where it lies on the time line.

const newDuration = 3_000_000
/** A sound's length is that of its cut. */
const soundDuration = 1000
const newFontSize = 30
/** From a new text to the edges of the video, so that the handles at its corners can be grasped. */
const textMargin = 15
const pictureWidth = 100
const pictureTop = 50

function atPlayhead(canvas: RenderElementCanvas, isAutoFit: boolean, values: Partial<RenderElement>) {
  const start = canvas.currentTime
  const row = canvas.getAvailableRow(start, newDuration, isAutoFit)
  const id = DownloadTaskManager.genTaskId()
  return RenderElement.of({ id, start, duration: newDuration, row, isAutoFit, ...values })
}

/** A text that is too long for one line takes more; one that would still be too high, smaller letters. */
export function newText(
  canvas: RenderElementCanvas,
  text: string,
  style: CustomTextStyle,
  isAutoFit: boolean,
) {
  const textStyle = style.copyWith({ fontSize: newFontSize })
  const room = canvas.side - 2 * textMargin
  const { width, height: wanted } = RenderElement.textSizeWithin(room, text, textStyle)
  const height = Math.min(wanted, room)
  const element = atPlayhead(canvas, isAutoFit, {
    type: RenderElementType.Text,
    text,
    textStyle,
    size: { width, height },
    position: { x: (canvas.side - width) / 2, y: (canvas.side - height) / 2 },
  })
  return height < wanted ? refitted(element) : element
}

export async function newPicture(canvas: RenderElementCanvas, imagePath: string, isAutoFit: boolean) {
  const { width, height } = await CommonPlugin.getImageSize(imagePath)
  if (!(width > 0 && height > 0)) throw new Error('The picture has no size')
  return atPlayhead(canvas, isAutoFit, {
    type: RenderElementType.Image,
    imagePath,
    size: { width: pictureWidth, height: (pictureWidth * height) / width },
    position: { x: (canvas.side - pictureWidth) / 2, y: pictureTop },
  })
}

export const newFilter = (canvas: RenderElementCanvas, filterType: FilterType, isAutoFit: boolean) =>
  atPlayhead(canvas, isAutoFit, { type: RenderElementType.Filter, filterType })

export async function newMusic(
  canvas: RenderElementCanvas,
  audioName: string,
  audioPath: string,
  cutStart: number,
) {
  const { duration } = await AudioPlugin.audioInfo(audioPath)
  return RenderElement.of({
    id: DownloadTaskManager.genTaskId(),
    type: RenderElementType.Music,
    duration: soundDuration,
    audioPath,
    audioName,
    audioTime: duration,
    cutStart,
    cutDuration: duration,
    row: canvas.getAvailableRow(canvas.currentTime, duration),
  })
}

export const newVoiceOver = (canvas: RenderElementCanvas, id: string, pcmPath: string) =>
  RenderElement.of({
    id,
    type: RenderElementType.Audio,
    start: canvas.currentTime,
    duration: soundDuration,
    audioPath: `${pcmPath}.mp3`,
    pcmPath,
    row: canvas.getAvailableRecordRow(canvas.currentTime),
  })

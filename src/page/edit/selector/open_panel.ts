import type { SelectActionType } from '../../../model/enum/editor'
import type { Point } from '../../../model/render_element'
import type { TextRequest, VideoTransferSelectorProps } from './panel_props'

// Taps on the time line, with their place in units from the top left corner of the screen.
export type ClipTap = Point & { videoIndex: number; volume: number }
export type ElementTap = Point & { elementId: string }
export type CutTap = Point & { videoIndex: number } & Omit<VideoTransferSelectorProps, 'onSelect'>

/** What is open over the editor, with what it was opened for. */
export type OpenPanel =
  | ({ type: SelectActionType.Transfer } & CutTap)
  | ({ type: SelectActionType.Video } & ClipTap)
  | ({ type: SelectActionType.Element } & ElementTap)
  | ({ type: SelectActionType.Text } & TextRequest)
  | { type: SelectActionType.None }
  | { type: SelectActionType.Filter }
  | { type: SelectActionType.Image }
  | { type: SelectActionType.Music }
  | { type: SelectActionType.Audio }

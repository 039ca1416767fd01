import type { CustomTextStyle } from '../../../model/custom_text_style'
import type { AnimationType, FilterType, VideoTransferType } from '../../../model/enum/editor'
import type { RenderElement } from '../../../model/render_element'

// All that a panel knows of the editor. It reports through these callbacks, and changes no document itself.

export interface TextRequest {
  /** The text to change, if there is one. */
  element?: RenderElement
  /** Put in by the panel: does what a tap on its tick does. */
  confirm?: () => void
}

export interface EditTextViewProps {
  /** A new object for each opening; undefined while the panel is closed. */
  request: TextRequest | undefined
  onFinish: (text: string, style: CustomTextStyle, isAutoFit: boolean) => void
  onClose: () => void
}

export interface VideoFilterSelectorProps {
  onSelectFilter: (filterType: FilterType, isClosed: boolean, isSubmit: boolean, isAutoFit: boolean) => void
}

export interface VideoStickerSelectorProps {
  onSelected: (path: string, isAutoFit: boolean) => void
  onClose: () => void
}

export interface MusicSelectorProps {
  /** `cutStart` is in microseconds. */
  onSelected: (music: { name: string; localPath: string }, cutStart: number) => void
  onClose: () => void
}

export interface AudioRecorderViewProps {
  /** As soon as the finger lifts. The path lacks its ".mp3", which is there once `converting` answers true. */
  onRecordFinished: (elementId: string, path: string, converting: Promise<boolean>) => void
  onClose: () => void
}

export interface VideoTransferSelectorProps {
  transferType: VideoTransferType
  /** The frames on both sides of the cut, as encoded pictures. */
  firstData: Uint8Array<ArrayBuffer> | null
  secondData: Uint8Array<ArrayBuffer> | null
  onSelect: (transferType: VideoTransferType) => void
}

export interface AnimationSelectorProps {
  animationType: AnimationType
  onSelect: (animationType: AnimationType) => void
}

export interface VolumeSelectorProps {
  /** From 0 to 1. */
  volume: number
  onChanged: (volume: number) => void
}

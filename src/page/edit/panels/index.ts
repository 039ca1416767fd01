import type { ComponentType } from 'preact'
import type * as Props from '../selector/panel_props'

/** The panels that the editor opens. */
export const panels: {
  EditTextView?: ComponentType<Props.EditTextViewProps>
  VideoFilterSelector?: ComponentType<Props.VideoFilterSelectorProps>
  VideoStickerSelector?: ComponentType<Props.VideoStickerSelectorProps>
  MusicSelector?: ComponentType<Props.MusicSelectorProps>
  AudioRecorderView?: ComponentType<Props.AudioRecorderViewProps>
  VideoTransferSelector?: ComponentType<Props.VideoTransferSelectorProps>
  AnimationSelector?: ComponentType<Props.AnimationSelectorProps>
  VolumeSelector?: ComponentType<Props.VolumeSelectorProps>
} = {}

import { SelectorScreen } from '../pictures/picker_screens'
import type { VideoSelectorState } from './video_selector_state'

export const VideoSelectorScreen = <Args,>({
  state,
  confirmText,
}: {
  state: VideoSelectorState<Args>
  confirmText: string
}) => (
  <SelectorScreen
    title="选择视频"
    album={state.selectorView}
    isLoading={state.isLoading}
    onBack={() => state.pop()}
    confirmText={confirmText}
    isReady={state.selectPath !== ''}
    onConfirm={() => state.confirm()}
  />
)

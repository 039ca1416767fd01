import { SelectedVideoEvent } from '../../../eventbus/events'
import { appNavigator } from '../../../navigation/navigator'
import { page } from '../../../navigation/page_state'
import type { ArgsOf } from '../../../navigation/route_types'
import { RecorderScreen } from '../../../widget/camera/recorder_screen'
import { RecorderState } from '../../../widget/camera/recorder_state'
import { VideoPreviewScreen } from '../../../widget/video/video_preview'
import { VideoPreviewState } from '../../../widget/video/video_preview_state'
import { VideoSelectorScreen } from '../../../widget/video/video_selector'
import { VideoSelectorState } from '../../../widget/video/video_selector_state'
import { endPick } from './end_pick'

// The three screens on which a video is picked for a message. Each hands on where the pick returns to.

type Pick = ArgsOf<'/videoSelector'>

const preview = ({ fromRouteName }: Pick, path: string) =>
  void appNavigator.push('/videoPreview', { path, fromRouteName })
const send = ({ fromRouteName }: Pick, path: string) => endPick(fromRouteName, new SelectedVideoEvent(path))

class ChatVideoSelectorState extends VideoSelectorState<Pick> {
  protected openPreview = (path: string) => preview(this.args, path)
  protected openCamera = () => void appNavigator.push('/startRecord', this.args)
  protected take = (path: string) => send(this.args, path)
}

export const VideoSelector = page(ChatVideoSelectorState, ({ state }) => (
  <VideoSelectorScreen state={state} confirmText="发送" />
))

class StartRecordPageState extends RecorderState<Pick> {
  protected openPreview = (path: string) => preview(this.args, path)
}

export const StartRecordPage = page(StartRecordPageState, ({ state }) => (
  <RecorderScreen state={state} heading="拍摄" onClose={() => state.pop()} />
))

export const VideoPreviewPage = page(VideoPreviewState<ArgsOf<'/videoPreview'>>, ({ state }) => (
  <VideoPreviewScreen state={state} confirmText="发送" onConfirm={() => send(state.args, state.args.path)} />
))

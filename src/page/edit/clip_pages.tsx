import { eventBus } from '../../eventbus/event_bus'
import { AddVideosEvent } from '../../eventbus/events'
import { appNavigator } from '../../navigation/navigator'
import { page } from '../../navigation/page_state'
import type { ArgsOf } from '../../navigation/route_types'
import { VideoPreviewScreen } from '../../widget/video/video_preview'
import { VideoPreviewState } from '../../widget/video/video_preview_state'
import { VideoSelectorScreen } from '../../widget/video/video_selector'
import { VideoSelectorState } from '../../widget/video/video_selector_state'

// The screens on which a clip is picked: for a new edit from the post's composer, or else for the edit that is open.

type Purpose = Required<ArgsOf<'/mediaVideoSelector'>>

const confirmText = ({ isFromHomePage }: Purpose) => (isFromHomePage ? '下一步' : '添加')

function handOver({ isFromHomePage, videoIndex }: Purpose, path: string) {
  if (isFromHomePage) {
    void appNavigator.pushAndRemoveUntil('/editVideo', ({ name }) => name === '/mediaVideoSelector', {
      videoPaths: [path],
    })
    return
  }
  eventBus.fire(new AddVideosEvent(videoIndex, [path]))
  appNavigator.popUntil('/editVideo')
}

class MediaVideoSelectorPageState extends VideoSelectorState<Partial<Purpose>> {
  get purpose(): Purpose {
    return { isFromHomePage: false, videoIndex: -1, ...this.args }
  }

  protected openPreview = (path: string) =>
    void appNavigator.push('/mediaVideoPreview', { path, ...this.purpose })
  protected openCamera = () => void appNavigator.push('/camera', this.purpose)
  protected take = (path: string) => handOver(this.purpose, path)
}

export const MediaVideoSelectorPage = page(MediaVideoSelectorPageState, ({ state }) => (
  <VideoSelectorScreen state={state} confirmText={confirmText(state.purpose)} />
))

export const MediaVideoPreviewPage = page(VideoPreviewState<ArgsOf<'/mediaVideoPreview'>>, ({ state }) => (
  <VideoPreviewScreen
    state={state}
    confirmText={confirmText(state.args)}
    onConfirm={() => handOver(state.args, state.args.path)}
  />
))

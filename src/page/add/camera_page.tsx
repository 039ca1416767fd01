import { appNavigator } from '../../navigation/navigator'
import { page } from '../../navigation/page_state'
import type { ArgsOf } from '../../navigation/route_types'
import { RecorderScreen } from '../../widget/camera/recorder_screen'
import { RecorderState } from '../../widget/camera/recorder_state'

class CameraPageState extends RecorderState<ArgsOf<'/camera'>> {
  protected openPreview = (path: string) =>
    void appNavigator.push('/mediaVideoPreview', { path, ...this.args })

  close() {
    if (!this.isRecording) this.pop()
  }
}

/** Records a clip for the video editor. */
export const CameraPage = page(CameraPageState, ({ state }) => (
  <RecorderScreen state={state} heading="发布动态" buttonSize={150} onClose={() => state.close()} />
))

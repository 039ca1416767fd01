import { keepScreenOnDuringWork } from '../../channel/screen'
import { VideoExportEvent } from '../../eventbus/events'
import { appNavigator } from '../../navigation/navigator'
import { page, PageState, state } from '../../navigation/page_state'
import { routeKinds } from '../../navigation/route_kinds'
import { showErrorSnackBar } from '../../utils/message'
import { ProgressCard } from '../../widget/waiting/progress_card'

/** Starts an export, and answers whether it has succeeded. The phone tells the user why it hasn't. */
type Export = () => Promise<boolean>

class ProcessVideoDialogState extends PageState<Export, true> {
  @state accessor progress = 0

  override initState() {
    this.listen(VideoExportEvent, ({ progress, isDone }) => {
      this.progress = progress
      if (isDone) this.pop(true)
    })
    this.endWith(keepScreenOnDuringWork())
    void this.#export()
  }

  override onBack = () => false

  async #export() {
    const hasSucceeded = await this.args().catch(() => showErrorSnackBar('视频导出失败'))
    if (!hasSucceeded) this.pop()
  }
}

const ProcessVideoDialog = page(ProcessVideoDialogState, ({ state }) => (
  <ProgressCard progress={state.progress} text="正在处理视频" />
))

/** Covers the editor for as long as an export runs; true when the video and its cover are written. */
export const showProcessVideoDialog = (start: Export) =>
  appNavigator.show(ProcessVideoDialog, start, routeKinds.overlay)

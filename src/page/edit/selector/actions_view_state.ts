import type { CustomTextStyle } from '../../../model/custom_text_style'
import { ElementActionType, FilterType, SelectActionType, VideoActionType } from '../../../model/enum/editor'
import { ElementEditAction, type RenderElement } from '../../../model/render_element'
import { showErrorSnackBar } from '../../../utils/message'
import { checkShowPermissionDialog } from '../../../widget/permissions'
import { refitted } from '../element/frame_geometry'
import { editElement, type Editing, type ElementEdits } from '../element_edits'
import { showTransferSelector } from './floating_dialog'
import { newFilter, newMusic, newPicture, newText, newVoiceOver } from './new_elements'
import type { CutTap, OpenPanel } from './open_panel'

/** Keeps the one panel that is open, and turns what panels report into elements. */
export class ActionsViewState {
  panel: OpenPanel = { type: SelectActionType.None }

  constructor(
    readonly editing: Editing & { redraw(): void },
    private readonly edits: ElementEdits,
  ) {}

  get selectType() {
    return this.panel.type
  }

  async open(panel: OpenPanel) {
    if (panel.type === SelectActionType.Audio && !(await checkShowPermissionDialog('microphone'))) return
    if (!this.editing.mounted) return
    // However its panel is left, a filter that was only tried is no part of the video.
    if (this.selectType === SelectActionType.Filter)
      void this.editing.controller.selectFilterAction('', FilterType.None, true, false)
    this.#show(panel)
    if (panel.type === SelectActionType.Transfer) await this.#chooseTransfer(panel)
  }

  reset = () => void this.open({ type: SelectActionType.None })

  /** As `reset`, where the time line doesn't know of it: it lets go of what was tapped. */
  close() {
    const { panel } = this
    const { controller } = this.editing
    this.reset()
    if (panel.type === SelectActionType.Element)
      void controller.selectElementAction(ElementActionType.None, panel.elementId, true)
    if (panel.type === SelectActionType.Video)
      void controller.selectVideoAction(VideoActionType.None, panel.videoIndex, true)
  }

  /** What is being typed is meant to be in the video. */
  confirmText() {
    if (this.panel.type === SelectActionType.Text) this.panel.confirm?.()
  }

  finishText = (text: string, textStyle: CustomTextStyle, isAutoFit: boolean) => {
    const { panel } = this
    const { canvas } = this.editing
    const edited =
      panel.type === SelectActionType.Text && panel.element && canvas.findElement(panel.element.id)
    // At once, since an export may follow.
    void (edited
      ? this.edits.apply(ElementEditAction.Update, refitted(edited.copyWith({ text, textStyle, isAutoFit })))
      : this.edits.apply(ElementEditAction.Add, newText(canvas, text, textStyle, isAutoFit)))
    this.reset()
  }

  selectFilter = (filterType: FilterType, isClosed: boolean, isSubmit: boolean, isAutoFit: boolean) => {
    // A reel may come to rest after its panel has gone.
    if (this.selectType !== SelectActionType.Filter) return
    if (isClosed || isSubmit) this.#show({ type: SelectActionType.None })
    if (isSubmit && filterType !== FilterType.None)
      editElement(ElementEditAction.Add, newFilter(this.editing.canvas, filterType, isAutoFit))
    void this.editing.controller.selectFilterAction('', filterType, isClosed, isSubmit)
  }

  /** The panel stays, for more of them. */
  addPicture = (path: string, isAutoFit: boolean) =>
    void this.#addWhenRead(newPicture(this.editing.canvas, path, isAutoFit), '图片加载失败')

  addMusic = ({ name, localPath }: { name: string; localPath: string }, cutStart: number) => {
    this.reset()
    void this.#addWhenRead(newMusic(this.editing.canvas, name, localPath, cutStart), '音频无法打开')
  }

  /** Its conversion takes a while, in which the playhead may be moved and another panel opened. */
  addVoiceOver = (elementId: string, path: string, converting: Promise<boolean>) => {
    const { panel } = this
    const element = newVoiceOver(this.editing.canvas, elementId, path)
    const converted = converting.then(isConverted => {
      if (isConverted && this.panel === panel) this.reset()
      return isConverted ? element : undefined
    })
    void this.edits.addWhenReady(converted)
  }

  #addWhenRead(reading: Promise<RenderElement>, failureText: string) {
    return this.edits.addWhenReady(reading.catch(() => showErrorSnackBar(failureText)))
  }

  async #chooseTransfer(cut: OpenPanel & CutTap) {
    const { x, videoIndex, transferType, firstData, secondData } = cut
    await showTransferSelector(
      { x },
      {
        transferType,
        firstData,
        secondData,
        onSelect: chosen => void this.editing.controller.selectTransfer(chosen, videoIndex),
      },
    )
    if (this.panel === cut) this.reset()
  }

  #show(panel: OpenPanel) {
    this.panel = panel
    this.editing.canvas.set({ ignorePointer: panel.type === SelectActionType.Video })
    this.editing.redraw()
  }
}

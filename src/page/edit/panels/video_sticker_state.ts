import { eventBus } from '../../../eventbus/event_bus'
import { StickerSelectEvent } from '../../../eventbus/events'
import { localPath } from '../../../manager/files/source_url'
import { PageState, state } from '../../../navigation/page_state'
import { PreferenceData } from '../../../utils/preferences'
import { runBusy } from '../../../utils/run_busy'
import { mayUsePhotos } from '../../../widget/pictures/photo_openers'
import { EditConfig } from '../edit_config'
import type { VideoStickerSelectorProps } from '../selector/panel_props'

export const albumTab = 1

export class VideoStickerSelectorState extends PageState<VideoStickerSelectorProps> {
  @state accessor selectedTab = 0
  @state accessor isAutoFit = PreferenceData.isAutoFitImage.getValue()
  /** The keys of their pictures. */
  @state accessor stickers: string[] = []
  @state accessor isLoading = false

  override initState() {
    this.listen(StickerSelectEvent, ({ selectPath }) => this.args.onSelected(selectPath, this.isAutoFit))
    void this.loadStickers()
  }

  loadStickers() {
    return runBusy(this, 'isLoading', async () => (this.stickers = await EditConfig.readStickerConfigFile()))
  }

  async showTab(tab: number) {
    if (tab !== albumTab || (await mayUsePhotos())) this.selectedTab = tab
  }

  /** A sticker whose picture hasn't come can't be chosen. */
  async pickSticker(key: string) {
    const path = await localPath(key)
    if (path) eventBus.fire(new StickerSelectEvent(path))
  }
}

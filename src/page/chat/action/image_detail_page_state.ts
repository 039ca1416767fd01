import { savePicture } from '../../../manager/files/save_to_gallery'
import { fetchFile, localPath } from '../../../manager/files/source_url'
import { state } from '../../../navigation/page_state'
import type { ArgsOf } from '../../../navigation/route_types'
import { Network } from '../../../net/network'
import { DarkPageState } from '../../../widget/dark_page_state'
import { isColorText } from '../../../widget/pictures/cached_image'

export class ImageDetailPageState extends DarkPageState<ArgsOf<'/imageDetail'>> {
  /** Of the large picture. It is `looking` while the phone's own files are searched for it. */
  @state accessor status: 'looking' | 'awaited' | 'failed' | 'ready' = 'looking'
  /** From 0 to 1. */
  @state accessor progress = 0

  override initState() {
    super.initState()
    if (!this.args.imageBytes) void this.#load()
  }

  /** The opener's reason why the picture may be gone, until it turns out to be there. */
  get errorResponse() {
    return this.status === 'looking' || this.status === 'ready' ? undefined : this.args.imageErrorResponse
  }

  saveFile = () => savePicture(this.args.largePath, () => '图片已保存到相册')

  async #load() {
    const { largePath } = this.args
    this.status = (await localPath(largePath)) ? 'ready' : 'awaited'
    if (this.status === 'ready' || !largePath || isColorText(largePath) || !Network.isNetworkAvailable())
      return
    // Opened again meanwhile, it goes on with the same transfer.
    const { code } = await fetchFile(largePath, part => (this.progress = part))
    this.status = code === 0 ? 'ready' : 'failed'
  }
}

import { phone } from '../../channel/phone'
import { shareFile } from '../../channel/share'
import { pictureSavedAs, savePicture } from '../../manager/files/save_to_gallery'
import { PageState, state } from '../../navigation/page_state'
import { DirectoryInfo } from '../../utils/directory_info'
import { showToast } from '../../utils/message'
import { runBusy } from '../../utils/run_busy'

/** Turns a card into a picture, for the gallery or for another app; one at a time. */
export class ShareCardState extends PageState<{ capture: () => Promise<Blob> }> {
  @state accessor isBusy = false

  save = () => this.#withPicture(savePicture, '保存失败，请重试')

  share = () =>
    this.#withPicture(async path => {
      const place = await shareFile(path, 'share')
      if (place) showToast(pictureSavedAs(place))
    }, '分享失败，请重试')

  #withPicture(use: (path: string) => Promise<void>, failureText: string) {
    const work = async () => {
      const picture = await this.args.capture().catch((error: unknown) => {
        // A card that has left the screen has no size any more.
        if (this.mounted) throw error
      })
      if (!picture || !this.mounted) return
      const path = `${DirectoryInfo.mCachePath}/share.png`
      await phone().files.write(path, picture)
      await use(path)
    }
    return runBusy(this, 'isBusy', work, failureText)
  }
}

import { OSSPlugin } from '../../../channel/oss_plugin'
import { StickerSelectEvent } from '../../../eventbus/events'
import { appNavigator } from '../../../navigation/navigator'
import { PageState, state } from '../../../navigation/page_state'
import { hearPick } from '../../../navigation/picks'
import { showErrorSnackBar } from '../../../utils/message'
import { mayUsePhotos } from '../../../widget/pictures/photo_openers'

export const longestDescription = 500
const mostPictures = 3

/** The server takes no feedback yet: a valid form is locked, and nothing is sent. */
export class FeedbackPageState extends PageState {
  @state accessor description = ''
  @state accessor pictures: string[] = []
  isBusy = false

  async addPicture() {
    if (this.pictures.length >= mostPictures) return showErrorSnackBar('最多上传3张图片')
    if (this.isBusy || !(await mayUsePhotos()) || !this.isInFront) return
    hearPick(this, StickerSelectEvent, ({ selectPath }) => {
      if (appNavigator.top?.name !== '/albumSelector') return
      this.pictures = [...this.pictures, selectPath]
      appNavigator.popUntil('/feedback')
    })
    void appNavigator.push('/albumSelector', { title: '选择图片' })
  }

  removePicture(index: number) {
    if (!this.isBusy) this.pictures = this.pictures.toSpliced(index, 1)
  }

  submit() {
    if (!this.description) return showErrorSnackBar('请填写问题与意见描述')
    if (this.description.length > longestDescription) return showErrorSnackBar('最多填写500字描述')
    this.isBusy = true
  }

  leave() {
    if (this.isBusy) void OSSPlugin.cancelPutObjects()
    this.pop()
  }
}

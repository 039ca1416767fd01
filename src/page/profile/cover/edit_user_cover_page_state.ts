import { phone } from '../../../channel/phone'
import { StickerSelectEvent } from '../../../eventbus/events'
import { changeLoginUser, saveLoginUser } from '../../../manager/account/login_user'
import { savePicture } from '../../../manager/files/save_to_gallery'
import { OSSPutType } from '../../../model/enum/enums'
import { User } from '../../../model/user'
import { appNavigator } from '../../../navigation/navigator'
import { PageState, state } from '../../../navigation/page_state'
import { hearPick } from '../../../navigation/picks'
import type { ArgsOf } from '../../../navigation/route_types'
import { HttpApi } from '../../../net/http_api'
import { toTakePhotoPage, toUserCoverSelector } from '../../../widget/pictures/photo_openers'
import { cropFromAlbum, setPicture } from '../../../widget/pictures/square_pictures'
import { largeCover } from './cover_look'

/** How long the cover grows out of the profile, and shrinks back into it. In milliseconds. */
export const growing = 350

export class EditUserCoverPageState extends PageState<ArgsOf<'/editUserCover'>> {
  @state accessor user = new User()
  @state accessor isClosing = false
  isUploading = false

  override initState() {
    this.user = this.args.user
  }

  close() {
    this.isClosing = true
    this.setTimer(growing, () => this.pop())
  }

  async takePhoto() {
    const path = await toTakePhotoPage()
    if (!path) return
    const file = await phone().files.read(path)
    if (this.isInFront) await this.#updateUserCover(await appNavigator.push('/cropUserCover', { file }))
  }

  async choosePicture() {
    hearPick(this, StickerSelectEvent, ({ selectPath }) => void this.#cropFromAlbum(selectPath))
    await toUserCoverSelector()
  }

  startDownload = () => savePicture(largeCover(this.user))

  async #cropFromAlbum(path: string) {
    await this.#updateUserCover(await cropFromAlbum(this, path, '/cropUserCover'))
  }

  async #updateUserCover(bytes: Uint8Array | undefined) {
    if (!bytes || !this.mounted) return
    const reply = await setPicture(this, bytes, {
      type: OSSPutType.UserCover,
      name: '封面',
      set: ({ key, requestId }) =>
        changeLoginUser({}, () => HttpApi.updateUserCover({ cover: key, requestId })),
    })
    if (!reply) return
    this.user = reply.user
    saveLoginUser(this.user)
  }
}

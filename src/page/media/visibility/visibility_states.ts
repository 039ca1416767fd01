import { MediaCache, mediaChanges } from '../../../cache/media_cache'
import { eventBus } from '../../../eventbus/event_bus'
import { UpdateMediaPermissionEvent } from '../../../eventbus/events'
import { account } from '../../../model/account'
import { Media } from '../../../model/chat'
import { MediaPermissionType } from '../../../model/enum/enums'
import { PageState, state } from '../../../navigation/page_state'
import type { ArgsOf } from '../../../navigation/route_types'
import { HttpApi } from '../../../net/http_api'
import { showErrorSnackBar } from '../../../utils/message'
import { runBusy } from '../../../utils/run_busy'
import { isPartial, permissionOptions } from '../../../widget/permission_options'
import { Audience } from './audience'

export class MediaPermissionUserPageState extends PageState<ArgsOf<'/mediaPermissionUser'>> {
  audience!: Audience

  override initState() {
    this.audience = new Audience(this.args.mediaId, () => this.redraw())
    void this.audience.loadMore()
  }
}

export class EditMediaPermissionPageState extends PageState<ArgsOf<'/editMediaPermission'>> {
  @state accessor selectedType = MediaPermissionType.UnKnown
  /** Only of a post whose visibility names people. */
  audience: Audience | undefined
  isSaving = false

  override initState() {
    const { mediaId, permissionType } = this.args
    this.selectedType = permissionType
    if (!isPartial(permissionType)) return
    this.audience = new Audience(mediaId, () => this.redraw())
    void this.audience.loadMore()
  }

  /** People can't be picked here: a kind that names them can only be kept. */
  get options() {
    return permissionOptions.filter(({ value }) => !isPartial(value) || value === this.args.permissionType)
  }

  async save() {
    const { mediaId } = this.args
    const permissionType = this.selectedType
    if (permissionType === this.args.permissionType) return
    await runBusy(this, 'isSaving', async () => {
      const isSameAccount = account.watch()
      const { mark } = mediaChanges
      // At once, since the user may leave and come back to it before the server has answered.
      eventBus.fire(new UpdateMediaPermissionEvent(mediaId, permissionType))
      const reply = await mediaChanges.save(mediaId, { permissionType }, () =>
        HttpApi.setMediaReadablePermission({ mediaId, permissionType }),
      )
      if (!reply || !isSameAccount()) return
      if (reply.code !== 0) {
        const before = Media.of({ id: mediaId, permissionType: this.args.permissionType })
        const kept = mediaChanges.applyTo(before, mark)
        eventBus.fire(new UpdateMediaPermissionEvent(mediaId, kept.permissionType))
        return showErrorSnackBar(reply.msg)
      }
      await MediaCache.updatePermission(mediaId, permissionType)
      this.pop()
    })
  }
}

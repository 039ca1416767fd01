import { MediaPermissionType } from '../../../model/enum/enums'
import { PageState, state } from '../../../navigation/page_state'
import type { ArgsOf } from '../../../navigation/route_types'
import { showErrorSnackBar } from '../../../utils/message'
import { runBusy } from '../../../utils/run_busy'
import { isPartial, permissionOptions } from '../../../widget/post_visibility'
import { Audience } from './audience'
import { changeVisibility, isUncertain } from './visibility_changes'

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
  @state accessor isSaving = false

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
    const { mediaId, permissionType } = this.args
    if (this.selectedType === permissionType && !isUncertain(mediaId)) return
    await runBusy(this, 'isSaving', async () => {
      const outcome = await changeVisibility(mediaId, permissionType, this.selectedType)
      if (outcome?.isDone) this.pop()
      else if (outcome) showErrorSnackBar(outcome.msg)
    })
  }
}

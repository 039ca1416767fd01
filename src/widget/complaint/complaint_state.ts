import { CommonPlugin } from '../../channel/common_plugin'
import { account } from '../../model/account'
import { ComplaintType, type ObjectType } from '../../model/enum/enums'
import { PageState, state } from '../../navigation/page_state'
import { HttpApi } from '../../net/http_api'
import { showErrorSnackBar, showToast } from '../../utils/message'
import { runBusy } from '../../utils/run_busy'

export interface ComplaintObject {
  objectType: ObjectType
  objectId: string
}

/** A screen that reports something to the server, for one of five reasons. */
export abstract class ComplaintState<Args> extends PageState<Args> {
  @state accessor complaintType = ComplaintType.Fake
  @state accessor isSubmitting = false

  /** What is reported. Without it nothing is sent. */
  protected abstract get object(): ComplaintObject | undefined

  protected showFailure(text: string) {
    showErrorSnackBar(text)
  }

  async submit() {
    const { object } = this
    if (!object || !this.mounted) return
    await runBusy(this, 'isSubmitting', async () => {
      const isSameAccount = account.watch()
      const deviceInfo = await CommonPlugin.deviceInfo()
      if (!isSameAccount()) return
      const reply = await HttpApi.addComplaint({ ...object, complaintType: this.complaintType, deviceInfo })
      if (!isSameAccount()) return
      if (reply.code !== 0) return this.showFailure(reply.msg)
      showToast('已提交')
      if (this.mounted) this.pop()
    })
  }
}

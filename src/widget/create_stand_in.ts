import { eventBus } from '../eventbus/event_bus'
import { EditAIStandInEvent } from '../eventbus/events'
import { account } from '../model/account'
import { appNavigator } from '../navigation/navigator'
import { HttpApi } from '../net/http_api'
import { showErrorSnackBar } from '../utils/message'

/**
 * For a user who isn't known to have a stand-in: leads to the questionnaire that makes one. That would replace the one
 * there is, so the server is asked first.
 */
export async function createStandIn(): Promise<void> {
  const isSameAccount = account.watch()
  const opener = appNavigator.top
  const reply = await appNavigator.showBusy(HttpApi.IsSetAIStandInSetting())
  if (!isSameAccount()) return
  if (reply.code !== 0) return showErrorSnackBar(reply.msg)
  if (reply.isSet) eventBus.fire(new EditAIStandInEvent())
  if (appNavigator.top === opener)
    void appNavigator.push(reply.isSet ? '/user_ai_stand_in' : '/ai_stand_in_settings')
}

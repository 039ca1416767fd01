import { Synchronisation } from '../cache/synchronisation'
import { HttpApi } from '../net/http_api'
import { PreferenceData } from './preferences'
import { withStoredFields } from './stored_fields'

const { showInAppNotification, showNotificationDetail } = PreferenceData

const sync = new Synchronisation({
  flag: PreferenceData.isMessageSettingSync,
  async fetch(isCurrent) {
    const reply = await HttpApi.getMessageSetting()
    if (!isCurrent()) return false
    if (reply.code !== 0) throw new Error(reply.msg)
    showNotificationDetail.setVal(reply.showNotificationDetail === 1)
    showInAppNotification.setVal(reply.showInAppNotification === 1)
    return true
  },
  errorText: '同步消息设置失败',
})

/** How new messages make themselves known. */
export const PrefsMessageSetting = withStoredFields(
  { showInAppNotification, showNotificationDetail },
  {
    get isSyncing() {
      return sync.isRunning
    },
    syncMessageSetting: () => sync.run(),
    /** The server has just taken one. */
    noteChange: () => sync.noteChange(),
  },
)

import { Synchronisation } from '../../answers/synchronisation'
import { MessageSettingSynchronizedEvent } from '../../eventbus/events'
import { HttpApi } from '../../net/http_api'
import { PreferenceData } from '../../utils/preferences'
import { withStoredFields } from '../../utils/stored_fields'

const { showInAppNotification, showNotificationDetail } = PreferenceData
const entries = { showInAppNotification, showNotificationDetail }

const sync = new Synchronisation({
  flag: PreferenceData.isMessageSettingSync,
  entries: Object.values(entries),
  async fetch(isCurrent) {
    const reply = await HttpApi.getMessageSetting()
    if (!isCurrent()) return false
    if (reply.code !== 0) throw new Error(reply.msg)
    showNotificationDetail.setVal(reply.showNotificationDetail === 1)
    showInAppNotification.setVal(reply.showInAppNotification === 1)
    return true
  },
  event: MessageSettingSynchronizedEvent,
  errorText: '同步消息设置失败',
})

/** How new messages make themselves known. */
export const PrefsMessageSetting = withStoredFields(entries, {
  get isSyncing() {
    return sync.isRunning
  },
  syncMessageSetting: () => sync.run(),
  /** A change of one may have been taken or not. */
  runAnew: () => sync.runAnew(),
  /** The server has just taken one. */
  noteChange: () => sync.noteChange(),
})

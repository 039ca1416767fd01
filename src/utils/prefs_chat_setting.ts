import { Synchronisation } from '../cache/synchronisation'
import { ChatSettingSynchronizedEvent } from '../eventbus/events'
import { account } from '../model/account'
import { HttpApi } from '../net/http_api'
import { PreferenceData } from './preferences'

const { chatSessionHideNicknameIds, chatSessionDoNotDisturbIds, chatSessionTopIds } = PreferenceData

const requests = [
  { request: HttpApi.getHideNicknameChatSession, entry: chatSessionHideNicknameIds },
  { request: HttpApi.getChatSessionDoNotDisturb, entry: chatSessionDoNotDisturbIds },
  { request: HttpApi.getChatSessionTop, entry: chatSessionTopIds },
]

const sync = new Synchronisation({
  flag: PreferenceData.isChatSettingSync,
  async fetch(isCurrent) {
    let isComplete = true
    for (const { request, entry } of requests) {
      const reply = await request()
      if (!isCurrent()) return false
      if (reply.code === 0) entry.setVal(reply.sessionIds)
      else isComplete = false
    }
    if (!isComplete) throw new Error('Not all conversation settings could be fetched')
    return true
  },
  load: () => PrefsChatSetting.loadChatSetting(),
  event: ChatSettingSynchronizedEvent,
  errorText: '同步聊天设置失败',
})

/** Which conversations are pinned, silenced or without nicknames, by id. */
export const PrefsChatSetting = {
  get chatSessionHideNicknameIds() {
    return account.hideNicknameIds
  },
  get chatSessionDoNotDisturbIds() {
    return account.doNotDisturbIds
  },
  get chatSessionTopIds() {
    return account.topIds
  },

  get isSyncing() {
    return sync.isRunning
  },
  syncChatSetting: () => sync.run(),

  loadChatSetting() {
    account.hideNicknameIds = chatSessionHideNicknameIds.getValue()
    account.doNotDisturbIds = chatSessionDoNotDisturbIds.getValue()
    account.topIds = chatSessionTopIds.getValue()
  },
}

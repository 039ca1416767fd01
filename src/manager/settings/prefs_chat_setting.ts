import { Synchronisation } from '../../answers/synchronisation'
import { eventBus } from '../../eventbus/event_bus'
import { ChatGroupUpdateEvent, ChatSettingSynchronizedEvent } from '../../eventbus/events'
import { account } from '../../model/account'
import { HttpApi } from '../../net/http_api'
import type { BaseResponse } from '../../net/response/base_response'
import { isUnanswered } from '../../net/response/failure_code'
import { PreferenceData } from '../../utils/preferences'
import { ServerSetting } from './server_setting'

const { chatSessionHideNicknameIds, chatSessionDoNotDisturbIds, chatSessionTopIds } = PreferenceData

const requests = [
  { request: HttpApi.getHideNicknameChatSession, entry: chatSessionHideNicknameIds },
  { request: HttpApi.getChatSessionDoNotDisturb, entry: chatSessionDoNotDisturbIds },
  { request: HttpApi.getChatSessionTop, entry: chatSessionTopIds },
]

const sync = new Synchronisation({
  flag: PreferenceData.isChatSettingSync,
  entries: requests.map(({ entry }) => entry),
  async fetch(isCurrent) {
    let isComplete = true
    for (const { request, entry } of requests) {
      const reply = await request()
      if (!isCurrent()) return false
      if (reply.code === 0) entry.setVal(reply.sessionIds)
      else isComplete = false
      // All are asked for again when the connection returns. Whoever went on here might be told of that too early.
      if (isUnanswered(reply)) break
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

/** Of each conversation; a list has the ids of those for which it is on. */
const switchFor = (
  list: 'chatSessionTopIds' | 'chatSessionDoNotDisturbIds' | 'chatSessionHideNicknameIds',
  send: (isOn: boolean, sessionId: string) => Promise<BaseResponse>,
) => {
  const getValue = (sessionId: string) => PrefsChatSetting[list].includes(sessionId)
  const setVal = (isOn: boolean, sessionId: string) => {
    const others = PreferenceData[list].getValue().filter(id => id !== sessionId)
    PreferenceData[list].setVal(isOn ? [...others, sessionId] : others)
    PrefsChatSetting.loadChatSetting()
    // The list has it among its rows, and the open screens of a group show its members' names accordingly.
    eventBus.fire(new ChatGroupUpdateEvent(sessionId))
  }
  return new ServerSetting<boolean>({ getValue, setVal }, send, sync)
}

/** What the user changes of it. */
export const chatSwitches = {
  top: switchFor('chatSessionTopIds', (top, sessionId) => HttpApi.setChatSessionTop({ sessionId, top })),
  doNotDisturb: switchFor('chatSessionDoNotDisturbIds', (doNotDisturb, sessionId) =>
    HttpApi.setChatSessionDoNotDisturb({ sessionId, doNotDisturb }),
  ),
  hideNickname: switchFor('chatSessionHideNicknameIds', (hide, sessionId) =>
    HttpApi.hideChatSessionNickname({ sessionId, hide }),
  ),
}

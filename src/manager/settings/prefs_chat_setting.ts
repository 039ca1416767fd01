import { Synchronisation } from '../../answers/synchronisation'
import { eventBus } from '../../eventbus/event_bus'
import { ChatGroupUpdateEvent, ChatSettingSynchronizedEvent } from '../../eventbus/events'
import { account } from '../../model/account'
import { HttpApi } from '../../net/http_api'
import type { BaseResponse } from '../../net/response/base_response'
import { isUnanswered, isUnsure } from '../../net/response/failure_code'
import { showErrorSnackBar } from '../../utils/message'
import { PreferenceData } from '../../utils/preferences'
import { TurnsByKey } from '../../utils/turns'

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

  setTop: (sessionId: string, top: boolean) =>
    change(
      sessionId,
      () => HttpApi.setChatSessionTop({ sessionId, top }),
      () => PreferenceData.saveChatSessionTopIds(switched(chatSessionTopIds.getValue(), sessionId, top)),
    ),

  setDoNotDisturb: (sessionId: string, doNotDisturb: boolean) =>
    change(
      sessionId,
      () => HttpApi.setChatSessionDoNotDisturb({ sessionId, doNotDisturb }),
      () =>
        PreferenceData.saveChatSessionDoNotDisturbIds(
          switched(chatSessionDoNotDisturbIds.getValue(), sessionId, doNotDisturb),
        ),
    ),

  setHideNickname: (sessionId: string, hide: boolean) =>
    change(
      sessionId,
      () => HttpApi.hideChatSessionNickname({ sessionId, hide }),
      () =>
        PreferenceData.saveChatSessionHideNicknameIds(
          switched(chatSessionHideNicknameIds.getValue(), sessionId, hide),
        ),
    ),
}

const switched = (ids: string[], id: string, isOn: boolean) => [
  ...ids.filter(other => other !== id),
  ...(isOn ? [id] : []),
]

const turns = new TurnsByKey()

/**
 * Keeps a change once the server has taken it, and tells whether it has. A refusal is shown; after a lost reply the
 * server tells what holds. Changes are sent one after another, so that of two quick ones the last counts.
 */
function change(sessionId: string, send: () => Promise<BaseResponse>, save: () => void): Promise<boolean> {
  const isCurrent = account.watch()
  return turns.take(account.loginUserId, async () => {
    if (!isCurrent()) return false
    const reply = await send()
    if (!isCurrent()) return false
    if (reply.code !== 0) {
      if (isUnsure(reply)) await sync.runAnew()
      if (isCurrent()) showErrorSnackBar(reply.msg)
      return false
    }
    sync.noteChange()
    save()
    PrefsChatSetting.loadChatSetting()
    // The list has it among its rows, and the open screens of a group show its members' names accordingly.
    eventBus.fire(new ChatGroupUpdateEvent(sessionId))
    return true
  })
}

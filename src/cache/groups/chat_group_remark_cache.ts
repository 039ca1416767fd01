import {
  ChatGroupRemarkSynchronizedEvent,
  ChatGroupRemarkUpdateEvent,
  ChatGroupUpdateEvent,
} from '../../eventbus/events'
import { account } from '../../model/account'
import { HttpApi } from '../../net/http_api'
import { PreferenceData } from '../../utils/preferences'
import { RemarkCache } from '../people/remark_cache'

class ChatGroupRemarks extends RemarkCache {
  constructor() {
    super({
      table: 'chat_group_remark',
      idColumn: 'chat_group_id',
      remarks: account.chatGroupRemarks,
      flag: PreferenceData.isChatGroupRemarksSync,
      request: () => HttpApi.getChatGroupRemarks(),
      synchronizedEvent: ChatGroupRemarkSynchronizedEvent,
      updateEvents: id => [new ChatGroupRemarkUpdateEvent(), new ChatGroupUpdateEvent(id)],
      errorText: '同步群聊备注出错！',
    })
  }

  syncChatGroupRemarks = () => this.sync.run()
}

export const ChatGroupRemarkCache = new ChatGroupRemarks()

import { eventBus } from '../../../eventbus/event_bus'
import { RefreshAIStandInItemEvent } from '../../../eventbus/events'
import { AIStandInSetting } from '../../../model/ai_stand_in'
import { AIStandInSelectType } from '../../../model/enum/stand_in_select_type'
import { SimpleUser } from '../../../model/user'
import { PageState, state } from '../../../navigation/page_state'
import type { ArgsOf } from '../../../navigation/route_types'
import { HttpApi } from '../../../net/http_api'
import { byScore, type PageSource } from '../../../widget/lists/page_sources'
import { PagedList } from '../../../widget/lists/paged_list'

/** So many people of a tab are told to the screens that show it in short. */
const announcedUsers = 4

/** A page holds people and their stand-ins in two lists, which need not run in parallel. */
type Entry = SimpleUser | AIStandInSetting

const getRecommendAIStandInUsers: PageSource<Entry> = async () => {
  const reply = await HttpApi.getRecommendAIStandInUsers()
  if (reply.code !== 0) return reply
  return { items: [...reply.users, ...reply.settingList], isLast: true, next: getRecommendAIStandInUsers }
}

interface Tab {
  label: string
  emptyText: string
  source: PageSource<Entry>
}

export const tabs = new Map<AIStandInSelectType, Tab>([
  [
    AIStandInSelectType.Recommend,
    { label: '推荐', emptyText: '暂时没有\n推荐的AI分身', source: getRecommendAIStandInUsers },
  ],
  [
    AIStandInSelectType.UserChatedAIStandIn,
    {
      label: '我聊过的',
      emptyText: '还没有\n聊过的AI分身',
      source: byScore(
        lastScore => HttpApi.getUserChatedAIStandInPaged({ lastScore }),
        reply => [...reply.users, ...reply.settingList],
      ),
    },
  ],
  [
    AIStandInSelectType.AIStandInChatedUsers,
    {
      label: '和我聊过的',
      emptyText: '还没有和我的\nAI分身聊过的用户',
      source: byScore(
        lastScore => HttpApi.getAIStandInChatedUserPaged({ lastScore }),
        reply => reply.users,
      ),
    },
  ],
])

export class AIStandInListPageState extends PageState<ArgsOf<'/ai_stand_in_list'>> {
  @state accessor selectType = AIStandInSelectType.Recommend
  readonly list = new PagedList<Entry>(this, {
    source: () => this.tab.source(),
    // A stand-in may have its owner's id.
    idOf: entry => (entry instanceof SimpleUser ? `user ${entry.id}` : `stand-in of ${entry.userId}`),
  })

  override initState() {
    void this.select(this.args.aiStandInSelectType)
  }

  get tab(): Tab {
    return tabs.get(this.selectType)!
  }

  get users(): SimpleUser[] {
    return this.list.items.filter(entry => entry instanceof SimpleUser)
  }

  get settingList(): AIStandInSetting[] {
    return this.list.items.filter(entry => entry instanceof AIStandInSetting)
  }

  ownerOf({ userId }: AIStandInSetting): SimpleUser | undefined {
    return this.users.find(({ id }) => id === userId)
  }

  /** Loads a tab afresh, also the one that is shown. */
  async select(selectType: AIStandInSelectType) {
    this.selectType = selectType
    await this.list.restart()
    const users = this.users.slice(0, announcedUsers)
    if (users.length && selectType === this.selectType)
      eventBus.fire(new RefreshAIStandInItemEvent(selectType, users))
  }
}

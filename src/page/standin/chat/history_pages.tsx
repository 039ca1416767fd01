import type { ComponentChildren } from 'preact'
import { AIStandInSessionLeftEvent } from '../../../eventbus/events'
import type { AIStandInSession } from '../../../model/ai_stand_in'
import type { SimpleUser } from '../../../model/user'
import { page, PageState } from '../../../navigation/page_state'
import { HttpApi } from '../../../net/http_api'
import type { Reply } from '../../../net/http_api/endpoint'
import { showToast } from '../../../utils/message'
import { Frame } from '../../../widget/frame'
import { byPageNumber } from '../../../widget/lists/page_sources'
import { PagedList } from '../../../widget/lists/paged_list'
import { TimeLabel } from '../../../widget/text/time_label'
import { Loading, ownChatUser, Robot, RobotBadge, toStandInChat } from '../parts'
import styles from './history_pages.module.css'

const size = 10

/** What the two histories differ in. `chatUser` is the person whom the screen was opened for. */
interface History {
  request: (chatUser: SimpleUser, page: number) => Promise<Reply<{ sessions: AIStandInSession[] }>>
  /** Whose stand-in was talked to. */
  ownerOf: (chatUser: SimpleUser) => SimpleUser
  icon: () => ComponentChildren
}

function historyPage({ request, ownerOf, icon: Icon }: History) {
  class HistoryState extends PageState<{ chatUser: SimpleUser }> {
    readonly list = new PagedList<AIStandInSession>(this, {
      source: byPageNumber(
        size,
        number => request(this.args.chatUser, number),
        reply => reply.sessions,
      ),
      idOf: ({ id }) => id,
      tell: showToast,
    })

    override initState() {
      this.listen(AIStandInSessionLeftEvent, ({ session }) => {
        const shown = this.list.items.find(({ id }) => id === session.id)
        if (shown) shown.isOver = session.isOver
        this.redraw()
      })
      void this.list.loadMore()
    }
  }

  return page(HistoryState, ({ state }) => (
    <Frame
      title="历史记录"
      isGrey
      barColor="var(--ground)"
      onBack={() => state.pop()}
      onNearEnd={state.list.onNearEnd}
    >
      <div class={styles.sessions}>
        {state.list.items.map(({ id, isOver, createdAt }) => (
          <button
            key={id}
            class={styles.session}
            onClick={() => toStandInChat(ownerOf(state.args.chatUser), id)}
          >
            <span class={styles.title}>
              <Icon />
              聊天记录
              <span class={styles.state} data-over={isOver}>
                {isOver ? '已结束' : '进行中'}
              </span>
            </span>
            <span class={styles.time}>
              <span>{'创建时间  '}</span>
              <TimeLabel at={createdAt} />
            </span>
          </button>
        ))}
        {state.list.isLoading && <Loading height={100} />}
      </div>
    </Frame>
  ))
}

/** The user's sessions with somebody's stand-in. */
export const AIStandInChatHistoryPage = historyPage({
  request: ({ id }, number) =>
    HttpApi.getAIStandInSessionHistory({ aiStandInUserId: id, size, page: number }),
  ownerOf: chatUser => chatUser,
  icon: () => <Robot size={18} />,
})

/** Somebody's sessions with the user's stand-in. */
export const UserAIStandInChatHistoryPage = historyPage({
  request: ({ id }, number) => HttpApi.getUserAIStandInSessionHistory({ chatUserId: id, size, page: number }),
  ownerOf: ownChatUser,
  icon: () => <RobotBadge />,
})

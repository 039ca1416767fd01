import type { ComponentChildren } from 'preact'
import { useRef } from 'preact/hooks'
import { SessionType } from '../../../../model/enum/enums'
import type { Session } from '../../../../model/session'
import type { Topic } from '../../../../model/topic'
import { appNavigator } from '../../../../navigation/navigator'
import { page, PageState } from '../../../../navigation/page_state'
import { HttpApi } from '../../../../net/http_api'
import { formatTopicDuration } from '../../../../utils/duration_labels'
import { BackBar } from '../../../../widget/back_arrow'
import { byScore } from '../../../../widget/lists/page_sources'
import { PagedList } from '../../../../widget/lists/paged_list'
import { useNearEnd } from '../../../../widget/lists/use_near_end'
import { LoadingView } from '../../../../widget/waiting/loading_view'
import { EmptyView } from '../../../../widget/state_views'
import { TimeLabel } from '../../../../widget/text/time_label'
import { TopicMark, visibilityOf } from './topic_marks'
import styles from './topics.module.css'

class TopicListPageState extends PageState<{ session: Session }> {
  topics!: PagedList<Topic>

  override initState() {
    const { sessionId, sessionType } = this.args.session
    this.topics = new PagedList(this, {
      source: byScore(
        lastScore => HttpApi.getSessionTopics({ sessionId, sessionType, lastScore }),
        ({ topics }) => topics,
      ),
      idOf: ({ id }) => id,
    })
    void this.topics.loadMore()
  }
}

export const TopicListPage = page(TopicListPageState, ({ state }) => (
  <main class={styles.history} data-empty={state.topics.isEmpty}>
    <BackBar onBack={() => state.pop()} title="历史话题" />
    <TopicCards session={state.args.session} topics={state.topics} />
  </main>
))

function TopicCards({ session, topics }: { session: Session; topics: PagedList<Topic> }) {
  const list = useRef<HTMLDivElement>(null)
  useNearEnd(list, topics.onNearEnd)
  return (
    <div ref={list} class={styles.cards}>
      {topics.items.map(topic => (
        <TopicCard key={topic.id} session={session} topic={topic} />
      ))}
      {topics.isEmpty ? (
        <EmptyView text={'历史话题\n会出现在这里'} />
      ) : (
        <div class={styles.footer}>{topics.isLoading && <LoadingView />}</div>
      )}
    </div>
  )
}

const Fact = ({ label, value }: { label: string; value?: ComponentChildren }) => (
  <span class={styles.fact}>
    <span>{label}</span>
    {value}
  </span>
)

const TopicCard = ({ session, topic }: { session: Session; topic: Topic }) => (
  <button
    class={styles.card}
    onClick={() => void appNavigator.push('/topicPlayer', { session, topicId: topic.id })}
  >
    <span class={styles.heading}>
      <TopicMark size={20} iconWidth={11} />
      话题模式
      <small data-over={topic.isOver === 1}>{topic.isOver === 1 ? '已结束' : '进行中'}</small>
    </span>
    <Fact label="开启时间" value={<TimeLabel at={topic.createdAt} />} />
    <Fact label="发起用户" value={topic.startUser?.displayName} />
    {topic.isOver !== 0 && (
      <>
        <Fact label="开启时长" value={formatTopicDuration(topic.duration * 1_000_000)} />
        <Fact label="关闭用户" value={topic.endUser?.displayName ?? '系统自动关闭'} />
      </>
    )}
    {session.sessionType === SessionType.Group && (
      <Fact label="可见范围" value={visibilityOf(topic).description} />
    )}
  </button>
)

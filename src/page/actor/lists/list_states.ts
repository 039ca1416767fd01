import { silently } from '../../../answers/look_up'
import { AIActorChangeEvent } from '../../../eventbus/events'
import type { AIActor, UserAIActorSession } from '../../../model/ai_actor'
import { PageState, state } from '../../../navigation/page_state'
import { HttpApi } from '../../../net/http_api'
import type { Reply } from '../../../net/http_api/endpoint'
import { showErrorSnackBar } from '../../../utils/message'
import { byPageNumber } from '../../../widget/lists/page_sources'
import { PagedList } from '../../../widget/lists/paged_list'

const size = 20
const actorsInStrip = 10

const pagedList = <View, Item extends { id: string }>(
  screen: PageState,
  request: (page: number) => Promise<Reply<View>>,
  itemsOf: (reply: View) => Item[],
  onPage?: () => unknown,
) =>
  new PagedList<Item>(screen, {
    source: byPageNumber(size, request, itemsOf),
    idOf: item => item.id,
    onPage,
    tell: showErrorSnackBar,
    asksPastEnd: true,
  })

/** The directory: the user's own actors, and those that the server recommends for a tag. */
export class AIActorListPageState extends PageState {
  @state accessor tag = '推荐'
  @state accessor tags: string[] = []
  @state accessor userActors: AIActor[] = []
  readonly actors: PagedList<AIActor> = pagedList(
    this,
    page => HttpApi.getActorsRecommend({ page, size, tag: this.tag }),
    reply => reply.actors,
  )

  override initState() {
    this.listen(AIActorChangeEvent, () => void this.getUserAIActors())
    void this.getActorTags()
    void this.getUserAIActors()
    void this.actors.loadMore()
  }

  getActorTags() {
    return this.learn(HttpApi.getActorTags, {}, ({ tags }) => (this.tags = tags), silently)
  }

  getUserAIActors() {
    const firstOnes = { page: 1, size: actorsInStrip }
    return this.learn(HttpApi.getUserActors, firstOnes, ({ actors }) => (this.userActors = actors), silently)
  }

  chooseTag(tag: string) {
    this.tag = tag
    return this.actors.restart()
  }
}

export class UserAIActorListPageState extends PageState {
  readonly actors: PagedList<AIActor> = pagedList(
    this,
    page => HttpApi.getUserActors({ page, size }),
    reply => reply.actors,
  )

  override initState() {
    // Whoever has created or changed one from here comes back to see it.
    this.listen(AIActorChangeEvent, () => void this.actors.renew())
    void this.actors.loadMore()
  }
}

export class UserAIActorSessionListPageState extends PageState {
  readonly sessions: PagedList<UserAIActorSession> = pagedList(
    this,
    page => HttpApi.getUserActorSessions({ page, size }),
    reply => reply.sessions,
  )

  override initState() {
    void this.sessions.loadMore()
  }
}

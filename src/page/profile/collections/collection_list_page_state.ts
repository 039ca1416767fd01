import { CollectionCache } from '../../../cache/posts/collection_cache'
import { setCollection } from '../../../manager/marks/object_marks'
import type { Collection } from '../../../model/collection'
import { CollectionType } from '../../../model/enum/enums'
import { PageState, state } from '../../../navigation/page_state'
import { HttpApi } from '../../../net/http_api'
import type { CollectionsResponse } from '../../../net/response/media_responses'
import { showErrorSnackBar, showSnackBar } from '../../../utils/message'
import { lightMode } from '../../../utils/system_bars'
import { BottomMenuAction, showBottomMenu } from '../../../widget/dialogs/bottom_menu'
import { byScore } from '../../../widget/lists/page_sources'
import { PagedList } from '../../../widget/lists/paged_list'
import { type Collected, readCollected } from './collected'

/** A row, read once when its page arrives. */
export interface CollectionEntry {
  id: string
  collection: Collection
  collected: Collected
}

const entriesOf = (reply: CollectionsResponse): CollectionEntry[] =>
  reply.collections
    .filter(({ deletedAt }) => !deletedAt)
    .map(collection => ({
      id: `${collection.objectType} ${collection.objectId}`,
      collection,
      collected: readCollected(collection),
    }))

export class CollectionListPageState extends PageState {
  @state accessor filter = CollectionType.All
  readonly list: PagedList<CollectionEntry> = new PagedList(this, {
    source: byScore(
      lastScore => HttpApi.getCollectionsByType({ lastScore, collectionType: this.filter }),
      reply => entriesOf(reply).map(entry => this.#shown(entry) ?? entry),
    ),
    idOf: entry => entry.id,
    tell: showErrorSnackBar,
  })

  #isRemoving = false

  override initState() {
    lightMode()
    void this.list.loadMore()
    // On its own page a post's star can be taken away, and given to others.
    this.endWith(CollectionCache.watch(() => void (this.#isRemoving || this.list.renew())))
  }

  /** What stands in the list already stays, so that a star that changes elsewhere draws no row again. */
  #shown({ id, collection }: CollectionEntry): CollectionEntry | undefined {
    return this.list.items.find(
      other => other.id === id && other.collection.createdAt === collection.createdAt,
    )
  }

  select(filter: CollectionType) {
    this.filter = filter
    return this.list.restart()
  }

  async showMenu(entry: CollectionEntry) {
    if (await showBottomMenu([BottomMenuAction.DeleteCollection])) await this.remove(entry)
  }

  async remove({ id, collection: { objectId, objectType } }: CollectionEntry) {
    const onRefusal = () => showSnackBar('取消收藏失败', { iconData: 'close' })
    this.#isRemoving = true
    const removal = setCollection(objectId, objectType, false, onRefusal)
    const isRemoved = await removal.finally(() => (this.#isRemoving = false))
    if (isRemoved) this.list.remove(entry => entry.id === id)
  }
}

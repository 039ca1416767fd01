import { useRef, useState } from 'preact/hooks'
import { CollectionType, collectionTypeLabels } from '../../../model/enum/enums'
import { page } from '../../../navigation/page_state'
import { BackBar } from '../../../widget/back_arrow'
import { Glyph } from '../../../widget/icons/glyph'
import { HollowRows } from '../../../widget/lists/hollow_rows'
import { useDrawnOnce } from '../../../widget/lists/use_drawn_once'
import { useNearEnd } from '../../../widget/lists/use_near_end'
import { PagedFooter } from '../../../widget/state_views'
import { AgeLabel } from '../../../widget/text/time_label'
import { CollectedView } from './collected_view'
import styles from './collection_list_page.module.css'
import { type CollectionEntry, CollectionListPageState } from './collection_list_page_state'

const { All, Media, Chat, User, Audio, Image } = CollectionType
const filters = [All, Media, Chat, User, Audio, Image]

interface Props {
  state: CollectionListPageState
}

export const CollectionListPage = page(CollectionListPageState, ({ state }) => (
  <main class={styles.page}>
    <BackBar title="收藏夹" onBack={() => state.pop()} />
    <Collections state={state} />
  </main>
))

function Collections({ state }: Props) {
  const { list } = state
  const scroller = useRef<HTMLDivElement>(null)
  useNearEnd(scroller, list.onNearEnd)
  const [hollow] = useState(() => new HollowRows())
  const rows = useDrawnOnce(list.items, entry => (
    <Row key={entry.id} rows={hollow} state={state} entry={entry} />
  ))
  return (
    <div ref={scroller} class={styles.scroller}>
      <section class={styles.filters}>
        <h2>按分类查找</h2>
        {filters.map(filter => (
          <span key={filter}>
            <button aria-pressed={filter === state.filter} onClick={() => void state.select(filter)}>
              {collectionTypeLabels[filter]}
            </button>
          </span>
        ))}
      </section>
      <ul aria-label="收藏">{rows}</ul>
      <PagedFooter list={list} noMoreDataText={list.isEmpty ? '— 无收藏 —' : undefined} />
    </div>
  )
}

const Row = ({ rows, state, entry }: Props & { rows: HollowRows; entry: CollectionEntry }) => (
  <li ref={rows.watch} class={styles.row}>
    <div>
      <CollectedView collected={entry.collected} />
    </div>
    <button class={styles.more} aria-label="更多" onClick={() => void state.showMenu(entry)}>
      <Glyph name="moreHoriz" size={20} />
    </button>
    <p>
      <AgeLabel at={entry.collection.createdAt} />
      <br />
      {entry.collection.source}
    </p>
  </li>
)

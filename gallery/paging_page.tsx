/*
 * Pages through made-up numbers to try PagedList together with useNearEnd. NumbersState builds the
 * list and asks for the first page; after that, nearing the end of the scroller or tapping the
 * footer asks for more.
 */
import { useRef } from 'preact/hooks'
import { PageState } from '../src/navigation/page_state'
import { byQuery } from '../src/widget/lists/page_sources'
import { PagedList } from '../src/widget/lists/paged_list'
import { useNearEnd } from '../src/widget/lists/use_near_end'
import { ListFooter } from '../src/widget/state_views'
import { useOwnState } from '../src/widget/use_own_state'
import { Phone, Shown } from './phone'

class NumbersState extends PageState<{ size: number; count: number }> {
  /**
   * Assigned in initState, which must run before Numbers reads it.
   */
  list!: PagedList<number>

  override initState() {
    const { size, count } = this.args
    const source = byQuery<number>(size, async (_, last = 0) => {
      await new Promise(done => setTimeout(done, 500))
      // With size 20 and count 65 the pages are 1–20, 21–40, 41–60 and then, as only 5 are left,
      // 61–65. On the first page last falls back to 0.
      return Array.from({ length: Math.min(size, count - last) }, (_, index) => last + index + 1)
    })
    this.list = new PagedList(this, { source, idOf: number => number })
    void this.list.loadMore()
  }
}

function Numbers(props: NumbersState['args']) {
  const { list } = useOwnState(NumbersState, props)
  const scroller = useRef<HTMLDivElement>(null)
  useNearEnd(scroller, list.onNearEnd)
  return (
    <div ref={scroller} style="height: 280px; overflow-y: auto; background: #fff">
      {list.items.map(number => (
        <p key={number} style="padding: 10px 16px">
          第{number}行
        </p>
      ))}
      <ListFooter
        isLoading={list.isLoading}
        noMoreData={list.noMoreData}
        onTap={() => void list.loadMore()}
      />
    </div>
  )
}

export default () => (
  <Phone>
    <Shown name="PagedList, useNearEnd: pages of 20">
      <Numbers size={20} count={65} />
    </Shown>
    <Shown name="too short to scroll: drag it upwards">
      <Numbers size={2} count={5} />
    </Shown>
  </Phone>
)

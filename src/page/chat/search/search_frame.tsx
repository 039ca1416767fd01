import type { ComponentChildren } from 'preact'
import { useEffect, useRef } from 'preact/hooks'
import type { ChatRow } from '../../../cache/conversations/chat_rows'
import { BackBar } from '../../../widget/back_arrow'
import type { PagedList } from '../../../widget/lists/paged_list'
import { hideKeyboard, hideKeyboardBesideField } from '../../../widget/shell/keyboard'
import { ListFooter } from '../../../widget/state_views'
import styles from './search.module.css'

interface ChatSearchFrameProps {
  state: { pop(): void }
  title: string
  children: ComponentChildren
}

/** A title over a body that scrolls. */
export const ChatSearchFrame = ({ state, title, children }: ChatSearchFrameProps) => (
  <main class={styles.page} onClick={hideKeyboardBesideField}>
    <BackBar onBack={() => state.pop()} title={title} />
    <div class={styles.body} onTouchMove={hideKeyboard}>
      {children}
    </div>
  </main>
)

interface ResultsEndProps {
  results: PagedList<ChatRow>
  emptyText?: string
}

/** Stands below the results, or in their place. While more may come, it loads the next page whenever it is seen. */
export function ResultsEnd({ results, emptyText = '无内容' }: ResultsEndProps) {
  const end = useRef<HTMLDivElement>(null)
  // Watched anew after each page, which may have been too short to push it out of view.
  useEffect(() => {
    if (results.noMoreData) return undefined
    const observer = new IntersectionObserver(entries => {
      if (entries.at(-1)!.isIntersecting) void results.loadMore()
    })
    observer.observe(end.current!)
    return () => observer.disconnect()
  }, [results.items, results.noMoreData])
  return (
    <div ref={end}>
      {results.isEmpty ? (
        <p class={styles.nothing}>{emptyText}</p>
      ) : (
        <ListFooter isLoading noMoreData={results.noMoreData} />
      )}
    </div>
  )
}

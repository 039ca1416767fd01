import { useLayoutEffect, useRef } from 'preact/hooks'
import { page } from '../../../../navigation/page_state'
import { PlayListSheet } from '../../../../widget/player/play_list_card'
import { whilePresent } from '../../../../widget/gestures/while_present'
import { ChatPlayerList } from './chat_player_list'
import styles from './player_list.module.css'
import { ChatPlayerListPageState } from './player_list_states'

export const ChatPlayerListPage = page(ChatPlayerListPageState, ({ state }) => (
  <PlayListSheet onClose={() => state.pop()}>
    <Pager state={state} />
  </PlayListSheet>
))

/** From one card to the next, in units. Not one card's own width, whose rounding would add up. */
const strideOf = (pager: HTMLElement) =>
  (pager.scrollWidth - pager.clientWidth) / (pager.childElementCount - 1) || 1

/** Every conversation has its place, but only the shown card and its neighbours are read and drawn. */
function Pager({ state }: { state: ChatPlayerListPageState }) {
  const pager = useRef<HTMLDivElement>(null)
  const { cards, pageIndex, playingIndex } = state
  useLayoutEffect(() => void (pager.current!.scrollLeft = playingIndex * strideOf(pager.current!)), [cards])
  const follow = whilePresent((element: HTMLElement) => {
    const shown = Math.round(element.scrollLeft / strideOf(element))
    if (shown !== state.pageIndex) state.pageIndex = shown
  })
  return (
    <div ref={pager} class={styles.pager} onScroll={follow}>
      {cards.map((card, index) => (
        <div key={card.session.sessionId} class={styles.place} aria-hidden={index !== pageIndex}>
          {state.isFilled(index) && (
            <ChatPlayerList
              {...card}
              title={state.titleOf(index)}
              isCurrent={index === playingIndex}
              onReady={() => void state.loadOthers()}
              onPlay={row => state.play(card.session, row)}
            />
          )}
        </div>
      ))}
    </div>
  )
}

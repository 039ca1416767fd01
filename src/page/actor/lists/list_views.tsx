import type { ComponentChildren } from 'preact'
import { useLayoutEffect, useRef } from 'preact/hooks'
import type { AIActor } from '../../../model/ai_actor'
import { appNavigator } from '../../../navigation/navigator'
import type { PagedList } from '../../../widget/lists/paged_list'
import { toActorChat } from '../../../widget/lists/summary_row'
import { useNearEnd } from '../../../widget/lists/use_near_end'
import { CachedImage } from '../../../widget/pictures/cached_image'
import { PagedFooter } from '../../../widget/state_views'
import shared from '../actor.module.css'
import { EditButton } from '../edit_button'
import styles from './lists.module.css'

/** Below each card, in units. */
const rowGap = 10

export const toAddActor = () => void appNavigator.push('/add_ai_actor', {})

/** The body of a screen, which asks its list for more near the end. */
export function PagedScroller<Item>({
  list,
  children,
}: {
  list: PagedList<Item>
  children: ComponentChildren
}) {
  const scroller = useRef<HTMLDivElement>(null)
  useNearEnd(scroller, list.onNearEnd)
  return (
    <div ref={scroller} class={shared.scroller}>
      {children}
      <PagedFooter list={list} />
    </div>
  )
}

/**
 * Two columns of cards. The grid's rows are one unit high and a card spans as many as it needs, so the browser puts
 * each into the shorter column, and a further page moves none.
 */
export function ActorGrid({ actors, canEdit = false }: { actors: AIActor[]; canEdit?: boolean }) {
  const grid = useRef<HTMLUListElement>(null)
  useLayoutEffect(() => {
    const observer = new ResizeObserver(cards => {
      for (const { target, contentRect } of cards)
        (target as HTMLElement).style.gridRowEnd = `span ${Math.ceil(contentRect.height) + rowGap}`
    })
    for (const card of grid.current!.children) observer.observe(card)
    return () => observer.disconnect()
  }, [actors])
  return (
    <ul ref={grid} class={styles.grid} aria-label="角色">
      {actors.map(actor => (
        <li key={actor.id}>
          <button class={styles.card} onClick={() => toActorChat(actor.id)}>
            <span class={styles.portrait}>
              <CachedImage url={actor.avatarLarge} />
            </span>
            <span class={styles.name}>{actor.name}</span>
            <span class={styles.brief}>{actor.brief}</span>
          </button>
          {canEdit && (
            <span class={styles.corner}>
              <EditButton actor={actor} />
            </span>
          )}
        </li>
      ))}
    </ul>
  )
}

import type { RefObject } from 'preact'
import { useLayoutEffect, useRef } from 'preact/hooks'
import { ItemExtents, topOf } from './item_extents'
import type { Player } from './player'
import { SeekScroller } from './seek_scroller'

/** In units: a strip is scrolled so much further than other items, since it needs the whole height. */
const stripLead = 40
/** In units: a long item is followed before the place heard comes nearer to the lower edge than this. */
const lowerMargin = 80

/**
 * Ties a scroller to a player: it follows the current item, and dragging it seeks. The play head lies where
 * `column`, which holds the items, begins before any scrolling.
 */
export function usePlayScroll(
  player: Player,
  scrollerRef: RefObject<HTMLElement | null>,
  columnRef: RefObject<HTMLElement | null>,
) {
  const didDraw = useRef(() => {})
  useLayoutEffect(() => {
    const [element, column] = [scrollerRef.current!, columnRef.current!]
    const extents = new ItemExtents(player, column)
    let drawnGroup = player.group
    let followed = 0
    let top = 0
    const scroller = new SeekScroller(element, 'scrollTop', {
      drag(offset) {
        if (!player.item) return
        if (!player.isDragged) extents.forget()
        const place = extents.placeAt(offset)
        followed = place.index
        top = offset
        player.drag(place)
      },
      drop: () => player.drop(),
    })
    const follow = () => {
      const { index, item, progress, group } = player
      // What has just changed is measured once it's drawn.
      if (!item || group !== drawnGroup) return
      if (index !== followed) extents.forget()
      const { start, length } = extents.of(index) ?? { start: 0, length: 0 }
      if (index !== followed) {
        followed = index
        top = start + (item.type === 'media' ? stripLead : 0)
        return scroller.scrollTo(top)
      }
      const heard = start + length * progress
      if (item.type === 'media' || !player.isRunning(item)) return
      const room = element.clientHeight - topOf(column, element) - lowerMargin
      if (heard < top - lowerMargin || heard > top + room)
        scroller.scrollTo((top = Math.max(start, heard - stripLead)))
    }
    didDraw.current = () => {
      if (drawnGroup !== player.group) extents.forget()
      drawnGroup = player.group
      follow()
    }
    const stopWatching = player.watch(follow)
    return () => {
      stopWatching()
      scroller.dispose()
    }
  }, [player])
  useLayoutEffect(() => didDraw.current())
}

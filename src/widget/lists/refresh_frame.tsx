import type { ComponentChildren } from 'preact'
import { useLayoutEffect, useRef } from 'preact/hooks'
import styles from './refresh_lists.module.css'
import { toUnits } from '../screen'
import { leftBelow } from './use_near_end'
import { releasePress } from '../shell/press_feedback'

const fullPull = 50
/** The header comes out half as far as the finger goes, so that a quick pull is enough. */
const followed = 0.5
/** No finger rests quite still. In units. */
const tremble = 2

/** Made by the screen that has the list, and given to it. */
export class RefreshController {
  /** The element that scrolls, while the list is on screen. */
  scroller: HTMLElement | null = null
  /** Starts a refresh as if the user had pulled. */
  beginRefresh = () => {}
}

export interface RefreshListProps {
  controller: RefreshController
  /** Loads the first page again. */
  onRefresh: () => Promise<void>
  /** Loads the next page. */
  onLoading: () => Promise<void>
  /** Hears "scroll" and "scrollend". */
  onScroll?: (event: Event) => void
  isLoading: boolean
  noMoreData: boolean
  /** The space around what stands below the rows. */
  padding?: string
  /** The rows. */
  children: ComponentChildren
}

interface FrameProps extends Pick<RefreshListProps, 'controller' | 'onRefresh' | 'onScroll' | 'children'> {
  /** Above the pull header. */
  top: ComponentChildren
  /** What moves in the pull header. */
  sign: ComponentChildren
  headerClass?: string
  headerPadding?: string
  footer: ComponentChildren
  /** How far each movement of the finger moves the header at least, in units. */
  step: number
  /** The list is loaded again even if the finger goes back before it leaves. */
  isFullPullFinal: boolean
  beginsWithRefresh: boolean
  /** Whether so much is left below the screen that the next page can wait. */
  isFarFromEnd: (left: number, height: number) => boolean
  onNearEnd: () => void
}

/**
 * A scrolling list with a header that is pulled out of its top. The header moves without drawing the list anew: its
 * height is the property `--pull`, and `data-pull` says that it's out.
 */
export function RefreshFrame(props: FrameProps) {
  const latest = useRef(props)
  latest.current = props
  const scroller = useRef<HTMLDivElement>(null)
  const header = useRef<HTMLDivElement>(null)

  useLayoutEffect(() => {
    // Held here, since a refresh may end after the list has left the screen.
    const [list, pullHeader] = [scroller.current!, header.current!]
    const { controller } = latest.current
    let height = 0
    let refreshes = 0
    let last: Touch
    let isSideways: boolean | undefined

    const pullTo = (units: number) => {
      height = units
      pullHeader.style.setProperty('--pull', `${units}`)
      if (units) list.dataset.pull = refreshes ? 'refreshing' : 'pulling'
      else delete list.dataset.pull
    }
    const refresh = async () => {
      refreshes++
      pullTo(fullPull)
      try {
        await latest.current.onRefresh()
      } finally {
        if (--refreshes === 0) pullTo(0)
      }
    }
    const checkEnd = () => {
      if (!latest.current.isFarFromEnd(leftBelow(list), list.clientHeight)) latest.current.onNearEnd()
    }

    const touch = ({ touches: [finger] }: TouchEvent) => {
      last = finger!
      isSideways = undefined
    }
    const move = (event: TouchEvent) => {
      const finger = event.touches[0]!
      const moved = toUnits(finger.clientY - last.clientY)
      isSideways ??= Math.abs(finger.clientX - last.clientX) > Math.abs(finger.clientY - last.clientY)
      last = finger
      if (refreshes || isSideways) return
      if (moved < -tremble || list.scrollTop > 0) {
        if (height && !(height === fullPull && latest.current.isFullPullFinal)) pullTo(0)
        // A list that is too short to scroll has no other way to ask for more.
        return checkEnd()
      }
      // Otherwise the browser takes the movement for itself, and reports it rarely.
      if (event.cancelable) event.preventDefault()
      if (moved <= 0) return
      // What lies under the finger isn't being tapped any more.
      releasePress(list)
      pullTo(Math.min(fullPull, height + Math.max(latest.current.step, moved * followed)))
    }
    const release = (event: TouchEvent) => {
      if (refreshes || event.touches.length) return
      if (height === fullPull && event.type === 'touchend') void refresh()
      else if (height) pullTo(0)
    }
    const scroll = (event: Event) => {
      latest.current.onScroll?.(event)
      if (event.type === 'scroll') checkEnd()
    }

    list.addEventListener('touchstart', touch, { passive: true })
    list.addEventListener('touchmove', move, { passive: false })
    list.addEventListener('touchend', release)
    list.addEventListener('touchcancel', release)
    list.addEventListener('scroll', scroll, { passive: true })
    list.addEventListener('scrollend', scroll)
    controller.scroller = list
    controller.beginRefresh = () => void refresh()
    if (latest.current.beginsWithRefresh) void refresh()
    return () => {
      controller.scroller = null
      controller.beginRefresh = () => {}
    }
  }, [])

  return (
    <div ref={scroller} class={styles.scroller}>
      {props.top}
      <div
        ref={header}
        class={`${styles.header} ${props.headerClass ?? ''}`}
        style={{ padding: props.headerPadding }}
      >
        <div class={styles.sign}>{props.sign}</div>
        {/* For whoever can't pull: found by keys and screen readers. */}
        <button class={styles.refresh} onClick={() => props.controller.beginRefresh()}>
          刷新
        </button>
      </div>
      {props.children}
      {props.footer}
    </div>
  )
}

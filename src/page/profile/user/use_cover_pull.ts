import { useLayoutEffect, useRef } from 'preact/hooks'
import { clamp } from '../../../model/numbers'
import { toUnits } from '../../../widget/screen'

/** How far a finger goes for a full pull, in units. */
const fullPull = 70

/**
 * Follows a finger on the profile without drawing it anew. The page gets `--pull` (0 to 1, while it is dragged down at
 * its top), the bar `--faded` (0 to 1, as the header fades under it); a full pull that is let go refreshes.
 */
export function useCoverPull(isRefreshing: boolean, onRefresh: () => void) {
  const latest = useRef({ isRefreshing, onRefresh })
  latest.current = { isRefreshing, onRefresh }
  const page = useRef<HTMLElement>(null)
  const scroller = useRef<HTMLDivElement>(null)
  const header = useRef<HTMLDivElement>(null)
  const bar = useRef<HTMLElement>(null)

  useLayoutEffect(() => {
    const [{ style, dataset }, list] = [page.current!, scroller.current!]
    let last: Touch
    let isSideways: boolean | undefined
    let pulled = 0
    let faded = 0

    const pullTo = (units: number) => {
      pulled = clamp(units, 0, fullPull)
      style.setProperty('--pull', `${pulled / fullPull}`)
      dataset.pulling = `${pulled > 0}`
    }
    const touch = ({ touches }: TouchEvent) => {
      last = touches[0]!
      isSideways = undefined
    }
    const move = (event: TouchEvent) => {
      const finger = event.touches[0]!
      const down = finger.clientY - last.clientY
      isSideways ??= Math.abs(finger.clientX - last.clientX) > Math.abs(down)
      last = finger
      if (latest.current.isRefreshing || isSideways || list.scrollTop > 0 || (!pulled && down <= 0)) return
      // Otherwise the browser takes the movement for itself, and reports it rarely.
      if (event.cancelable) event.preventDefault()
      pullTo(pulled + toUnits(down))
    }
    const release = ({ type, touches }: TouchEvent) => {
      if (touches.length || !pulled) return
      if (pulled === fullPull && type === 'touchend') latest.current.onRefresh()
      pullTo(0)
    }
    const fade = () => {
      // A closed page still hears of its last movement.
      if (!list.isConnected) return
      const share = Math.min(1, list.scrollTop / (header.current!.offsetHeight - bar.current!.offsetHeight))
      if (share === faded) return
      faded = share
      header.current!.style.opacity = `${1 - faded}`
      bar.current!.style.setProperty('--faded', `${faded}`)
    }

    list.addEventListener('touchstart', touch, { passive: true })
    list.addEventListener('touchmove', move, { passive: false })
    list.addEventListener('touchend', release)
    list.addEventListener('touchcancel', release)
    list.addEventListener('scroll', fade, { passive: true })
  }, [])

  return { page, scroller, header, bar }
}

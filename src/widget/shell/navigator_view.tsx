import type { JSX } from 'preact'
import { useEffect, useLayoutEffect, useMemo, useRef } from 'preact/hooks'
import { cssColor } from '../../model/color'
import type { AppNavigator, Route } from '../../navigation/navigator'
import { followBackSwipe } from './back_swipe'
import { BusyBox } from '../waiting/busy_box'
import styles from './navigator_view.module.css'
import { RepeatedTaps } from './repeated_taps'
import { playTransition } from './transitions'
import { useRedraw } from '../use_event'

/** Draws the stack: covered screens stay alive, but are neither painted nor touched. */
export function NavigatorView({ navigator }: { navigator: AppNavigator }) {
  const redraw = useRedraw()
  useLayoutEffect(() => navigator.watch(redraw), [navigator])
  const taps = useMemo(() => new RepeatedTaps(), [])
  return (
    <>
      {navigator.routes.map((route, index) => (
        <RouteView
          key={route.id}
          navigator={navigator}
          route={route}
          above={navigator.routes.slice(index + 1)}
          taps={taps}
        />
      ))}
      <BusySign navigator={navigator} />
    </>
  )
}

/** The code of a screen takes a moment, or something that was asked for on the present one. */
function BusySign({ navigator }: { navigator: AppNavigator }) {
  const redraw = useRedraw()
  useLayoutEffect(() => navigator.watchOpenings(redraw), [navigator])
  return navigator.isBusy ? <BusyBox /> : null
}

interface RouteViewProps {
  navigator: AppNavigator
  route: Route
  above: Route[]
  taps: RepeatedTaps
}

/**
 * Where something listens to touches, Chromium waits for it before it scrolls. This strip lies behind all else at the
 * edge where a screen is swiped away, so that scrolling begins at once everywhere else.
 */
const keepBrowserWaiting = () => {}

/** Milliseconds that a screen takes back to its place after a swipe that was too short. Then the next one can begin. */
const swipeReturn = 200

/** Routes whose way in has ended: from then on an opaque one hides what is below. */
const settled = new WeakSet<Route>()

function RouteView({ navigator, route, above, taps }: RouteViewProps) {
  const element = useRef<HTMLElement>(null)
  const shade = useRef<HTMLDivElement>(null)
  /**
   * Where the last touch of this route began. A finger that was down before the route opened taps nothing in it, nor
   * does a tap that was meant for the one before.
   */
  const pressed = useRef<EventTarget | null>(null)
  const redraw = useRedraw()
  const { kind, leaving, page, state } = route
  const isTop = route === navigator.top
  const leave = () => navigator.hasLeft(route)

  // A change of the stack draws only the top screen anew. Those below draw themselves when they change.
  const screen = useRef<JSX.Element | null>(null)
  if (isTop || !screen.current) screen.current = <page.View state={state} />

  const play = (isIn: boolean, forward = kind.forward) => {
    // However the screen comes and goes, its barrier fades where it lies.
    if (shade.current) void playTransition(shade.current, { ...kind, transition: 'fade' }, isIn)
    return playTransition(element.current!, { ...kind, forward }, isIn)
  }

  // Those below draw again, too: they are hidden from then on, or seen.
  const settle = (isSettled: boolean) => {
    if (isSettled) settled.add(route)
    else settled.delete(route)
    dispatchEvent(new Event('routesettled'))
  }
  const comeIn = (time?: number) => void play(true, time).then(() => settle(true))

  useLayoutEffect(() => comeIn(), [])
  useLayoutEffect(() => {
    if (isTop) taps.screenChanged()
  }, [isTop])
  useEffect(() => {
    if (kind.transition !== 'side') return
    const canLeave = () => route === navigator.top && route !== navigator.open[0]
    followBackSwipe(element.current!, {
      canBegin: () => settled.has(route) && canLeave(),
      begin: () => settle(false),
      end(isOut) {
        if (isOut && canLeave()) navigator.back()
        if (!route.leaving) comeIn(swipeReturn)
      },
    })
  }, [])
  useEffect(() => {
    addEventListener('routesettled', redraw)
    return () => removeEventListener('routesettled', redraw)
  }, [])
  useLayoutEffect(() => {
    if (leaving === 'popped') void play(false).then(leave)
  }, [leaving])

  const isHidden = above.some(other => !other.kind.isSeeThrough && !other.leaving && settled.has(other))
  useLayoutEffect(() => {
    // Stays below its successor until that has come in.
    if (leaving === 'replaced' && (isHidden || above.every(other => settled.has(other)))) leave()
  })
  return (
    <>
      {kind.barrier !== undefined && (
        <div
          ref={shade}
          class={styles.shade}
          data-hidden={isHidden}
          style={{ backgroundColor: cssColor(kind.barrier) }}
        />
      )}
      <section
        ref={element}
        class={styles.route}
        data-see-through={kind.isSeeThrough}
        data-hidden={isHidden}
        data-route={route.name}
        data-leaving={leaving}
        inert={!isTop}
        onPointerDownCapture={event =>
          (pressed.current = taps.isRepeated(event, route.id) ? null : event.target)
        }
        onClickCapture={event => {
          // A key's click follows no press.
          if (pressed.current || event.detail === 0) return
          event.preventDefault()
          event.stopPropagation()
        }}
        onClick={event => {
          const isOnBarrier = pressed.current === event.currentTarget && event.target === event.currentTarget
          if (!kind.closesOnBarrierTap || !isOnBarrier) return
          navigator.callOff()
          navigator.back()
        }}
      >
        {screen.current}
        {kind.transition === 'side' && <i class={styles.edge} onTouchMove={keepBrowserWaiting} />}
      </section>
    </>
  )
}

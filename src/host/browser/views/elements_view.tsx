import { render } from 'preact'
import { useLayoutEffect, useReducer, useRef } from 'preact/hooks'
import { FrameScrollState } from '../../../model/enum/editor'
import { whilePresent } from '../../../widget/gestures/while_present'
import { type Composition, editing } from './editor/composition'
import { second } from './editor/edit'
import { ClipStrip } from './editor/line/clip_strip'
import { ElementBar, rowHeight } from './editor/line/element_bar'
import styles from './editor/line/line.module.css'
import { px, timeOf, widthOf } from './editor/line/scale'

/** In seconds. */
const labelStep = 2

const clockOf = (time: number) => new Date(time / 1000).toISOString().slice(14, 19)

function Ruler({ duration }: { duration: number }) {
  const step = labelStep * second
  return (
    <div class={styles.ruler} style={{ '--step': px(step) }} aria-hidden>
      {Array.from({ length: Math.floor(duration / step) + 1 }, (_, index) => (
        <span key={index}>{clockOf(index * step)}</span>
      ))}
    </div>
  )
}

/** What stands in the middle is what the canvas shows: moving the line moves the video, and playing moves the line. */
function TimeLine({ composition }: { composition: Composition }) {
  const { timeline, playback, host } = composition
  const { duration, elements } = timeline
  const [, redraw] = useReducer<number, void>(count => count + 1, 0)
  const line = useRef<HTMLDivElement>(null)
  const clock = useRef<HTMLSpanElement>(null)
  /** Where the line stood when it and the video last agreed: only the user moves it from there. */
  const agreed = useRef(0)
  const isScrolling = useRef(false)

  const followPosition = () => {
    const text = `${clockOf(playback.position)} / ${clockOf(timeline.duration + second / 2)}`
    if (clock.current!.textContent !== text) clock.current!.textContent = text
    if (isScrolling.current && !playback.isPlaying) return
    line.current!.scrollLeft = widthOf(playback.position)
    agreed.current = line.current!.scrollLeft
  }
  useLayoutEffect(followPosition, [duration])
  useLayoutEffect(
    () => composition.listen(change => (change === 'position' ? followPosition() : redraw())),
    [composition],
  )

  const followScroll = whilePresent(({ scrollLeft }) => {
    if (scrollLeft === agreed.current) return
    agreed.current = scrollLeft
    host.emit({ frameScrollState: isScrolling.current ? FrameScrollState.Scrolling : FrameScrollState.Start })
    isScrolling.current = true
    playback.seek(timeOf(scrollLeft))
  })
  const endScroll = () => {
    if (isScrolling.current) host.emit({ frameScrollState: FrameScrollState.End })
    isScrolling.current = false
  }
  const unselect = ({ target }: MouseEvent) => {
    if (!(target as Element).closest('button')) composition.unselect()
  }

  const rows = Math.max(0, ...elements.map(({ row }) => row + 1))
  return (
    <div class={styles.area}>
      <div
        ref={line}
        class={styles.line}
        role="group"
        aria-label="时间轴"
        tabIndex={0}
        onPointerDown={() => playback.pause()}
        onScroll={followScroll}
        onScrollEnd={endScroll}
        onClick={unselect}
      >
        <div class={styles.content} style={{ width: px(duration) }}>
          <div class={styles.head}>
            <Ruler duration={duration} />
            <ClipStrip composition={composition} />
          </div>
          <div class={styles.rows} style={{ height: `${rows * rowHeight}px` }}>
            {elements.map(element => (
              <ElementBar key={element.id} composition={composition} element={element} />
            ))}
          </div>
        </div>
      </div>
      <span ref={clock} class={styles.clock} role="timer" />
    </div>
  )
}

/** The time line of the canvas that is on screen. */
export function show(place: HTMLElement) {
  const release = () => render(null, place)
  if (editing.composition) render(<TimeLine composition={editing.composition} />, place)
  return { methods: { release }, remove: release }
}

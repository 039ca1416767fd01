import { render } from 'preact'
import { useEffect, useLayoutEffect, useReducer, useRef, useState } from 'preact/hooks'
import { FrameScrollState } from '../../../model/enum/editor'
import { toUnits } from '../../../widget/screen'
import { type Clip, lengthOf } from './editor/clip'
import { type Composition, editing } from './editor/composition'
import { type EditedElement, isSound, lengthOfElement } from './editor/elements'
import { findFrames, frameLength } from './editor/film'
import styles from './elements_view.module.css'

/** In units. */
const widthOfSecond = 60
const frameWidth = 50
const widthOf = (microseconds: number) => (microseconds / 1e6) * widthOfSecond

const at = (event: MouseEvent) => ({
  x: Math.round(toUnits(event.clientX)),
  y: Math.round(toUnits(event.clientY)),
})

function Film({ clip }: { clip: Clip }) {
  const [frames, setFrames] = useState<string[]>([])
  const length = frameLength(clip, frameWidth / widthOfSecond)
  useEffect(() => {
    const found: string[] = []
    let isShown = true
    void findFrames(clip, length, frame => {
      if (!isShown) return false
      found.push(URL.createObjectURL(frame))
      setFrames([...found])
      return true
    })
    return () => {
      isShown = false
      found.forEach(frame => URL.revokeObjectURL(frame))
    }
  }, [clip.key, clip.speed])
  return frames.map(frame => (
    <i key={frame} style={{ width: `${length * widthOfSecond}px`, backgroundImage: `url(${frame})` }} />
  ))
}

/** A selected one can be moved along the time line, and made longer or shorter at its end. */
function Bar({ composition, element }: { composition: Composition; element: EditedElement }) {
  const isSelected = composition.selectedElement === element.id
  const [moved, setMoved] = useState(0)
  const [stretched, setStretched] = useState(0)
  const length = lengthOfElement(element)

  const drag = (event: PointerEvent, show: (microseconds: number) => void, done: (by: number) => object) => {
    if (!isSelected) return
    event.stopPropagation()
    const target = event.currentTarget as HTMLElement
    target.setPointerCapture(event.pointerId)
    let by = 0
    target.onpointermove = ({ clientX }) => {
      by = Math.round((toUnits(clientX - event.clientX) / widthOfSecond) * 1e6)
      show(by)
    }
    target.onpointerup = target.onpointercancel = () => {
      target.onpointermove = target.onpointerup = target.onpointercancel = null
      show(0)
      if (!by) return
      const changed = { ...element, ...done(by) }
      composition.setElement(changed)
      composition.host.emit({ element: changed })
    }
  }
  const atLeast = (shortest: number, value: number) => Math.max(shortest, Math.round(value))

  return (
    <button
      class={`${styles.bar} ${isSelected ? styles.selected : ''}`}
      style={{
        left: `${widthOf(Math.max(0, element.start + moved))}px`,
        width: `${widthOf(atLeast(0, length + stretched))}px`,
        top: `${element.row * 30}px`,
      }}
      aria-pressed={isSelected}
      onClick={event => {
        event.stopPropagation()
        composition.selectedElement = element.id
        composition.tell()
        composition.host.emit({ clickElement: { elementId: element.id, ...at(event) } })
      }}
      onPointerDown={event => drag(event, setMoved, by => ({ start: atLeast(0, element.start + by) }))}
    >
      {element.audioName || element.text || (isSound(element) ? '录音' : '图片')}
      {isSelected && (
        <i
          onPointerDown={event =>
            drag(event, setStretched, by =>
              isSound(element)
                ? { cutDuration: atLeast(1e5, element.cutDuration + by * (element.speed || 1)) }
                : { duration: atLeast(1e5, element.duration + by) },
            )
          }
        />
      )}
    </button>
  )
}

/** What stands in the middle is what the canvas shows: moving the line moves the video. */
function TimeLine({ composition }: { composition: Composition }) {
  const [, redraw] = useReducer<number, void>(count => count + 1, 0)
  const line = useRef<HTMLDivElement>(null)
  const { emit } = composition.host
  const followPosition = () => {
    const left = composition.position * widthOfSecond
    if (Math.abs(line.current!.scrollLeft - left) >= 1) line.current!.scrollLeft = left
  }
  useLayoutEffect(
    () =>
      composition.listen(() => {
        redraw()
        followPosition()
      }),
    [composition],
  )
  /** Whether a finger moves the line; otherwise the video does. */
  const isTouched = useRef(false)
  const isScrolling = useRef(false)
  return (
    <div
      ref={line}
      class={styles.line}
      onPointerDown={() => {
        composition.pause()
        isTouched.current = true
      }}
      onScroll={() => {
        if (composition.isPlaying || !isTouched.current) return
        emit({ frameScrollState: isScrolling.current ? FrameScrollState.Scrolling : FrameScrollState.Start })
        isScrolling.current = true
        composition.seek(line.current!.scrollLeft / widthOfSecond)
      }}
      onScrollEnd={() => {
        if (!isScrolling.current) return
        isScrolling.current = isTouched.current = false
        emit({ frameScrollState: FrameScrollState.End })
      }}
      onClick={event => {
        composition.selectedElement = ''
        redraw()
        emit({ clickVideo: { videoIndex: -1, ...at(event) } })
      }}
    >
      <div class={styles.content} style={{ width: `${composition.duration * widthOfSecond}px` }}>
        <div class={styles.clips}>
          {composition.clips.map((clip, videoIndex) => (
            <button
              key={clip.key}
              style={{ width: `${lengthOf(clip) * widthOfSecond}px` }}
              aria-label={`视频 ${videoIndex + 1}`}
              onClick={event => {
                event.stopPropagation()
                const { speed, volume } = clip
                emit({ clickVideo: { videoIndex, ...at(event), speed, volume } })
              }}
            >
              <Film clip={clip} />
            </button>
          ))}
        </div>
        <div class={styles.rows}>
          {[...composition.elements.values()].map(element => (
            <Bar key={element.id} composition={composition} element={element} />
          ))}
        </div>
      </div>
    </div>
  )
}

/** The time line of the canvas that is on screen. */
export function show(place: HTMLElement) {
  const release = () => render(null, place)
  if (editing.composition) render(<TimeLine composition={editing.composition} />, place)
  return { methods: { release }, remove: release }
}

import type { ComponentChildren } from 'preact'
import { useEffect, useLayoutEffect, useRef, useState } from 'preact/hooks'
import {
  animationAt,
  animations,
  motionDuration,
  showsSecondClip,
  styleOfPose,
  transitionAt,
  transitions,
} from '../../../model/editor_motions'
import { AnimationType, VideoTransferType } from '../../../model/enum/editor'
import { Glyph } from '../../../widget/icons/glyph'
import { screenWidth } from '../../../widget/screen'
import type { AnimationSelectorProps, VideoTransferSelectorProps } from '../selector/panel_props'
import { EncodedPicture } from './encoded_picture'
import styles from './motion_selectors.module.css'

// The strips of entrance animations and of transitions, whose tiles play what they offer.

/** In milliseconds: a preview plays, and holds its end until it is repeated. */
const previewPeriod = 3000
const animationSide = 35
const transitionSide = 40
/** Roughly, from one entry to the next. */
const entryStep = 50

/** The t of every preview in a strip. */
function usePreviewClock(): number {
  const [t, setT] = useState(0)
  useEffect(() => {
    let frame = 0
    const play = (start = performance.now()) => {
      const part = Math.min(1, ((performance.now() - start) * 1000) / motionDuration)
      setT(part)
      cancelAnimationFrame(frame)
      if (part < 1) frame = requestAnimationFrame(() => play(start))
    }
    play()
    const timer = setInterval(() => play(), previewPeriod)
    return () => {
      clearInterval(timer)
      cancelAnimationFrame(frame)
    }
  }, [])
  return t
}

interface MotionStripProps<Type extends number> {
  class: string | undefined
  motions: Record<Type, { label: string }>
  initial: Type
  onSelect: (type: Type) => void
  entry: (type: Type, t: number) => ComponentChildren
}

function MotionStrip<Type extends number>({ motions, initial, ...props }: MotionStripProps<Type>) {
  const [selected, setSelected] = useState(initial)
  const t = usePreviewClock()
  const list = useRef<HTMLDivElement>(null)
  useLayoutEffect(() => {
    const { scrollWidth, clientWidth } = list.current!
    const offset = initial * entryStep
    if (offset > screenWidth() - 2 * entryStep && offset < scrollWidth - clientWidth)
      list.current!.scrollLeft = offset
  }, [])
  const select = (type: Type) => {
    setSelected(type)
    props.onSelect(type)
  }
  return (
    <div ref={list} class={props.class} role="radiogroup">
      {(Object.keys(motions).map(Number) as Type[]).map(type => (
        <button
          key={type}
          role="radio"
          aria-checked={type === selected}
          aria-label={motions[type].label}
          onClick={() => select(type)}
        >
          {props.entry(type, t)}
        </button>
      ))}
    </div>
  )
}

const Tile = ({ isNone, children }: { isNone: boolean; children: ComponentChildren }) => (
  <span class={styles.frame}>
    <span class={styles.tile}>{isNone ? <Glyph name="block" size={20} /> : children}</span>
  </span>
)

const AnimationItem = ({ type, t }: { type: AnimationType; t: number }) => (
  <Tile isNone={type === AnimationType.NONE}>
    <span style={styleOfPose(animationAt(type, t), animationSide)}>{animations[type].label}</span>
  </Tile>
)

export const AnimationSelector = ({ animationType, onSelect }: AnimationSelectorProps) => (
  <MotionStrip
    class={styles.animations}
    motions={animations}
    initial={animationType}
    onSelect={onSelect}
    entry={(type, t) => <AnimationItem type={type} t={t} />}
  />
)

type Frames = Pick<VideoTransferSelectorProps, 'firstData' | 'secondData'>

function TransferAnimationItem({ type, t, ...frames }: Frames & { type: VideoTransferType; t: number }) {
  const { firstData, secondData } = frames
  const pose = transitionAt(type, t)
  return (
    <Tile isNone={type === VideoTransferType.NONE}>
      <span class={styles.screen}>
        <span style={styleOfPose(pose, transitionSide)}>
          {firstData && <EncodedPicture bytes={firstData} hidden={showsSecondClip(t)} />}
          {secondData && <EncodedPicture bytes={secondData} hidden={!showsSecondClip(t)} />}
        </span>
        {pose.veil && <span style={{ background: pose.veil.color, opacity: `${pose.veil.opacity}` }} />}
      </span>
    </Tile>
  )
}

export const VideoTransferSelector = ({ transferType, onSelect, ...frames }: VideoTransferSelectorProps) => (
  <MotionStrip
    class={styles.transitions}
    motions={transitions}
    initial={transferType}
    onSelect={onSelect}
    entry={(type, t) => (
      <>
        <TransferAnimationItem type={type} t={t} {...frames} />
        {transitions[type].label}
      </>
    )}
  />
)

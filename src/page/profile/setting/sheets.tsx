import type { ComponentChildren, TargetedPointerEvent } from 'preact'
import { useRef } from 'preact/hooks'
import { appNavigator } from '../../../navigation/navigator'
import { page, PageState, state } from '../../../navigation/page_state'
import { routeKinds } from '../../../navigation/route_kinds'
import { TextButton } from '../../../widget/bars'
import { Picker } from '../../../widget/picker'
import styles from './sheets.module.css'

/** A sheet that is let go after so many pixels downwards closes. */
const closingPull = 60

interface SheetProps {
  label: string
  class: string | undefined
  onClose: () => void
  children: ComponentChildren
}

/** A white panel at the bottom, which a finger can pull away. */
export function Sheet({ label, class: className, onClose, children }: SheetProps) {
  const startY = useRef(0)
  type Touch = TargetedPointerEvent<HTMLElement>
  const pullOf = ({ clientY }: Touch) => Math.max(0, clientY - startY.current)
  const springBack = ({ currentTarget }: Touch) => (currentTarget.style.translate = '')
  return (
    <div
      class={`${styles.sheet} ${className}`}
      role="dialog"
      aria-label={label}
      onPointerDown={({ clientY }) => (startY.current = clientY)}
      onPointerMove={event => {
        if (event.buttons) event.currentTarget.style.translate = `0 ${pullOf(event)}px`
      }}
      onPointerUp={event => (pullOf(event) > closingPull ? onClose() : springBack(event))}
      onPointerCancel={springBack}
    >
      {children}
    </div>
  )
}

interface Wheel {
  /** What is chosen here, for a screen reader. */
  title: string
  labels: string[]
  index: number
}

class WheelSheetState extends PageState<Wheel, number> {
  @state accessor index = 0

  override initState() {
    this.index = Math.max(0, this.args.index)
  }
}

const WheelSheet = page(WheelSheetState, ({ state }) => (
  <Sheet label={state.args.title} class={styles.wheelSheet} onClose={() => state.pop()}>
    <header>
      <TextButton text="取消" onTap={() => state.pop()} />
      <TextButton text="修改" onTap={() => state.pop(state.index)} />
    </header>
    {/* A finger on the wheel turns it, and leaves the sheet where it is. */}
    <div onPointerMove={event => event.stopPropagation()} onPointerUp={event => event.stopPropagation()}>
      <Picker
        label={state.args.title}
        items={state.args.labels}
        index={state.index}
        onChange={index => (state.index = index)}
      />
    </div>
  </Sheet>
))

/** Gives the place of the choice that the user has confirmed, if he has. */
export const showWheelSheet = (wheel: Wheel) => appNavigator.show(WheelSheet, wheel, routeKinds.choiceSheet)

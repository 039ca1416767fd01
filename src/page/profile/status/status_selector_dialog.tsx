import { useLayoutEffect, useRef } from 'preact/hooks'
import { StatusUtil } from '../../../model/status_util'
import { appNavigator } from '../../../navigation/navigator'
import { page, PageState, state } from '../../../navigation/page_state'
import { routeKinds } from '../../../navigation/route_kinds'
import { Glyph } from '../../../widget/icons/glyph'
import { ConditionCard } from '../../../widget/status/condition_card'
import { conditionColor, ConditionPicture } from '../../../widget/status/condition_picture'
import { CoupledScrollers } from './coupled_scrollers'
import styles from './status_selector_dialog.module.css'

const conditions = [...StatusUtil.statusImages.keys()]

class StatusSelectorDialogState extends PageState<{ condition: string }, string> {
  /** Of the card in the middle. */
  @state accessor selectedIndex = 0

  override initState() {
    this.selectedIndex = Math.max(0, conditions.indexOf(this.args.condition))
  }

  /** Told at every step of a scroll, of which few reach another card. */
  select(index: number) {
    if (index !== this.selectedIndex) this.selectedIndex = index
  }

  confirm() {
    this.pop(conditions[this.selectedIndex])
  }
}

function Selector({ selector }: { selector: StatusSelectorDialogState }) {
  const carousel = useRef<HTMLDivElement>(null)
  const strip = useRef<HTMLDivElement>(null)
  const both = useRef<CoupledScrollers>(null)
  useLayoutEffect(() => {
    both.current = new CoupledScrollers(carousel.current!, strip.current!, index => selector.select(index))
    both.current.show(selector.selectedIndex, 'instant')
  }, [])
  return (
    <div class={styles.page} role="dialog" aria-label="选择状态">
      <div ref={carousel} class={styles.carousel} role="group" aria-label="状态卡片">
        {conditions.map(condition => (
          <div key={condition}>
            <ConditionCard condition={condition} size="selector" />
          </div>
        ))}
      </div>
      <div class={styles.buttons}>
        <button class={styles.close} aria-label="关闭" onClick={() => selector.pop()}>
          <Glyph name="close" size={24} />
        </button>
        <button class={styles.confirm} aria-label="确定" onClick={() => selector.confirm()}>
          <Glyph name="done" size={26} />
        </button>
      </div>
      <div class={styles.frame}>
        <div ref={strip} class={styles.strip} role="radiogroup" aria-label="全部状态">
          {conditions.map((condition, index) => (
            <button
              key={condition}
              style={{ backgroundColor: conditionColor(condition) }}
              role="radio"
              aria-label={StatusUtil.getName(condition)}
              aria-checked={index === selector.selectedIndex}
              onClick={() => both.current!.show(index, 'smooth')}
            >
              <ConditionPicture condition={condition} isSmall />
            </button>
          ))}
        </div>
      </div>
    </div>
  )
}

const StatusSelectorDialog = page(StatusSelectorDialogState, props => <Selector selector={props.state} />)

/** Lets the user choose a condition, beginning at the one given. Gives nothing when it is closed without one. */
export const showStatusSelector = (condition: string) =>
  appNavigator.show(StatusSelectorDialog, { condition }, routeKinds.overlay)

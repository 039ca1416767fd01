import { appNavigator } from '../../../navigation/navigator'
import { page, PageState, state } from '../../../navigation/page_state'
import { routeKinds } from '../../../navigation/route_kinds'
import { TextButton } from '../../../widget/bars'
import { Sheet } from '../../../widget/dialogs/sheet'
import { Picker } from '../../../widget/picker'
import styles from './sheets.module.css'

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
    <div>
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
export const showWheelSheet = (wheel: Wheel) => appNavigator.show(WheelSheet, wheel, routeKinds.actionSheet)

import { page, PageState } from '../../../navigation/page_state'
import type { ArgsOf } from '../../../navigation/route_types'
import { lightMode } from '../../../utils/system_bars'
import { MentionText } from '../../../widget/text/mention_text'
import { CloseArea } from './viewer_parts'
import styles from './viewers.module.css'

class TextPageState extends PageState<ArgsOf<'/text'>> {
  override initState = lightMode
}

/** A text that is quoted elsewhere, in full. */
export const TextPage = page(TextPageState, ({ state }) => (
  <main class={styles.scroller}>
    <div class={styles.content}>
      <CloseArea onTap={() => state.pop()} />
      <p class={styles.text}>
        <MentionText text={state.args.text} atUserMap={state.args.atUserMap} look="plain" />
      </p>
    </div>
  </main>
))

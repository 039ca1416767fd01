import { page, PageState } from '../navigation/page_state'
import styles from './not_ready_page.module.css'

class NotReadyPageState extends PageState<unknown> {}

/** Stands where a screen is still to come. A tab can't be left. */
export const notReadyPage = (name: string, { isTab = false } = {}) =>
  page(NotReadyPageState, ({ state }) => (
    <main class={styles.page}>
      <h1>还没有做好</h1>
      <p>{name}</p>
      {!isTab && <button onClick={() => state.pop()}>返回</button>}
    </main>
  ))

import type { ComponentChildren } from 'preact'
import { appNavigator } from '../../../navigation/navigator'
import type { AnyPageState } from '../../../navigation/page_state'
import { TextButton } from '../../../widget/bars'
import { Glyph } from '../../../widget/icons/glyph'
import { hideKeyboard, hideKeyboardBesideField } from '../../../widget/shell/keyboard'
import { SearchField, type Searching } from '../../../widget/people/search_views'
import { popSoon } from '../../../widget/pop_soon'
import frame from '../friend.module.css'
import styles from './search.module.css'

interface KeyFrameProps {
  state: AnyPageState & Searching
  hint?: string
  takesFocus?: boolean
  children: ComponentChildren
}

/** A screen whose bar is a search field, over what it finds. */
export const KeyFrame = ({ state, children, ...field }: KeyFrameProps) => (
  <main class={frame.greyPage} onClick={hideKeyboardBesideField}>
    <header class={styles.keyBar}>
      <SearchField {...field} search={state} />
      <TextButton text="取消" onTap={() => popSoon(state)} />
    </header>
    <div class={frame.body} onTouchMove={hideKeyboard}>
      {children}
    </div>
  </main>
)

export const FriendListLink = () => (
  <button class={styles.link} onClick={() => void appNavigator.push('/friendList')}>
    前往我的好友列表
    <Glyph name="chevronRight" size={18} />
  </button>
)

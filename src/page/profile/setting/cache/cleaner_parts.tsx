import type { ComponentChildren } from 'preact'
import { formatSize } from '../../../../utils/files'
import { RippleLoadingButton } from '../../../../widget/waiting/loading_buttons'
import { Glyph } from '../../../../widget/icons/glyph'
import styles from './cleaner.module.css'
import type { CleanerState } from './cleaner_state'

interface CheckProps {
  isChecked: boolean
  onTap: () => void
  class: string | undefined
  /** For a screen reader, where the children don't say what is marked. */
  label?: string
  children?: ComponentChildren
}

/** A check mark, and whatever toggles it along with it. */
export const Check = ({ isChecked, onTap, label, children, class: className }: CheckProps) => (
  <button class={className} role="checkbox" aria-checked={isChecked} aria-label={label} onClick={onTap}>
    <span class={styles.mark}>{isChecked && <Glyph name="done" size={18} />}</span>
    {children}
  </button>
)

export const CleanerBar = ({ state }: { state: CleanerState<unknown> }) => (
  <footer class={styles.bar}>
    <Check class={styles.all} isChecked={state.isAllSelected} onTap={() => state.toggleAll()}>
      全选
    </Check>
    <p>可释放{formatSize(state.selectedCacheSize)}空间</p>
    <RippleLoadingButton
      text="清理"
      width={76}
      height={36}
      isLoading={state.isCleaning}
      onTap={() => void state.askToClean()}
    />
  </footer>
)

import type { ComponentChildren } from 'preact'
import type { EmbeddedView } from '../../platform_view/embedded_view'
import { PlatformView } from '../../platform_view/platform_view'
import { AppBar, Next, TextButton } from '../bars'
import { LoadingDialogView } from '../dialogs/loading_dialog'
import styles from './picker_screens.module.css'

interface PickProps {
  onBack: () => void
  confirmText: string
  /** Whether there is anything to confirm. */
  isReady: boolean
  onConfirm: () => void
}

const Confirm = ({ confirmText, isReady, onConfirm }: PickProps) => (
  <Next text={confirmText} fontSize={14} isReady={isReady} onTap={onConfirm} />
)

/** A whole screen around one of the phone's albums. */
export const SelectorScreen = (
  props: PickProps & { title: string; album: EmbeddedView; isLoading: boolean },
) => (
  <div class={styles.selector}>
    <AppBar
      title={props.title}
      backgroundColor="#fff"
      leadingWidth={85}
      leading={<TextButton text="取消" onTap={props.onBack} />}
      actions={<Confirm {...props} />}
    />
    <main>
      <PlatformView view={props.album} />
      {props.isLoading && (
        <div class={styles.loading}>
          <LoadingDialogView />
        </div>
      )}
    </main>
  </div>
)

/** A whole black screen on which a photo or video is looked at before it is taken. */
export const PreviewScreen = (props: PickProps & { children: ComponentChildren }) => (
  <div class={styles.preview}>
    <AppBar
      title=""
      backgroundColor="#000"
      leadingWidth={85}
      leading={<TextButton text="返回" textColor="#fff" onTap={props.onBack} />}
      actions={<Confirm {...props} />}
    />
    {props.children}
  </div>
)

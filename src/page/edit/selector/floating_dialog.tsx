import type { ComponentChildren } from 'preact'
import { appNavigator } from '../../../navigation/navigator'
import { page, PageState } from '../../../navigation/page_state'
import { AnimationSelector, VideoTransferSelector } from '../panels/motion_selectors'
import { VolumeSelector } from '../panels/volume_selector'
import type { AnimationSelectorProps, VideoTransferSelectorProps, VolumeSelectorProps } from './panel_props'
import styles from './selector.module.css'

/** In units from the top left corner of the screen. Without `x` it is the middle; without `y`, the time line's top. */
interface Anchor {
  x?: number
  y?: number
}

class FloatingDialogState extends PageState<{ label: string; anchor: Anchor; child: ComponentChildren }> {}

const px = (length?: number) => (length === undefined ? undefined : `${length}px`)

/** A dark panel with a pointer below it. A tap beside it closes it. */
const FloatingDialog = page(FloatingDialogState, ({ state: { args } }) => (
  <div
    class={styles.floating}
    role="dialog"
    aria-label={args.label}
    style={{ '--x': px(args.anchor.x), '--y': px(args.anchor.y) }}
  >
    {args.child}
  </div>
))

const float = (label: string, anchor: Anchor, child: ComponentChildren) =>
  appNavigator.show(FloatingDialog, { label, anchor, child })

export const showTransferSelector = (anchor: Anchor, props: VideoTransferSelectorProps) =>
  float('转场', anchor, <VideoTransferSelector {...props} />)

export const showAnimationSelector = (anchor: Anchor, props: AnimationSelectorProps) =>
  float('动画', anchor, <AnimationSelector {...props} />)

export const showVolumeSelector = (anchor: Anchor, props: VolumeSelectorProps) =>
  float('音量', anchor, <VolumeSelector {...props} />)

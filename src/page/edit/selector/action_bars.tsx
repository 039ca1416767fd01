import { useRef } from 'preact/hooks'
import { ElementActionType, RenderElementType, VideoActionType } from '../../../model/enum/editor'
import { CustomIcon } from '../../../widget/icons/custom_icon'
import { Glyph } from '../../../widget/icons/glyph'
import { IconType } from '../../../widget/icons/icon_type'
import styles from './selector.module.css'

const looks = {
  Split: ['分割', IconType.Split],
  Volume: ['音量', IconType.VolumeOn],
  Copy: ['复制', IconType.Copy],
  Delete: ['删除', IconType.Delete],
  Edit: ['修改', IconType.Edit],
  Animation: ['动画', IconType.Animation],
  Add: ['添加', IconType.Add],
  Rotate: ['旋转', IconType.Direction],
} as const
type Item = keyof typeof looks

const clipItems = ['Split', 'Volume', 'Copy', 'Delete', 'Add', 'Rotate'] as const
const soundItems = ['Split', 'Volume', 'Copy', 'Delete'] as const
const elementItems = {
  [RenderElementType.Text]: ['Split', 'Copy', 'Edit', 'Delete', 'Animation'],
  [RenderElementType.Image]: ['Split', 'Copy', 'Delete', 'Animation'],
  [RenderElementType.Music]: soundItems,
  [RenderElementType.Audio]: soundItems,
  [RenderElementType.Filter]: ['Split', 'Copy', 'Delete'],
} as const

interface BarProps<Action> {
  /** In units from the top of the screen. */
  top: number
  /** Closing tells the action that was tapped last. */
  onAction: (action: Action, isClosed: boolean) => void
}

/** Nothing below it can be touched while it is open. */
function ActionBar<Name extends Item>(
  props: BarProps<Name | 'None'> & { label: string; items: readonly Name[] },
) {
  const last = useRef<Name | 'None'>('None')
  return (
    <div class={styles.barArea} style={{ '--top': `${props.top}px` }}>
      <div class={styles.bar} role="toolbar" aria-label={props.label}>
        {props.items.map(item => (
          <button key={item} onClick={() => props.onAction((last.current = item), false)}>
            <CustomIcon iconType={looks[item][1]} iconWidth={18} iconColor="#fff" strokeWidth={1.5} />
            {looks[item][0]}
          </button>
        ))}
        <button aria-label="关闭" onClick={() => props.onAction(last.current, true)}>
          <Glyph name="close" size={24} />
        </button>
      </div>
    </div>
  )
}

export const VideoActionSelector = ({ top, onAction }: BarProps<VideoActionType>) => (
  <ActionBar
    label="片段操作"
    items={clipItems}
    top={top}
    onAction={(item, isClosed) => onAction(VideoActionType[item], isClosed)}
  />
)

export const ElementActionSelector = ({
  elementType,
  top,
  onAction,
}: BarProps<ElementActionType> & { elementType: RenderElementType }) => (
  <ActionBar
    label="素材操作"
    items={elementItems[elementType]}
    top={top}
    onAction={(item, isClosed) => onAction(ElementActionType[item], isClosed)}
  />
)

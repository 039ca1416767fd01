import { OwnChanges } from '../../../../answers/own_changes'
import type { Topic } from '../../../../model/topic'
import { visibilityOptions } from '../../../../widget/editor/visibility_editor'
import { CustomIcon } from '../../../../widget/icons/custom_icon'
import { IconType } from '../../../../widget/icons/icon_type'
import styles from './topics.module.css'

interface TopicMarkProps {
  size: number
  iconWidth: number
  strokeWidth?: number
}

/** The sign of topics in its purple circle. */
export const TopicMark = ({ size, iconWidth, strokeWidth = 1.8 }: TopicMarkProps) => (
  <span class={styles.mark} style={{ width: `${size}px`, height: `${size}px` }}>
    <CustomIcon iconType={IconType.Topic} iconColor="#fff" {...{ iconWidth, strokeWidth }} />
  </span>
)

export const topicChanges = new OwnChanges<Topic>()

/** Who may listen to a group's topic; the value is whether everybody may. */
export const visibilities = visibilityOptions('仅群成员可见')

export const visibilityOf = ({ isPublic }: Topic) => visibilities[isPublic === 1 ? 0 : 1]

import { MediaPermissionType } from '../model/enum/enums'
import { CustomIcon } from './icons/custom_icon'
import { IconType } from './icons/icon_type'
import styles from './media_permission_item.module.css'
import { permissionOptions } from './post_visibility'

const unknownPermission = { icon: IconType.Warning, title: '请升级' }

/** Who may see a post. */
export function MediaPermissionItem({ value, onTap }: { value: number; onTap: () => void }) {
  const known: MediaPermissionType = Math.min(
    Math.max(value, MediaPermissionType.UnKnown),
    MediaPermissionType.SomeFriendsUnReadable,
  )
  const { icon, title } = permissionOptions.find(option => option.value === known) ?? unknownPermission
  return (
    <button class={styles.item} onClick={onTap}>
      <CustomIcon iconType={icon} iconWidth={12} iconColor="#000" strokeWidth={1} />
      {title}
    </button>
  )
}

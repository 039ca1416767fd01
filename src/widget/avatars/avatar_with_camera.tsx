import { CustomIcon } from '../icons/custom_icon'
import { IconType } from '../icons/icon_type'
import styles from './avatars.module.css'
import { Header } from './header'

/** The user's own avatar, where a tap changes it. */
export const AvatarWithCamera = ({ avatar }: { avatar: string }) => (
  <span class={styles.withCamera}>
    <Header avatar={avatar} size={60} borderColor="#00000005" borderWidth={1} />
    <span>
      <CustomIcon
        iconType={IconType.Camera}
        iconWidth={12}
        iconColor="#fff"
        color2="#fff"
        color3="#000"
        strokeWidth={1}
      />
    </span>
  </span>
)

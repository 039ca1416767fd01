import { CustomIcon } from '../icons/custom_icon'
import { IconType } from '../icons/icon_type'

/** The sign of the AI voices. */
export const RobotIcon = ({ isOnDark }: { isOnDark?: boolean }) => (
  <CustomIcon
    iconType={IconType.Robot}
    iconWidth={18}
    iconColor={isOnDark ? '#fff' : '#000'}
    color2={isOnDark ? '#000' : 'var(--accent-bright)'}
    color3={isOnDark ? '#fff' : '#000'}
    strokeWidth={1}
  />
)

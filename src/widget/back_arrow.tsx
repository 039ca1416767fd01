import { CustomIconButton } from './icons/custom_icon_button'
import { IconType } from './icons/icon_type'

/** Leads back from a full screen; it stands first in its bar, in a place 60 wide. */
export const BackArrow = ({ onTap }: { onTap: () => void }) => (
  <CustomIconButton
    iconType={IconType.ArrowBack}
    size={50}
    iconColor="#000"
    strokeWidth={2.4}
    label="返回"
    overlayColor="#0003"
    onPressed={onTap}
  />
)

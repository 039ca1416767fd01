import { AppBar, type AppBarProps } from './bars'
import { CustomIconButton } from './icons/custom_icon_button'
import { IconType } from './icons/icon_type'

/** Leads back from a full screen. */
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

interface BackBarProps extends Omit<AppBarProps, 'leading' | 'leadingWidth'> {
  /** A tab has no way back. */
  onBack: (() => void) | undefined
}

/** The bar of a screen that has slid in from the side. */
export const BackBar = ({ onBack, ...bar }: BackBarProps) => (
  <AppBar {...bar} leading={onBack && <BackArrow onTap={onBack} />} leadingWidth={60} />
)

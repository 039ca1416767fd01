// The buttons that every player has. They take the colour of the text around them.
import { appNavigator } from '../../navigation/navigator'
import { CustomIcon } from '../icons/custom_icon'
import { CustomIconButton } from '../icons/custom_icon_button'
import { Glyph } from '../icons/glyph'
import { IconType } from '../icons/icon_type'
import type { Player } from './player'

interface ButtonProps {
  player: Player
  class?: string
}

export const CloseButton = ({ player, size, ...button }: ButtonProps & { size: number }) => (
  <button {...button} aria-label="关闭" onClick={() => player.close()}>
    <Glyph name="chevronDown" size={size} />
  </button>
)

export const SettingsButton = () => (
  <CustomIconButton
    iconType={IconType.Menu}
    size={50}
    iconColor="currentColor"
    overlayColor="color-mix(in srgb, currentColor 20%, transparent)"
    strokeWidth={2.2}
    label="播放设置"
    onPressed={() => void appNavigator.push('/playerSetting')}
  />
)

interface VolumeButtonProps {
  player: Player
  iconWidth: number
  strokeWidth: number
  color2?: string
}

export const VolumeButton = ({ player, ...icon }: VolumeButtonProps) => (
  <button aria-label={player.isVolumeOff ? '打开声音' : '静音'} onClick={() => player.toggleVolume()}>
    <CustomIcon
      {...icon}
      iconType={player.isVolumeOff ? IconType.VolumeOff : IconType.VolumeOn}
      iconColor="currentColor"
    />
  </button>
)

export const PlayButton = ({ player, ...button }: ButtonProps & { inert?: boolean }) => (
  <button {...button} aria-label={player.isPlaying ? '暂停' : '播放'} onClick={() => player.togglePlay()}>
    <CustomIcon
      iconType={player.isPlaying ? IconType.Pause : IconType.Play}
      iconColor="currentColor"
      iconWidth={20}
      strokeWidth={3}
    />
  </button>
)

import { CustomIcon } from '../icons/custom_icon'
import { IconType } from '../icons/icon_type'
import { CachedImage } from './cached_image'
import styles from './thumbnail.module.css'

export const PlayIcon = ({ size, color }: { size: number; color: string }) => (
  <CustomIcon iconType={IconType.Play} iconWidth={size} iconColor={color} color2={color} strokeWidth={1} />
)

interface ThumbnailProps {
  url: string
  side: number
  radius: number
  isVideo?: boolean
}

/** A picture, or a video's cover, as a square in a list. */
export const Thumbnail = ({ url, side, radius, isVideo }: ThumbnailProps) => (
  <span class={styles.square} style={{ borderRadius: `${radius}px` }}>
    <CachedImage url={url} width={side} height={side} />
    {isVideo && (
      <span class={styles.badge}>
        <PlayIcon size={10} color="#fff" />
      </span>
    )}
  </span>
)

import type { Media } from '../../model/chat'
import { appNavigator } from '../../navigation/navigator'
import { audioTime } from '../../utils/duration_labels'
import { AudioIconPainter } from '../audio/audio_icon_painter'
import { CustomIcon } from '../icons/custom_icon'
import { IconType } from '../icons/icon_type'
import { CachedImage } from '../pictures/cached_image'
import { EllipsisText } from '../text/whole_texts'
import { imageBorderRadius } from '../pictures/image_border_radius'
import { PlayBadge } from './chat_picture'
import styles from './post_card.module.css'

export const hasPictures = ({ video, albumPaths }: Media) => video !== undefined || albumPaths.length > 0

export const Heart = () => (
  <CustomIcon iconType={IconType.Heart} iconWidth={10} iconColor="currentColor" strokeWidth={1.6} />
)

/** Stands for a voice that isn't played here. */
export const VoiceDisc = ({ size = 20 }: { size?: number }) => (
  <span class={styles.disc} style={{ width: `${size}px`, height: `${size}px` }}>
    <AudioIconPainter color="#fff" width={Math.round(size * 0.6)} />
  </span>
)

function Pictures({ video, albumPaths }: Pick<Media, 'video' | 'albumPaths'>) {
  if (video) {
    return (
      <span class={styles.cover}>
        <CachedImage url={video.coverMediumPath} />
        <PlayBadge size={20} />
      </span>
    )
  }
  return (
    <>
      {albumPaths.map((paths, index) => (
        <span
          key={index}
          class={styles.cell}
          style={{ borderRadius: imageBorderRadius(index, albumPaths.length, 3, 3) }}
        >
          {/* The entries of an album are taken as the server sends them. */}
          <CachedImage url={paths?.thumbnailPath ?? ''} />
        </span>
      ))}
    </>
  )
}

function Preview({ media }: { media: Media }) {
  const { video, albumPaths, audio, content } = media
  if (hasPictures(media)) {
    return (
      <span class={styles.pictures}>
        <Pictures video={video} albumPaths={albumPaths} />
        {audio && <VoiceDisc />}
      </span>
    )
  }
  return audio ? (
    <span class={styles.voice}>
      <VoiceDisc />
      {audioTime(audio.duration)}"
    </span>
  ) : (
    <span class={styles.text}>
      <EllipsisText text={content} maxLines={1} />
    </span>
  )
}

interface PostCardProps {
  media: Media
  showHeart: boolean
  /** In a player. */
  isOnDark?: boolean
}

/** Stands for a post in a message about it, and opens it. */
export const PostCard = ({ media, showHeart, isOnDark }: PostCardProps) => (
  <button
    class={styles.card}
    data-dark={isOnDark}
    aria-label="查看动态"
    onClick={() => void appNavigator.push('/mediaDetail', { mediaId: media.id, albumIndex: 0 })}
  >
    <Preview media={media} />
    {showHeart && <Heart />}
  </button>
)

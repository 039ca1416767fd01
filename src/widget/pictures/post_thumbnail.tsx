import type { Media } from '../../model/chat'
import { Header } from '../avatars/header'
import { BlurredPicture } from './blurred_picture'
import { Thumbnail } from './thumbnail'
import styles from './thumbnail.module.css'

interface PostThumbnailProps {
  post: Media
  side: number
  onTapAuthor?: () => void
}

/** A post as a square in a list: its video, its first picture, or else its author. */
export function PostThumbnail({ post: { video, albumPaths, user }, side, onTapAuthor }: PostThumbnailProps) {
  const picture = video?.coverMediumPath ?? albumPaths[0]?.mediumPath
  if (picture !== undefined)
    return <Thumbnail url={picture} side={side} radius={4} isVideo={Boolean(video)} />
  return (
    <span class={styles.author} style={{ width: `${side}px`, height: `${side}px` }}>
      <BlurredPicture picture={user.avatarThumbnail} blur={5} />
      <Header avatar={user.avatarThumbnail} size={25} borderColor="#fffc" onTap={onTapAuthor} />
    </span>
  )
}

import type { Chat } from '../../model/chat'
import { formatDuration } from '../../utils/duration_labels'
import { BottomRightShadowText } from '../bars'
import { CachedImage } from '../pictures/cached_image'
import styles from './search_chat_item.module.css'

/** The picture of a message, or its video's cover with the length. It fills a cell of a grid. */
export const ChatTile = ({ chat: { image, video } }: { chat: Chat }) => (
  <span class={styles.tile}>
    <CachedImage url={video?.coverThumbnailPath ?? image?.thumbnailPath ?? ''} fit="cover" />
    {video && <BottomRightShadowText text={formatDuration(video.duration)} bottom={4} right={6} />}
  </span>
)

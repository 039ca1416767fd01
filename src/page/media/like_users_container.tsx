import type { Media } from '../../model/chat'
import { ObjectType } from '../../model/enum/enums'
import { Header } from '../../widget/avatars/header'
import { CustomIcon } from '../../widget/icons/custom_icon'
import { IconType } from '../../widget/icons/icon_type'
import { shortCount } from '../../widget/short_count'
import styles from './like_users_container.module.css'
import { openLikers } from './post_menu'

/** As many as the narrowest row holds beside its badge; the badge counts the others. */
const maxShown = 11

/** The faces of those who like a post, overlapping, and how many more there are. Nothing while nobody does. */
export function LikeUsersContainer({ media, hasHeart = true }: { media: Media; hasHeart?: boolean }) {
  const shown = media.likeUsers.slice(0, maxShown)
  const others = media.totalLikeCount - shown.length
  if (!shown.length) return null
  return (
    <button
      class={styles.row}
      aria-label={`${media.totalLikeCount}人点赞`}
      onClick={() => openLikers(media.id, ObjectType.Media)}
    >
      {hasHeart && (
        <span class={styles.heart}>
          <CustomIcon iconType={IconType.Heart} iconWidth={15} iconColor="#000" strokeWidth={1.8} />
        </span>
      )}
      {shown.map(({ id, avatarThumbnail }) => (
        <span key={id} class={styles.ring}>
          <Header avatar={avatarThumbnail} size={25} />
        </span>
      ))}
      {others > 0 && (
        <span class={`${styles.ring} ${styles.others}`}>
          {shortCount(others)}
          <small>+</small>
        </span>
      )}
    </button>
  )
}

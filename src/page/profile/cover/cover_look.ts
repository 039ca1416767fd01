import type { User } from '../../../model/user'
import { isColorText } from '../../../widget/pictures/cached_image'

// The avatar stands in for a cover that was never chosen.

export const smallCover = (user: User) => user.coverThumbnail || user.avatarThumbnail
export const largeCover = (user: User) => user.coverLarge || user.avatarLarge

/** An avatar that serves as a ground is blurred beyond recognition. In units. */
export const avatarBlur = 50

/** How blurred the cover is on the profile, in units. */
export const coverBlur = (user: User) => (user.coverThumbnail ? 2 : avatarBlur)

/** Whether there is anything to show large. A colour is no picture. */
export const hasCoverPicture = ({ coverThumbnail, avatarThumbnail, isSystemAccount }: User) =>
  coverThumbnail !== '' || (!isSystemAccount && avatarThumbnail !== '' && !isColorText(avatarThumbnail))

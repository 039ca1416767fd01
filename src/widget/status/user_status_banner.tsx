import type { ComponentChildren } from 'preact'
import { useLayoutEffect, useState } from 'preact/hooks'
import type { Status } from '../../model/status'
import { StatusUtil } from '../../model/status_util'
import type { SimpleUser, User } from '../../model/user'
import { appNavigator } from '../../navigation/navigator'
import { routeKinds } from '../../navigation/route_kinds'
import { conditionColor, ConditionPicture } from './condition_picture'
import { watchStatus } from './status_watch'
import styles from './user_status_banner.module.css'

interface UserStatusBannerProps {
  user: User | SimpleUser
  /** Its width and height. */
  side: number
  /** A tap opens the status dialog; otherwise it goes to what lies around. */
  canTap?: boolean
}

/** What somebody shows at the moment, as a small disc that pulses when there is a voice to hear. */
export function UserStatusBanner({ user, side, canTap }: UserStatusBannerProps) {
  const [shown, setShown] = useState<Status>()
  useLayoutEffect(() => watchStatus(user.id, setShown), [user.id])
  const size = { width: `${side}px`, height: `${side}px` }
  const status = shown?.userId === user.id ? shown : undefined
  if (!status) return <span class={styles.empty} style={size} />
  const badge = {
    class: styles.badge,
    style: { ...size, color: conditionColor(status.condition) },
    'aria-label': `状态：${StatusUtil.getName(status.condition)}`,
    children: (
      <>
        {status.audio && <AudioCirclePainter />}
        <span class={styles.disc}>
          <ConditionPicture condition={status.condition} isSmall />
        </span>
      </>
    ),
  }
  return canTap ? (
    <button {...badge} onClick={() => void openDialog(user, status)} />
  ) : (
    <span {...badge} role="img" />
  )
}

const AudioCirclePainter = () => <span class={styles.ring} />

/** An avatar with its person's badge over the corner at the bottom right. */
export const WithUserStatus = ({
  children,
  ...badge
}: UserStatusBannerProps & { children: ComponentChildren }) => (
  <span class={styles.corner}>
    {children}
    <UserStatusBanner {...badge} />
  </span>
)

/** The dialog and its player are loaded on demand, since badges stand on the first screen. */
async function openDialog(user: User | SimpleUser, status: Status) {
  const load = async () => (await import('./user_status_dialog')).UserStatusDialog
  const avatar = 'avatarMedium' in user ? user.avatarMedium : user.avatarThumbnail
  await appNavigator.fetchAndShow(load, { avatar, status }, routeKinds.overlay)
}

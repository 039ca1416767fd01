import type { ComponentChildren } from 'preact'
import { useId } from 'preact/hooks'
import { type SimpleUser, User } from '../../model/user'
import { Header } from '../avatars/header'
import { Glyph } from '../icons/glyph'
import { WithUserStatus } from '../status/user_status_banner'
import { RemarkText } from '../text/remark_text'
import { pageHeights } from './letter_rows'
import styles from './person_row.module.css'

/** What differs from list to list, and is the same for all rows of one. */
export interface PersonLook {
  height?: number
  avatarSize?: number
  /** Between the avatar and what stands beside it. */
  gap?: number
  /** As in CSS. */
  paddingInline?: string
  /** The small avatar and the name, without the description. */
  isBrief?: boolean
  /** Otherwise a tap on the avatar does nothing. */
  avatarTakesTap?: boolean
  /** The person's status lies on the avatar's corner. */
  showsStatus?: boolean
  /** A circle before the avatar, or a check at the end of the one chosen row. */
  mark?: 'tick' | 'check'
  /** How a locked row is drawn: half faded with a black tick, or paler with a green one. */
  lockedLook?: 'black' | 'green'
}

interface PersonRowProps extends PersonLook {
  user: User | SimpleUser
  onTap: () => void
  isSelected?: boolean
  /** Ticked for good, faded, and deaf to taps. */
  isLocked?: boolean
  /** A control of its own at the row's end. */
  trailing?: ComponentChildren
}

const markRoles = { tick: 'checkbox', check: 'radio' } as const
const swallow = (event: Event) => event.stopPropagation()

/** One person in a list. */
export function PersonRow(props: PersonRowProps) {
  const { user, mark, isLocked, lockedLook = 'black' } = props
  const { height = pageHeights.contactItemHeight, avatarSize = 45, gap = 16, paddingInline } = props
  const nameId = useId()
  const profile = user instanceof User && !props.isBrief ? user : undefined
  const isMarked = Boolean(props.isSelected || isLocked)
  const avatar = <Header avatar={profile?.avatarMedium || user.avatarThumbnail} size={avatarSize} />
  return (
    <div class={styles.row} style={{ height: `${height}px` }}>
      <button
        class={styles.person}
        style={{ gap: `${gap}px`, paddingInline }}
        role={mark && markRoles[mark]}
        aria-checked={mark && isMarked}
        aria-labelledby={nameId}
        data-locked={isLocked ? lockedLook : undefined}
        disabled={isLocked}
        onClick={props.onTap}
      >
        {mark === 'tick' && <span class={styles.tick}>{isMarked && <Glyph name="done" size={18} />}</span>}
        <span class={styles.avatar} onClick={props.avatarTakesTap ? undefined : swallow}>
          {props.showsStatus ? (
            <WithUserStatus user={user} side={16}>
              {avatar}
            </WithUserStatus>
          ) : (
            avatar
          )}
        </span>
        <span class={styles.texts}>
          <span id={nameId}>
            <RemarkText user={user} />
          </span>
          {profile?.description && <small>{profile.description}</small>}
        </span>
        {mark === 'check' && isMarked && <Glyph name="done" size={24} />}
      </button>
      {props.trailing && <div class={styles.trailing}>{props.trailing}</div>}
    </div>
  )
}

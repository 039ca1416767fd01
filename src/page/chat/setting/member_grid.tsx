import type { ChatGroup } from '../../../model/chat_group'
import { type SimpleUser, User } from '../../../model/user'
import { appNavigator } from '../../../navigation/navigator'
import { Header } from '../../../widget/avatars/header'
import { Glyph } from '../../../widget/icons/glyph'
import { VirtualGrid } from '../../../widget/lists/virtual_lists'
import { openProfile } from '../../../widget/people/open_profile'
import styles from './member_grid.module.css'

type Person = SimpleUser | User

const columns = 5
const usualAvatarSize = 48
/** What a row needs beside its avatars: the names, and the room to the next row. */
const captionHeight = 35

interface PersonTileProps {
  user: Person
  name?: string
  avatarSize?: number
}

/** Somebody's picture over their name; it opens their profile. */
export function PersonTile({ user, name = user.displayName, avatarSize = usualAvatarSize }: PersonTileProps) {
  const isProfile = user instanceof User
  return (
    <button class={styles.tile} onClick={() => openProfile(user)}>
      <Header avatar={isProfile ? user.avatarMedium : user.avatarThumbnail} size={avatarSize} />
      <span class={styles.name}>{name}</span>
    </button>
  )
}

export interface GridAction {
  glyph: 'add' | 'remove'
  /** What a screen reader says. */
  label: string
  onTap: () => void
}

const ActionTile = ({ glyph, label, onTap }: GridAction) => (
  <button class={styles.tile} aria-label={label} onClick={onTap}>
    <span class={styles.action} style={{ width: `${usualAvatarSize}px` }}>
      <Glyph name={glyph} size={28} />
    </span>
  </button>
)

interface MemberGridProps {
  users: Person[]
  nameOf?: (user: Person) => string
  /** Their tiles follow those of the people. */
  actions?: GridAction[]
  avatarSize?: number
}

/** People in five columns. It stands in something that scrolls, and draws the rows near the view. */
export const MemberGrid = ({
  users,
  nameOf,
  actions = [],
  avatarSize = usualAvatarSize,
}: MemberGridProps) => (
  <VirtualGrid
    items={[...users, ...actions]}
    keyOf={tile => ('glyph' in tile ? tile.glyph : `user ${tile.id}`)}
    columns={columns}
    rowHeight={avatarSize + captionHeight}
  >
    {tile =>
      'glyph' in tile ? (
        <ActionTile {...tile} />
      ) : (
        <PersonTile user={tile} name={nameOf?.(tile)} avatarSize={avatarSize} />
      )
    }
  </VirtualGrid>
)

/** Members of a group under their names in it. Every member may invite; only managers remove. */
export function ChatGroupMemberGrid({ chatGroup, users }: { chatGroup: ChatGroup; users: Person[] }) {
  const add = () => void appNavigator.push('/addChatGroupMembers', { chatGroup })
  const remove = () => void appNavigator.push('/removeChatGroupMembers', { chatGroup })
  const actions: GridAction[] = [{ glyph: 'add', label: '添加成员', onTap: add }]
  if (chatGroup.isManager) actions.push({ glyph: 'remove', label: '移除成员', onTap: remove })
  return (
    <MemberGrid
      users={users}
      nameOf={user => chatGroup.memberDisplayName(user)}
      actions={chatGroup.isOpenToUser ? actions : []}
    />
  )
}

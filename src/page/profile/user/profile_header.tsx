import { RelationType } from '../../../model/enum/enums'
import type { User } from '../../../model/user'
import { appNavigator } from '../../../navigation/navigator'
import { copyText } from '../../../utils/clipboard'
import { Header } from '../../../widget/avatars/header'
import { toChatPage } from '../../../widget/chat/open_chat'
import { CustomIcon } from '../../../widget/icons/custom_icon'
import { IconType } from '../../../widget/icons/icon_type'
import { WithUserStatus } from '../../../widget/status/user_status_banner'
import styles from './profile_header.module.css'
import type { UserProfilePageState } from './user_profile_page_state'

const genders: Partial<Record<number, { label: string; icon: IconType; color: string }>> = {
  1: { label: '男', icon: IconType.Male, color: '#1cc9ff' },
  2: { label: '女', icon: IconType.Female, color: '#ff7fa8' },
}

/** The states of an account for which the server gives its reason. */
const explainedStates = [2, 3]

const Icon = ({ icon, size = 14 }: { icon: IconType; size?: number }) => (
  <CustomIcon
    iconType={icon}
    iconWidth={size}
    iconColor="currentColor"
    color2="var(--icon-fill)"
    color3="var(--icon-mark)"
    strokeWidth={1.4}
  />
)

const Fact = ({ icon, text, look }: { icon: IconType; text: string; look?: string }) => (
  <p class={`${styles.fact} ${look ?? ''}`}>
    <Icon icon={icon} />
    <span>{text}</span>
  </p>
)

/** Who somebody is and what can be done with them, over their cover. */
export function ProfileHeader({ state }: { state: UserProfilePageState }) {
  const { user } = state
  const { description, verificationInfo, birthdayText, location } = user
  const actions = actionsOf(state)
  return (
    <div class={styles.header}>
      <Identity user={user} />
      {description && <p class={styles.description}>{description}</p>}
      {verificationInfo && <Fact icon={IconType.VerifiedUser} text={verificationInfo} />}
      {(birthdayText || location) && (
        <div class={styles.row}>
          {birthdayText && <Fact icon={IconType.Content} text={birthdayText} look={styles.chip} />}
          {location && <Fact icon={IconType.Location} text={location} look={styles.chip} />}
        </div>
      )}
      {explainedStates.includes(user.state) && state.message && (
        <Fact icon={IconType.Warning} text={state.message} look={styles.notice} />
      )}
      {actions.length > 0 && (
        <div class={styles.actions}>
          {actions.map(({ text, icon, onTap }) => (
            <button key={text} onClick={() => void onTap()}>
              <Icon icon={icon} size={16} />
              {text}
            </button>
          ))}
        </div>
      )}
    </div>
  )
}

function Identity({ user }: { user: User }) {
  const gender = genders[user.gender]
  return (
    <div class={styles.identity}>
      <WithUserStatus user={user} side={25} canTap>
        <Header avatar={user.avatarMedium} size={70} borderColor="#fffc" borderWidth={1} />
      </WithUserStatus>
      <div class={styles.names}>
        <h1>{user.displayName}</h1>
        {user.remark && <p>{user.name}</p>}
        <div class={styles.row}>
          {gender && (
            <span
              class={styles.gender}
              style={{ background: gender.color }}
              role="img"
              aria-label={gender.label}
            >
              <Icon icon={gender.icon} size={10} />
            </span>
          )}
          {user.uid && <button onClick={() => void copyText(user.uid)}>zelmar号:{user.uid}</button>}
        </div>
      </div>
    </div>
  )
}

interface Action {
  text: string
  icon: IconType
  onTap: () => unknown
}

const ownActions: Action[] = [
  { text: '状态', icon: IconType.Status, onTap: () => appNavigator.push('/editStatus') },
  { text: '收藏夹', icon: IconType.Star, onTap: () => appNavigator.push('/collectionList') },
  { text: '编辑资料', icon: IconType.Edit, onTap: () => appNavigator.push('/updateProfile') },
]

function actionsOf(state: UserProfilePageState): Action[] {
  const { user, relation } = state
  if (!user.isActive) return []
  if (relation === RelationType.Friend)
    return [
      {
        text: user.isSystemAccount ? '意见反馈' : '发消息',
        icon: IconType.Chat,
        onTap: () => toChatPage(user),
      },
    ]
  if (relation === RelationType.Stranger)
    return [{ text: '加好友', icon: IconType.AddPerson, onTap: () => state.addFriend() }]
  return state.isOwnHome ? ownActions : []
}

import { UpdateUserProfileEvent } from '../../../eventbus/events'
import { account } from '../../../model/account'
import { appNavigator } from '../../../navigation/navigator'
import { page, PageState, state } from '../../../navigation/page_state'
import { formatDateTimeString } from '../../../utils/time_labels'
import { AvatarWithCamera } from '../../../widget/avatars/avatar_with_camera'
import { BackBar } from '../../../widget/back_arrow'
import { changeUserAvatar } from '../../../widget/pictures/square_pictures'
import { SubTextAction, SubTextArrowAction } from '../../../widget/setting_rows'
import { genderLabels } from './field_states'
import styles from './update_profile_page.module.css'

class UpdateProfilePageState extends PageState {
  /** Kept, since the screen is still seen for a moment after a sign-out. */
  @state accessor user = account.loginUser!
  isUploading = false

  override initState() {
    this.listen(UpdateUserProfileEvent, () => (this.user = account.loginUser!))
  }
}

type FieldRoute = `/edit${'Name' | 'Description' | 'UID' | 'Gender' | 'Birthday' | 'Location'}`

/** Every field of the user's profile, each with the way to its editor. */
export const UpdateProfilePage = page(UpdateProfilePageState, ({ state }) => {
  const { user } = state
  const field = (label: string, value: string, route: FieldRoute) => (
    <SubTextArrowAction label={label} value={value} onTap={() => void appNavigator.push(route, { user })} />
  )
  return (
    <main class={styles.page}>
      <BackBar title="编辑资料" onBack={() => state.pop()} />
      <div class={styles.list}>
        <h2>头像</h2>
        <button class={styles.avatar} aria-label="更换头像" onClick={() => void changeUserAvatar(state)}>
          <AvatarWithCamera avatar={user.avatarMedium} />
        </button>
        <h2>账号信息</h2>
        {field('用户名', user.name, '/editName')}
        {field('简介', user.description, '/editDescription')}
        {field('zelmar号', user.uid, '/editUID')}
        <SubTextAction label="注册时间" value={formatDateTimeString(user.createdAt)} />
        <h2>个人信息</h2>
        {field('性别', genderLabels[user.gender - 1] ?? '', '/editGender')}
        {field('生日', user.birthdayText, '/editBirthday')}
        {field('位置', user.location, '/editLocation')}
      </div>
    </main>
  )
})

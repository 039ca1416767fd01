import { GradientLoadingButton } from '../../widget/waiting/loading_buttons'
import { AvatarWithCamera } from '../../widget/avatars/avatar_with_camera'
import { Glyph } from '../../widget/icons/glyph'
import { page } from '../../navigation/page_state'
import { LimitedField } from '../../widget/text/limited_field'
import styles from './edit_profile_dialog.module.css'
import { EditProfileState } from './edit_profile_state'

/** A new user completes his profile before anything else. */
export const EditProfileDialog = page(EditProfileState, ({ state }) => (
  <main class={styles.page}>
    {/* So that the keyboard's Enter presses the button below. */}
    <form class={styles.card} onSubmit={event => event.preventDefault()}>
      <h1>完善资料</h1>
      <button type="button" aria-label="上传头像" onClick={() => void state.selectPhoto()}>
        <AvatarWithCamera avatar={state.avatar} />
      </button>
      <LimitedField
        label="昵称"
        hint="昵称"
        limit={10}
        value={state.name}
        onChange={name => (state.name = name)}
      />
      <GradientLoadingButton isLoading={state.isSaving} onTap={() => void state.continue()} />
      <button type="button" class={styles.signOut} onClick={() => void state.signOut()}>
        <Glyph name="exit" size={16} />
        退出登录
      </button>
    </form>
  </main>
))

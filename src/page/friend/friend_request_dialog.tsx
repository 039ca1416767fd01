import { page } from '../../navigation/page_state'
import { Header } from '../../widget/avatars/header'
import { RippleLoadingButton } from '../../widget/waiting/loading_buttons'
import { CardBox, CardDialog } from '../../widget/dialogs/card_dialog'
import { openProfile } from '../../widget/people/open_profile'
import styles from './friend_request_dialog.module.css'
import { FriendRequestDialogState } from './friend_request_dialog_state'

export const FriendRequestDialog = page(FriendRequestDialogState, ({ state }) => {
  const { user, description, isAccept } = state.args
  return (
    <CardDialog label="好友申请" onClose={() => state.pop()}>
      <div class={styles.sender}>
        <Header
          avatar={user.avatarThumbnail}
          size={40}
          borderColor="#fff"
          borderWidth={2}
          label={`${user.displayName}的头像`}
          onTap={() => openProfile(user)}
        />
        <h1>{user.displayName}</h1>
        {!isAccept && (
          <RippleLoadingButton
            text="通过"
            width={75}
            height={35}
            isLoading={state.isBusy}
            onTap={() => void state.finish()}
          />
        )}
      </div>
      <CardBox>
        <p class={styles.message}>请求信息：{description}</p>
      </CardBox>
    </CardDialog>
  )
})

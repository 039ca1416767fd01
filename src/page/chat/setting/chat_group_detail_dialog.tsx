import { page } from '../../../navigation/page_state'
import { ChatGroupHeaders } from '../../../widget/avatars/chat_group_headers'
import { RippleLoadingButton } from '../../../widget/waiting/loading_buttons'
import { CardDialog } from '../../../widget/dialogs/card_dialog'
import styles from './dialogs.module.css'
import { ChatGroupDetailDialogState } from './joining_states'

/** A group as somebody sees it who has scanned its code, or whose invitation has to be confirmed. */
export const ChatGroupDetailDialog = page(ChatGroupDetailDialogState, ({ state }) => {
  const { headerMembers, displayName } = state.args.chatGroup
  return (
    <CardDialog label={displayName} onClose={() => state.pop()}>
      <ChatGroupHeaders members={headerMembers} />
      <h1 class={styles.longTitle}>{displayName}</h1>
      {state.message ? (
        <p class={styles.message} role="status">
          {state.message}
        </p>
      ) : (
        <RippleLoadingButton
          text="加入群聊"
          width={100}
          height={35}
          isLoading={state.isBusy}
          onTap={() => void state.joinChatGroupFromQRCode()}
        />
      )}
    </CardDialog>
  )
})

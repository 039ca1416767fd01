import { NotificationType } from '../../../model/enum/enums'
import type { Announcement, GroupRequest } from '../../../model/notification_content'
import type { SimpleUser } from '../../../model/user'
import { appNavigator } from '../../../navigation/navigator'
import { page, PageState } from '../../../navigation/page_state'
import { routeKinds } from '../../../navigation/route_kinds'
import { ChatGroupHeaders } from '../../../widget/avatars/chat_group_headers'
import { Header } from '../../../widget/avatars/header'
import { RippleLoadingButton } from '../../../widget/waiting/loading_buttons'
import { CardBox, CardDialog } from '../../../widget/dialogs/card_dialog'
import { openProfile } from '../../../widget/people/open_profile'
import { TextLink } from '../../../widget/text/text_links'
import styles from './dialogs.module.css'
import { GroupRequestDialogState } from './joining_states'
import { MemberGrid } from './member_grid'

const avatarSize = 35

const Invitation = ({ invitees }: { invitees: SimpleUser[] }) => (
  <>
    <p class={styles.sentence}>邀请{invitees.length}位用户加入群聊：</p>
    <div class={styles.invitees}>
      <MemberGrid users={invitees} avatarSize={avatarSize} />
    </div>
  </>
)

const ScannedCode = ({ owner }: { owner: SimpleUser }) => (
  <p class={styles.sentence}>
    通过扫描
    <TextLink class={styles.link} onTap={() => openProfile(owner)}>
      @{owner.displayName}
    </TextLink>
    生成的群二维码申请加入群聊.
  </p>
)

const GroupRequestDialog = page(GroupRequestDialogState, ({ state }) => {
  const { request } = state.args
  const { chatGroup, requestUser } = request
  return (
    <CardDialog label="入群申请" onClose={() => state.pop()}>
      <ChatGroupHeaders members={chatGroup.headerMembers} />
      <h1 class={styles.title}>{chatGroup.displayName}</h1>
      <CardBox>
        <div class={styles.person}>
          <Header
            avatar={requestUser.avatarThumbnail}
            size={avatarSize}
            label={`${requestUser.displayName}的头像`}
            onTap={() => openProfile(requestUser)}
          />
          <p>{requestUser.displayName}</p>
        </div>
        {request.type === NotificationType.InviteChatGroupMembersRequest ? (
          <Invitation invitees={request.invitees} />
        ) : (
          <ScannedCode owner={request.qrcodeGenerateUser} />
        )}
      </CardBox>
      {!request.isAccept && (
        <RippleLoadingButton
          text="同意进群"
          width={100}
          height={35}
          isLoading={state.isBusy}
          onTap={() => void state.acceptChatGroupRequest()}
        />
      )}
    </CardDialog>
  )
})

/** Shows an invitation or a request to join; gives true if the user has accepted it. */
export const showGroupRequest = (notificationId: string, request: GroupRequest) =>
  appNavigator.show(GroupRequestDialog, { notificationId, request }, routeKinds.instantOverlay)

class AnnouncementDialogState extends PageState<Announcement> {}

const AnnouncementDialog = page(AnnouncementDialogState, ({ state }) => {
  const { user, title, description } = state.args
  return (
    <CardDialog label={title} onClose={() => state.pop()}>
      <h1 class={styles.title}>{title}</h1>
      <CardBox>
        <div class={styles.person}>
          <Header avatar={user.avatarThumbnail} size={40} borderColor="#fff" borderWidth={2} />
          <p>{user.displayName}</p>
        </div>
        <p class={styles.announcement}>{description}</p>
      </CardBox>
    </CardDialog>
  )
})

export const showAnnouncement = (announcement: Announcement) =>
  appNavigator.show(AnnouncementDialog, announcement, routeKinds.instantOverlay)

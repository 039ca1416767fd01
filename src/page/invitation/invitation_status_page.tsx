import type { User } from '../../model/user'
import type { InviteUserInfo } from '../../net/response/account_responses'
import { BackBar } from '../../widget/back_arrow'
import { GradientLoadingButton } from '../../widget/waiting/loading_buttons'
import { Header } from '../../widget/avatars/header'
import { Glyph } from '../../widget/icons/glyph'
import { page } from '../../navigation/page_state'
import styles from './invitation.module.css'
import { InvitationCode } from './invitation_code'
import { formatAge, formatTime, InvitationStatusState } from './invitation_status_state'

/** Shows who has signed in with an invitation code, until it expires. */
export const InvitationStatusPage = page(InvitationStatusState, ({ state }) => {
  const { users, minLoginUserCount } = state
  return (
    <div class={styles.page}>
      <BackBar title="邀请码状态" backgroundColor="var(--ground)" onBack={() => state.pop()} />
      <main>
        <InvitationCode code={state.args.invitationCode.code}>
          剩余有效时长<b> {formatTime(state.remainingSeconds)} </b>（分钟）
          <br />
          <br />
          目前共有<b> {users.length} </b>
          {state.isComplete ? (
            <>
              人登录，满足最少<b> {minLoginUserCount} </b>人登录条件，以下好友注册成功，请点击
              <span class={styles.arrow}>
                <Glyph name="arrowForward" size={12} color="#fff" />
              </span>
              进入下一个页面。
            </>
          ) : (
            <>
              人登录，至少还需<b> {minLoginUserCount - users.length} </b>人使用该邀请码登录，方可注册成功。
            </>
          )}
        </InvitationCode>
        <ul class={styles.users}>
          {users.map((user, index) => (
            <UserRow key={user.id} user={user} info={state.inviteUsersInfo[index]} />
          ))}
        </ul>
        <GradientLoadingButton
          enabled={state.isComplete}
          isLoading={state.isContinuing}
          onTap={() => (state.isContinuing = true)}
        />
      </main>
    </div>
  )
})

const UserRow = ({ user, info }: { user: User; info?: InviteUserInfo }) => (
  <li>
    <Header avatar={user.avatarMedium} size={35} />
    <span class={styles.number}>
      用户{user.id.slice(0, 4)}****{user.id.slice(-4)}
    </span>
    {info && <small>{formatAge(info.loginTime)}前登录</small>}
  </li>
)

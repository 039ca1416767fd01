import { HttpApi } from '../../net/http_api'
import { showErrorSnackBar } from '../../utils/message'
import { Glyph } from '../../widget/icons/glyph'
import { page, PageState } from '../../navigation/page_state'
import styles from './invitation.module.css'
import { InvitationCode } from './invitation_code'

class InvitationDialogState extends PageState {
  code = ''
  minLoginUserCount = 5

  override initState() {
    void this.#generate()
  }

  async #generate() {
    const reply = await HttpApi.genInvitationCode()
    if (reply.code !== 0) return showErrorSnackBar(reply.msg)
    this.code = reply.invitationCode
    this.minLoginUserCount = reply.minLoginUserCount
    this.redraw()
  }
}

/** Gets an invitation code and tells how to register with it. */
export const InvitationDialog = page(InvitationDialogState, ({ state }) => (
  <div class={styles.dialog}>
    <main class={styles.card}>
      <InvitationCode code={state.code}>
        邀请码将在<b> 60 </b>分钟后过期，<b>60 </b>分钟内不少于<b> {state.minLoginUserCount} </b>
        人使用该邀请码登录，方可注册成功。
      </InvitationCode>
    </main>
    <button class={styles.close} aria-label="关闭" onClick={() => state.pop()}>
      <Glyph name="close" size={20} color="#fff" />
    </button>
  </div>
))

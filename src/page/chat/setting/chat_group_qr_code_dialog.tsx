import type { ChatGroup } from '../../../model/chat_group'
import { appNavigator } from '../../../navigation/navigator'
import { page, PageState, state } from '../../../navigation/page_state'
import { routeKinds } from '../../../navigation/route_kinds'
import { HttpApi } from '../../../net/http_api'
import { showErrorSnackBar } from '../../../utils/message'
import { ChatGroupHeaders } from '../../../widget/avatars/chat_group_headers'
import { CardBrand } from '../../../widget/cards/card_marks'
import { CardDialog } from '../../../widget/dialogs/card_dialog'
import { QrCode } from '../../../widget/qr_code'
import styles from './dialogs.module.css'

class ChatGroupQRCodeDialogState extends PageState<{ chatGroup: ChatGroup }> {
  /** Empty until the server has issued it. */
  @state accessor url = ''

  override initState() {
    const { id: chatGroupId } = this.args.chatGroup
    const take = ({ url }: { url: string }) => (this.url = url)
    void this.learn(HttpApi.getChatGroupProfileUrl, { chatGroupId }, take, ({ msg }) =>
      showErrorSnackBar(msg),
    )
  }
}

const ChatGroupQRCodeDialog = page(ChatGroupQRCodeDialogState, ({ state }) => (
  <CardDialog label="群二维码" onClose={() => state.pop()}>
    <CardBrand borderRadius={10} />
    <QrCode text={state.url} size={200}>
      <ChatGroupHeaders members={state.args.chatGroup.headerMembers} />
    </QrCode>
    <p class={styles.caption}>扫描二维码进群</p>
  </CardDialog>
))

/** Shows the code by which others join a group. */
export const showChatGroupQRCode = (chatGroup: ChatGroup) =>
  void appNavigator.show(ChatGroupQRCodeDialog, { chatGroup }, routeKinds.overlay)

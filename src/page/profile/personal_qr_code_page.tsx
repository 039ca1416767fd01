import { page, PageState, state } from '../../navigation/page_state'
import type { ArgsOf } from '../../navigation/route_types'
import { HttpApi } from '../../net/http_api'
import { Header } from '../../widget/avatars/header'
import { CardBrand } from '../../widget/cards/card_marks'
import { ShareCard } from '../../widget/cards/share_card'
import { QrCode } from '../../widget/qr_code'
import styles from './personal_qr_code_page.module.css'

class PersonalQRCodePageState extends PageState<ArgsOf<'/personalQRCodePage'>> {
  @state accessor url = ''

  override initState() {
    const { id: userId } = this.args.user
    void this.learn(HttpApi.getUserProfileUrl, { userId }, ({ url }) => (this.url = url))
  }
}

/** The card by which others find the user. */
export const PersonalQRCodePage = page(PersonalQRCodePageState, ({ state }) => (
  <ShareCard title="我的二维码" width={300} paddingInline={24} onBack={() => state.pop()}>
    <div class={styles.card}>
      <CardBrand />
      <QrCode text={state.url} size={200}>
        <Header avatar={state.args.user.avatarMedium} size={44} borderColor="#fff" borderWidth={3} />
      </QrCode>
      扫描二维码加好友
    </div>
  </ShareCard>
))

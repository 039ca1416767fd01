import { appNavigator } from '../src/navigation/navigator'
import { page, PageState } from '../src/navigation/page_state'
import { routeKinds } from '../src/navigation/route_kinds'
import { Header } from '../src/widget/avatars/header'
import { CardBrand, CardFooter } from '../src/widget/cards/card_marks'
import { ShareCard } from '../src/widget/cards/share_card'
import { CachedImage } from '../src/widget/pictures/cached_image'
import { QrCode } from '../src/widget/qr_code'
import { EmojiText } from '../src/widget/text/emoji_text'
import { Openers } from './openers'
import { Row, Shown } from './phone'
import { friends, medias } from './sandbox_phone'
import { stage } from './stage'

const address = `${location.origin}/scan?code=9f86d081884c7d659a2feaa0`
const avatar = <Header avatar={friends[0]!.avatarThumbnail} size={44} borderColor="#fff" borderWidth={3} />
const photo = medias.flatMap(({ albumPaths }) => albumPaths)[0]!.largePath

class CardState extends PageState<{ url: string }> {}

const Card = page(CardState, ({ state }) => (
  <ShareCard title="分享动态" width={320} onBack={() => state.pop()}>
    <div style="display: grid; gap: 15px">
      <CardBrand borderRadius={10} />
      <p>
        <EmojiText text="文字在图片里的换行和屏幕上的一样[哈哈]，表情和照片也都在。" />
      </p>
      <CachedImage url={photo} height={260} />
      <CardFooter caption="扫码查看AI语音机器人" url={state.args.url} />
    </div>
  </ShareCard>
))

const openers = {
  card: () => appNavigator.show(Card, { url: address }, routeKinds.standard),
  cardWithoutAddress: () => appNavigator.show(Card, { url: '' }, routeKinds.standard),
}

export default stage(() => (
  <>
    <Shown name="QrCode: under a picture and plain, each also before its text is known">
      {[address, ''].map(text => (
        <Row key={text}>
          <QrCode text={text} size={200}>
            {avatar}
          </QrCode>
          <QrCode text={text} size={80} />
        </Row>
      ))}
    </Shown>
    <Shown name="ShareCard">
      <Openers openers={openers} />
    </Shown>
  </>
))

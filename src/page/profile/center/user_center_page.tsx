import type { User } from '../../../model/user'
import { appNavigator } from '../../../navigation/navigator'
import { page } from '../../../navigation/page_state'
import { configuration } from '../../../utils/configuration'
import { Header } from '../../../widget/avatars/header'
import { AppBar } from '../../../widget/bars'
import { toFeedbackChat } from '../../../widget/chat/open_chat'
import { CustomIcon } from '../../../widget/icons/custom_icon'
import { CustomIconButton } from '../../../widget/icons/custom_icon_button'
import { Glyph, type GlyphName } from '../../../widget/icons/glyph'
import { IconType } from '../../../widget/icons/icon_type'
import { StandInCard } from './stand_in_card'
import styles from './user_center_page.module.css'
import { UserCenterPageState } from './user_center_page_state'

const entries: [glyph: GlyphName, title: string, open: (user: User) => unknown][] = [
  ['home', '我的主页', user => appNavigator.push('/user_profile', { user, isFromHomePage: true })],
  ['star', '收藏夹', () => appNavigator.push('/collectionList')],
  ['help', '常见问题', () => appNavigator.push('/question')],
  ['feedback', '意见反馈', toFeedbackChat],
]

const Entry = ({ glyph, title }: { glyph: GlyphName; title: string }) => (
  <>
    <Glyph name={glyph} size={24} color="var(--ink)" />
    <span>{title}</span>
    <Glyph name="chevronRight" size={24} color="var(--text-faint)" />
  </>
)

const IconButton = (button: { iconType: IconType; label: string; onPressed: () => void }) => (
  <CustomIconButton {...button} size={54} iconColor="#000" strokeWidth={2} overlayColor="#0001" />
)

/** The 我 tab. */
export const UserCenterPage = page(
  UserCenterPageState,
  ({ state: { user, hasStandIn, standIn, isPlaced } }) => (
    <main class={styles.page}>
      <AppBar
        leading={null}
        title="个人中心"
        backgroundColor="var(--surface)"
        actions={
          <IconButton
            iconType={IconType.Setting}
            label="设置"
            onPressed={() => void appNavigator.push('/setting')}
          />
        }
      />
      <div class={styles.body}>
        <div class={styles.user}>
          <Header avatar={user.avatarMedium} size={70} borderColor="#fff" borderWidth={1} />
          <div class={styles.name}>
            <h2>{user.displayName}</h2>
            <button onClick={() => void appNavigator.push('/updateProfile')}>
              编辑资料
              <CustomIcon
                iconType={IconType.Edit}
                iconWidth={12}
                iconColor="currentColor"
                strokeWidth={1.2}
              />
            </button>
          </div>
          <IconButton
            iconType={IconType.QRCode}
            label="我的二维码"
            onPressed={() => void appNavigator.push('/personalQRCodePage', { user })}
          />
        </div>
        <StandInCard hasStandIn={hasStandIn} standIn={standIn} isPlaced={isPlaced} />
        {entries.map(([glyph, title, open]) => (
          <button key={title} class={styles.entry} onClick={() => void open(user)}>
            <Entry glyph={glyph} title={title} />
          </button>
        ))}
        <a class={styles.entry} href={configuration.storeUrl} target="_blank" rel="noreferrer">
          <Entry glyph="thumbUp" title="评价zelmar" />
        </a>
      </div>
    </main>
  ),
)

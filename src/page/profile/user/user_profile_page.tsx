import { account } from '../../../model/account'
import { appNavigator } from '../../../navigation/navigator'
import { page } from '../../../navigation/page_state'
import { CustomIconButton } from '../../../widget/icons/custom_icon_button'
import { IconType } from '../../../widget/icons/icon_type'
import { useNearEnd } from '../../../widget/lists/use_near_end'
import { Spinner } from '../../../widget/waiting/spinner'
import { BlurredPicture } from '../../../widget/pictures/blurred_picture'
import { avatarBlur, coverBlur, hasCoverPicture } from '../cover/cover_look'
import { ProfileHeader } from './profile_header'
import { ProfilePostList } from './profile_post_list'
import { StandInGreeting } from './stand_in_greeting'
import { useCoverPull } from './use_cover_pull'
import styles from './user_profile_page.module.css'
import { UserProfilePageState } from './user_profile_page_state'

interface Props {
  state: UserProfilePageState
}

export const UserProfilePage = page(UserProfilePageState, ({ state }) => <Profile state={state} />)

function Profile({ state }: Props) {
  const { user, standIn, posts, isRefreshing } = state
  const refresh = () => void state.startRefresh()
  const { page, scroller, header, bar } = useCoverPull(isRefreshing, refresh)
  useNearEnd(scroller, posts.list.onNearEnd)
  return (
    <main ref={page} class={styles.page} data-refreshing={isRefreshing}>
      <div class={styles.cover}>
        {/* The avatar stays below a cover that is still being fetched, or can't be. */}
        <BlurredPicture picture={user.avatarThumbnail} blur={avatarBlur} />
        {user.coverThumbnail && <BlurredPicture picture={user.coverThumbnail} blur={coverBlur(user)} />}
      </div>
      <header ref={bar} class={styles.bar}>
        <TitleBar state={state} />
        {/* For whoever can't pull: found by keys and screen readers. */}
        <button class={styles.refresh} onClick={refresh}>
          刷新
        </button>
      </header>
      <div ref={scroller} class={styles.scroller}>
        <div class={styles.content}>
          <div ref={header} class={styles.header}>
            {hasCoverPicture(user) && (
              <button
                class={styles.openCover}
                aria-label="查看封面"
                onClick={() => state.openCover(header.current!.offsetHeight - scroller.current!.scrollTop)}
              />
            )}
            <ProfileHeader state={state} />
          </div>
          <div class={styles.sheet}>
            {standIn && (
              <StandInGreeting
                audio={standIn.descAudio}
                onChat={user.isLoginUser ? undefined : () => state.chatWithStandIn()}
              />
            )}
            <ProfilePostList posts={posts} userId={user.id} />
          </div>
        </div>
      </div>
    </main>
  )
}

const BarButton = (button: { iconType: IconType; label: string; onPressed: () => void }) => (
  <CustomIconButton {...button} size={50} iconColor="#fff" strokeWidth={2} overlayColor="#fff3" />
)

const showQrCode = () => void appNavigator.push('/personalQRCodePage', { user: account.loginUser! })

const TitleBar = ({ state }: Props) => (
  <>
    <div class={styles.barGround}>
      <BlurredPicture picture={state.user.avatarMedium} blur={avatarBlur} />
    </div>
    {state.isOwnHome ? (
      <BarButton iconType={IconType.QRCode} label="我的二维码" onPressed={showQrCode} />
    ) : (
      <BarButton iconType={IconType.ArrowBack} label="返回" onPressed={() => state.pop()} />
    )}
    {/* The header says the same. */}
    <span class={styles.title} aria-hidden="true">
      {state.user.displayName}
    </span>
    <span class={styles.progress}>
      {state.isRefreshing ? <Spinner size={15} color="#fff" track="#fff4" /> : <i />}
    </span>
    {!state.user.isLoginUser && (
      <BarButton iconType={IconType.More} label="更多" onPressed={() => void state.showBottomMenu()} />
    )}
  </>
)

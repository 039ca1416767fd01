import { account } from '../model/account'
import { RippleButton } from './buttons'
import { Spinner } from './waiting/spinner'
import styles from './state_views.module.css'

export const endText = '—  End  —'

interface ListFooterProps {
  isLoading: boolean
  noMoreData: boolean
  noMoreDataText?: string
  onTap?: () => void
}

/** The end of a list that is loaded page by page. */
export const ListFooter = ({ isLoading, noMoreData, noMoreDataText = endText, onTap }: ListFooterProps) => (
  <div class={styles.footer}>
    {noMoreData ? (
      noMoreDataText
    ) : isLoading ? (
      <Spinner size={15} color="#353e354d" track="#353e351a" />
    ) : (
      <button onClick={onTap}>加载更多</button>
    )}
  </div>
)

interface PagedFooterProps {
  list: { isLoading: boolean; noMoreData: boolean; loadMore(): Promise<void> }
  noMoreDataText?: string
}

/** The same for a list that keeps its own state, as a `PagedList` does. */
export const PagedFooter = ({ list, noMoreDataText }: PagedFooterProps) => (
  <ListFooter
    isLoading={list.isLoading}
    noMoreData={list.noMoreData}
    noMoreDataText={noMoreDataText}
    onTap={() => void list.loadMore()}
  />
)

interface TipViewProps {
  /** The path of one of the app's pictures: "images/ic_no_data.png". */
  image: string
  text: string
  /** Without a text there is no button. */
  buttonText?: string
  onTap?: () => void
  paddingVertical?: number
  size?: number
}

/** Stands where a list or page has nothing to show, and says why. */
export const TipView = ({
  image,
  text,
  buttonText = '返回',
  onTap = () => {},
  paddingVertical = 100,
  size = 80,
}: TipViewProps) => (
  <div class={styles.tipView} style={{ paddingBlock: `${paddingVertical}px` }}>
    <img src={`/${image}`} width={size} height={size} alt="" />
    <p>{text}</p>
    {buttonText && <RippleButton width={100} height={35} buttonText={buttonText} onTap={onTap} />}
  </div>
)

export const EmptyView = ({ text }: { text: string }) => (
  <TipView image="images/ic_no_data.png" text={text} buttonText="" paddingVertical={50} />
)

export enum UserProfileListState {
  Loading,
  Visible,
  Network,
  Empty,
  ServerError,
}

interface UserProfileTipViewProps {
  state: UserProfileListState
  /** Whose profile it is. */
  userId: string
}

/** Stands in for the posts of a profile. */
export function UserProfileTipView({ state, userId }: UserProfileTipViewProps) {
  const texts: Partial<Record<UserProfileListState, string>> = {
    [UserProfileListState.Empty]: `${userId === account.loginUser?.id ? '你' : 'TA'}发布的动态\n会出现在这里`,
    [UserProfileListState.Network]: '似乎与网络断开了',
    [UserProfileListState.ServerError]: '网络似乎断开啦',
  }
  const isOffline = state === UserProfileListState.Network || state === UserProfileListState.ServerError
  return (
    <TipView
      image={isOffline ? 'images/ic_no_network.png' : 'images/ic_no_data.png'}
      text={texts[state] ?? ''}
      buttonText=""
      paddingVertical={50}
    />
  )
}

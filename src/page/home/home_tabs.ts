import type { ComponentType } from 'preact'
import { account } from '../../model/account'
import { PageType } from '../../model/enum/app_state'
import { IconType } from '../../widget/icons/icon_type'
import type { Page, PageState } from '../../navigation/page_state'
import { type BadgeProps, UnreadFriendMediaCountItem, UnreadMessageNumItem } from './home_badges'

/** A tab's screen with what it is opened with. */
interface TabScreen {
  page: Page
  args: unknown
}

interface HomeTab {
  /** What a screen reader says. */
  label: string
  iconType: IconType
  Badge?: ComponentType<BadgeProps>
  load: () => Promise<TabScreen>
}

const tab = <Args, Result>(page: Page<PageState<Args, Result>>, args: NoInfer<Args>): TabScreen => ({
  page,
  args,
})

/** In the order of the bar. */
export const homeTabs: Record<PageType, HomeTab> = {
  [PageType.Chat]: {
    label: '消息',
    iconType: IconType.Chat,
    Badge: UnreadMessageNumItem,
    load: async () => tab((await import('../chat/list/message_list_page')).MessageListPage, undefined),
  },
  [PageType.Robot]: {
    label: 'AI声音',
    iconType: IconType.RobotIcon,
    load: async () =>
      tab((await import('../speaker/list/ai_speaker_list_page')).AISpeakerListPage, {
        isFromHome: true,
        isFromSelector: false,
      }),
  },
  [PageType.WLog]: {
    label: '动态',
    iconType: IconType.WLog,
    Badge: UnreadFriendMediaCountItem,
    load: async () => tab((await import('../media/media_list_page')).MediaListPage, undefined),
  },
  [PageType.Friend]: {
    label: '好友',
    iconType: IconType.Friend,
    load: async () => tab((await import('../friend/friend_list_page')).FriendTab, undefined),
  },
  [PageType.Me]: {
    label: '我',
    iconType: IconType.Me,
    load: async () =>
      tab((await import('../profile/center/user_center_page')).UserCenterPage, { user: account.loginUser! }),
  },
}

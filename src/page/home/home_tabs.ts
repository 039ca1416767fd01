import type { ComponentType } from 'preact'
import { PageType } from '../../model/enum/app_state'
import { IconType } from '../../widget/icons/icon_type'
import type { AnyPageState, Page, PageState } from '../../navigation/page_state'
import { UnreadFriendMediaCountItem, UnreadMessageNumItem } from './home_badges'

/** A screen within a tab, begun and not yet drawn. */
export interface TabScreen {
  page: Page
  state: AnyPageState
}

interface HomeTab {
  /** What a screen reader says. */
  label: string
  iconType: IconType
  Badge?: ComponentType
  /** Loads the tab's screen and begins it. */
  open: () => Promise<TabScreen>
}

function begin<Args, Result>(page: Page<PageState<Args, Result>>, args: NoInfer<Args>): TabScreen {
  return { page, state: new page.State().start(args) }
}

const notReady = async (name: string) =>
  begin((await import('../not_ready_page')).notReadyPage(name, { isTab: true }), undefined)

/** In the order of the bar. */
export const homeTabs: Record<PageType, HomeTab> = {
  [PageType.Chat]: {
    label: '消息',
    iconType: IconType.Chat,
    Badge: UnreadMessageNumItem,
    open: () => notReady('消息'),
  },
  [PageType.Robot]: {
    label: 'AI声音',
    iconType: IconType.RobotIcon,
    open: () => notReady('AI声音'),
  },
  [PageType.WLog]: {
    label: '动态',
    iconType: IconType.WLog,
    Badge: UnreadFriendMediaCountItem,
    open: () => notReady('动态'),
  },
  [PageType.Friend]: {
    label: '好友',
    iconType: IconType.Friend,
    open: () => notReady('好友'),
  },
  [PageType.Me]: {
    label: '我',
    iconType: IconType.Me,
    open: () => notReady('我'),
  },
}

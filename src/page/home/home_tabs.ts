import type { ComponentType } from 'preact'
import { PageType } from '../../model/enum/app_state'
import { IconType } from '../../widget/icons/icon_type'
import type { AnyPageState, Page } from '../../widget/page_state'
import { laterTabs } from '../later_routes'
import { UnreadFriendMediaCountItem, UnreadMessageNumItem } from './home_badges'

interface HomeTab {
  /** What a screen reader says. */
  label: string
  iconType: IconType
  Badge?: ComponentType
}

/** In the order of the bar. */
export const homeTabs: Record<PageType, HomeTab> = {
  [PageType.Chat]: { label: '消息', iconType: IconType.Chat, Badge: UnreadMessageNumItem },
  [PageType.Robot]: { label: 'AI声音', iconType: IconType.RobotIcon },
  [PageType.WLog]: { label: '动态', iconType: IconType.WLog, Badge: UnreadFriendMediaCountItem },
  [PageType.Friend]: { label: '好友', iconType: IconType.Friend },
  [PageType.Me]: { label: '我', iconType: IconType.Me },
}

/** A screen within a tab, begun and not yet drawn. */
export interface TabScreen {
  page: Page
  state: AnyPageState
}

const begin = <Args>(page: Page, args?: Args): TabScreen => {
  const state = new page.State()
  state.start(args)
  return { page, state }
}

/** Begins the screen of a tab. */
export async function openTab(pageType: PageType): Promise<TabScreen> {
  const { notReadyPage } = await import('../not_ready_page')
  return begin(notReadyPage(laterTabs[pageType], { isTab: true }))
}

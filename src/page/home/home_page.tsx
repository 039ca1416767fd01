import type { JSX } from 'preact'
import { useId, useRef } from 'preact/hooks'
import { PageType } from '../../model/enum/app_state'
import { CustomIcon } from '../../widget/icons/custom_icon'
import { page } from '../../navigation/page_state'
import styles from './home_page.module.css'
import { HomePageState, type OpenTab } from './home_page_state'
import { homeTabs } from './home_tabs'

const pageTypes = Object.keys(homeTabs).map(Number) as PageType[]

export const HomePage = page(HomePageState, ({ state }) => (
  <div class={styles.page}>
    {[...state.tabs].map(([pageType, tab]) => (
      <TabView key={pageType} {...tab} isCurrent={pageType === state.currentPageType} />
    ))}
    <div class={styles.band}>
      <nav class={styles.bar}>
        {pageTypes.map(pageType => (
          <BarItem
            key={pageType}
            pageType={pageType}
            isCurrent={pageType === state.currentPageType}
            onTap={() => state.scrollToPage(pageType)}
          />
        ))}
      </nav>
    </div>
  </div>
))

function TabView({ page: { View }, state, isCurrent }: OpenTab & { isCurrent: boolean }) {
  // As with covered routes: a hidden tab draws itself when it changes.
  const screen = useRef<JSX.Element | null>(null)
  if (isCurrent || !screen.current) screen.current = <View state={state} />
  return (
    <div class={styles.tab} inert={!isCurrent} data-hidden={!isCurrent}>
      {screen.current}
    </div>
  )
}

interface BarItemProps {
  pageType: PageType
  isCurrent: boolean
  onTap: () => void
}

function BarItem({ pageType, isCurrent, onTap }: BarItemProps) {
  const { label, iconType, Badge } = homeTabs[pageType]
  const badgeId = useId()
  return (
    <button
      class={styles.item}
      aria-label={label}
      aria-describedby={badgeId}
      aria-current={isCurrent && 'page'}
      onClick={onTap}
    >
      <CustomIcon
        iconType={iconType}
        iconWidth={24}
        iconColor="#000"
        color2={isCurrent ? '#000' : '#e1e7de'}
        color3={isCurrent ? '#fff' : '#000'}
        strokeWidth={2}
      />
      {Badge && <Badge id={badgeId} />}
    </button>
  )
}

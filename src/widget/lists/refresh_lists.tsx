import type { ComponentChildren } from 'preact'
import { useLayoutEffect, useRef } from 'preact/hooks'
import { hearReturn } from '../../answers/when_online'
import { CustomIcon } from '../icons/custom_icon'
import { Glyph } from '../icons/glyph'
import { IconType } from '../icons/icon_type'
import { endText } from '../state_views'
import { RefreshFrame, type RefreshListProps } from './refresh_frame'
import styles from './refresh_lists.module.css'
import { failureTexts, RefreshState } from './refresh_state'
import { Spinner } from '../waiting/spinner'
import { leftBelow, nearEnd } from './use_near_end'

/** In milliseconds: every step of a finger asks for the page that didn't come. */
const retryPause = 1000

/** Five bars with a gap that runs along them. */
const RefreshPainter = () => (
  <span class={styles.bars} aria-hidden="true">
    <i />
    <i />
    <i />
    <i />
    <i />
  </span>
)

/** A tap asks again for the page that didn't come. */
const StateTip = ({ refreshState, onTap }: { refreshState: RefreshState; onTap: () => void }) => (
  <span role="status">
    <button class={styles.tip} onClick={onTap}>
      <Glyph name="networkError" size={15} />
      {failureTexts[refreshState]}
    </button>
  </span>
)

interface RefreshControlProps extends RefreshListProps {
  /** Stays at the top of the screen. */
  appBar: ComponentChildren
  /** Nothing stands below the rows then. */
  isEmptyData?: boolean
  manuallyTapText?: string
  noMoreDataText?: string
  refreshState?: RefreshState
  showIndicatorLoading?: boolean
}

/** A list that is pulled down to be loaded again, begins with that, and loads more near its end. */
export function RefreshControl({
  appBar,
  isEmptyData = false,
  manuallyTapText = '加载更多',
  noMoreDataText = endText,
  refreshState = RefreshState.Visible,
  showIndicatorLoading = false,
  ...list
}: RefreshControlProps) {
  const { isLoading, noMoreData } = list
  const hasFailed = refreshState in failureTexts
  const lastAsked = useRef(0)
  const startLoading = () => {
    if (isLoading || noMoreData || (refreshState !== RefreshState.Visible && !hasFailed)) return
    if (hasFailed && performance.now() < lastAsked.current + retryPause) return
    lastAsked.current = performance.now()
    void list.onLoading()
  }
  useLayoutEffect(() => {
    if (!hasFailed) return undefined
    return hearReturn(() => {
      const { scroller } = list.controller
      // Further up the user is reading, and a first page would take the place of what he reads.
      if (scroller && leftBelow(scroller) < nearEnd) void list.onLoading()
    })
  }, [hasFailed])
  const below = () => {
    if (noMoreData) return <span class={styles.end}>{noMoreDataText}</span>
    if (isLoading && showIndicatorLoading) return <Spinner size={15} color="#353e3599" track="#353e3533" />
    if (isLoading)
      return (
        <span class={styles.loading} role="progressbar" aria-label="加载中">
          <RefreshPainter />
        </span>
      )
    if (refreshState !== RefreshState.Visible)
      return <StateTip refreshState={refreshState} onTap={() => void list.onLoading()} />
    return (
      <button class={styles.more} onClick={startLoading}>
        {manuallyTapText}
      </button>
    )
  }
  return (
    <RefreshFrame
      {...list}
      top={<div class={styles.pinned}>{appBar}</div>}
      headerClass={styles.white}
      sign={<RefreshPainter />}
      step={1}
      isFullPullFinal={false}
      beginsWithRefresh
      isFarFromEnd={left => left >= nearEnd}
      onNearEnd={startLoading}
      footer={
        !isEmptyData && (
          <div style={{ padding: list.padding }}>
            <div class={`${styles.footer} ${noMoreData ? '' : styles.hiddenByPull}`}>{below()}</div>
          </div>
        )
      }
    />
  )
}

interface RefreshLoadingControlProps extends RefreshListProps {
  /** Above the pull header, scrolling with the rows. */
  headerList: ComponentChildren
  /** More will come by itself: the text below stays. */
  isWaiting: boolean
  loadingText: string
  refreshPadding?: string
}

/** The list of a topic that is still being talked about. */
export function RefreshLoadingControl({
  headerList,
  isWaiting,
  loadingText,
  refreshPadding,
  ...list
}: RefreshLoadingControlProps) {
  const { isLoading, noMoreData } = list
  const startLoading = () => {
    if (!isLoading && !noMoreData) void list.onLoading()
  }
  return (
    <RefreshFrame
      {...list}
      top={headerList}
      headerPadding={refreshPadding}
      sign={
        <span class={styles.growing}>
          <Spinner size={15} color="#000000bf" track="#00000033" />
        </span>
      }
      step={2}
      isFullPullFinal
      beginsWithRefresh={false}
      isFarFromEnd={(left, height) => left >= height}
      onNearEnd={startLoading}
      footer={
        <div style={{ padding: list.padding }}>
          {isWaiting || isLoading ? (
            <div class={`${styles.footer} ${styles.white}`} role="status">
              <span class={styles.turning}>
                <CustomIcon
                  iconType={IconType.Topic}
                  iconWidth={15}
                  strokeWidth={3}
                  iconColor="var(--purple)"
                />
              </span>
              {loadingText}
            </div>
          ) : (
            <button
              class={`${styles.footer} ${styles.white} ${styles.topicEnd} ${noMoreData ? '' : styles.hiddenByPull}`}
              onClick={startLoading}
            >
              {noMoreData ? endText : '加载更多'}
            </button>
          )}
        </div>
      }
    />
  )
}

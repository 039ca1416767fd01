import { Component, type TargetedEvent } from 'preact'
import { SessionType } from '../../../model/enum/enums'
import { clamp } from '../../../model/numbers'
import type { Session } from '../../../model/session'
import { appNavigator } from '../../../navigation/navigator'
import { page } from '../../../navigation/page_state'
import { CustomIconButton } from '../../../widget/icons/custom_icon_button'
import { IconType } from '../../../widget/icons/icon_type'
import { VirtualRows } from '../../../widget/lists/virtual_lists'
import { LogoView } from '../../../widget/logo_view'
import { AISections } from './ai_sections'
import { isMuted, isPinned } from './list_rows'
import styles from './message_list_page.module.css'
import { MessageListPageState } from './message_list_page_state'
import { SessionRow } from './session_row'

/** So far the page scrolls while its title shrinks. */
const collapseDistance = 30
const rowHeight = 70

/** The row of the notifications stays the same one, whichever of them it shows. */
const keyOf = ({ sessionType, sessionId }: Session) =>
  sessionType === SessionType.Notification ? '' : sessionId

/** No message draws them again, only each return: other screens may have changed what they show. */
class Sections extends Component<{ visits: number }> {
  override shouldComponentUpdate({ visits }: { visits: number }) {
    return visits !== this.props.visits
  }

  override render() {
    return <AISections />
  }
}

/** The first tab: the conversations, under what the server recommends. */
export const MessageListPage = page(MessageListPageState, ({ state }) => (
  <main class={styles.page} style={{ '--collapse': `${collapseDistance}px` }} onScroll={collapseTitle}>
    <FlexTitle />
    {state.isReady && (
      <>
        <Sections visits={state.visits} />
        <section class={styles.conversations} aria-label="消息与通知">
          <VirtualRows items={state.sessions} keyOf={keyOf} rowHeight={rowHeight}>
            {session => (
              <SessionRow
                session={session}
                isPinned={isPinned(session)}
                isMuted={isMuted(session)}
                list={state}
              />
            )}
          </VirtualRows>
        </section>
      </>
    )}
  </main>
))

function collapseTitle({ currentTarget: scroller }: TargetedEvent<HTMLElement>) {
  const ratio = 1 - clamp(scroller.scrollTop / collapseDistance, 0, 1)
  scroller.querySelector('header')!.style.setProperty('--ratio', String(ratio))
}

const barButton = { size: 48, iconColor: '#000', strokeWidth: 2 }

/** Follows `--ratio`, which runs from 1 at the top of the page to 0. */
const FlexTitle = () => (
  <header class={styles.title}>
    <span class={styles.logo} aria-hidden>
      <LogoView size={35} borderRadius={35} />
    </span>
    <h1>zelmar</h1>
    <CustomIconButton
      {...barButton}
      iconType={IconType.Search}
      label="搜索"
      onPressed={() => void appNavigator.push('/search')}
    />
    <CustomIconButton
      {...barButton}
      iconType={IconType.Scan}
      label="扫一扫"
      onPressed={() => void appNavigator.push('/QRCodeScan')}
    />
  </header>
)

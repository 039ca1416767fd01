import type { ComponentChildren } from 'preact'
import { useRef, useState } from 'preact/hooks'
import { appNavigator } from '../../navigation/navigator'
import { CustomIcon } from '../icons/custom_icon'
import { CustomIconButton } from '../icons/custom_icon_button'
import { Glyph } from '../icons/glyph'
import { IconType } from '../icons/icon_type'
import { QuoteChip } from './play_item_views'
import type { Player } from './player'
import { PlayerBackdrop } from './player_backdrop'
import styles from './player_frame.module.css'
import { usePlayScroll } from './use_play_scroll'

/** In milliseconds, as in the styles: a player's first group waits until the frame has come in. */
export const entryTime = 250

const mostUnread = 99

interface PlayBarProps {
  player: Player
  hasPrevious: boolean
  hasNext: boolean
  /** Shown on the button that skips onwards. */
  unreadCount?: number
  onList: () => void
}

interface PlayerFrameProps extends PlayBarProps {
  /** Whose picture tints the screen. */
  avatar: string
  title: ComponentChildren
  /** Who the group on screen is from, and the button that answers. */
  info: ComponentChildren
  /** Nothing follows the strip, so there is no need for room below it. */
  endsWithStrip?: boolean
  /** Once the frame has slid away. */
  onClosed: () => void
  onScroll?: (list: HTMLElement) => void
  /** The views of the group's items. */
  children: ComponentChildren
}

/** The dark screen of a player that shows one group at a time. */
export function PlayerFrame(props: PlayerFrameProps) {
  const { player, avatar, title, info, onClosed } = props
  const [isClosing, setClosing] = useState(false)
  function close() {
    if (isClosing) return
    player.pause()
    setClosing(true)
    setTimeout(onClosed, entryTime)
  }
  return (
    <main class={styles.frame} data-closing={isClosing}>
      <PlayerBackdrop avatar={avatar} />
      <header class={styles.titleBar}>
        <button class={styles.close} aria-label="关闭" onClick={close}>
          <Glyph name="chevronDown" size={30} />
        </button>
        <div class={styles.title}>{title}</div>
        <CustomIconButton
          iconType={IconType.Menu}
          size={50}
          iconColor="#fff"
          overlayColor="#fff3"
          strokeWidth={2.2}
          label="播放设置"
          onPressed={() => void appNavigator.push('/playerSetting')}
        />
      </header>
      <div key={player.visit.number} class={styles.body} data-step={player.visit.step}>
        <div class={styles.info}>{info}</div>
        {player.group && <PlayList {...props} />}
      </div>
      <PlayBar {...props} />
    </main>
  )
}

function PlayList({ player, endsWithStrip, onScroll, children }: PlayerFrameProps) {
  const list = useRef<HTMLElement>(null)
  const column = useRef<HTMLDivElement>(null)
  usePlayScroll(player, list, column)
  return (
    <section
      ref={list}
      class={styles.list}
      aria-label="播放内容"
      tabIndex={0}
      // The last scroll event may come after the list has gone.
      onScroll={() => list.current && onScroll?.(list.current)}
    >
      <div class={styles.opening}>
        <QuoteChip />
      </div>
      <div ref={column} class={styles.column} data-ends-with-strip={endsWithStrip}>
        {children}
      </div>
    </section>
  )
}

const icon = { iconColor: 'currentColor', strokeWidth: 2 }

function PlayBar({ player, hasPrevious, hasNext, unreadCount = 0, onList }: PlayBarProps) {
  const { isPlaying, isVolumeOff } = player
  return (
    <footer class={styles.playBar}>
      <button aria-label={isVolumeOff ? '打开声音' : '静音'} onClick={() => player.toggleVolume()}>
        <CustomIcon
          {...icon}
          iconType={isVolumeOff ? IconType.VolumeOff : IconType.VolumeOn}
          iconWidth={22}
        />
      </button>
      <button aria-label="上一段" disabled={!hasPrevious} onClick={() => player.skip(-1)}>
        <Glyph name="skipPrevious" size={34} />
      </button>
      <button
        class={styles.play}
        aria-label={isPlaying ? '暂停' : '播放'}
        onClick={() => player.togglePlay()}
      >
        <CustomIcon
          {...icon}
          iconType={isPlaying ? IconType.Pause : IconType.Play}
          iconWidth={20}
          strokeWidth={3}
        />
      </button>
      <button aria-label="下一段" disabled={!hasNext} onClick={() => player.skip(1)}>
        <Glyph name="skipNext" size={34} />
        {unreadCount > 0 && <b class={styles.unread}>{unreadCount > mostUnread ? '⋯' : unreadCount}</b>}
      </button>
      <button
        aria-label="播放列表"
        disabled={!player.group}
        onClick={() => {
          player.pause()
          onList()
        }}
      >
        <Glyph name="playList" size={28} />
      </button>
    </footer>
  )
}

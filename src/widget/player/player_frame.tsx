import type { ComponentChildren } from 'preact'
import { useRef } from 'preact/hooks'
import { Glyph } from '../icons/glyph'
import { shortCount } from '../short_count'
import { whilePresent } from '../gestures/while_present'
import { QuoteChip } from './play_item_views'
import type { Player } from './player'
import { PlayerBackdrop } from './player_backdrop'
import { CloseButton, PlayButton, SettingsButton, VolumeButton } from './player_buttons'
import styles from './player_frame.module.css'
import { usePlayScroll } from './use_play_scroll'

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
  onScroll?: (list: HTMLElement) => void
  /** The views of the group's items. */
  children: ComponentChildren
}

/** The dark screen of a player that shows one group at a time. */
export function PlayerFrame(props: PlayerFrameProps) {
  const { player, avatar, title, info } = props
  return (
    <main class={styles.frame} data-closing={player.isClosing}>
      <PlayerBackdrop avatar={avatar} />
      <header class={styles.titleBar}>
        <CloseButton player={player} class={styles.close} size={30} />
        <div class={styles.title}>{title}</div>
        <SettingsButton />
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
      onScroll={whilePresent(element => onScroll?.(element))}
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

function PlayBar({ player, hasPrevious, hasNext, unreadCount = 0, onList }: PlayBarProps) {
  return (
    <footer class={styles.playBar}>
      <VolumeButton player={player} iconWidth={22} strokeWidth={2} />
      <button aria-label="上一段" disabled={!hasPrevious} onClick={() => player.skip(-1)}>
        <Glyph name="skipPrevious" size={34} />
      </button>
      <PlayButton player={player} class={styles.play} />
      <button aria-label="下一段" disabled={!hasNext} onClick={() => player.skip(1)}>
        <Glyph name="skipNext" size={34} />
        {unreadCount > 0 && <b class={styles.unread}>{shortCount(unreadCount)}</b>}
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

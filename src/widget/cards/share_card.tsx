import type { ComponentChildren } from 'preact'
import { useRef } from 'preact/hooks'
import { BackBar } from '../back_arrow'
import { Glyph, type GlyphName } from '../icons/glyph'
import { LoadingView } from '../waiting/loading_view'
import { useOwnState } from '../use_own_state'
import { capture } from './capture'
import styles from './share_card.module.css'
import { ShareCardState } from './share_card_state'

interface ShareCardProps {
  title: string
  onBack: () => void
  /** Of the card, in units. */
  width: number
  /** Inside the card, at its sides. */
  paddingInline?: number
  /** What stands on the card, one below the other. */
  children: ComponentChildren
}

/** A whole screen around a white card, which can be saved and shared as a picture. */
export function ShareCard({ title, onBack, width, paddingInline = 30, children }: ShareCardProps) {
  const card = useRef<HTMLElement>(null)
  const state = useOwnState(ShareCardState, { capture: () => capture(card.current!) })
  return (
    <div class={styles.page}>
      <BackBar title={title} onBack={onBack} />
      <main class={styles.scroller}>
        <article
          ref={card}
          class={styles.card}
          style={{ width: `${width}px`, paddingInline: `${paddingInline}px` }}
        >
          {children}
        </article>
      </main>
      <footer class={styles.actions}>
        <Action text="保存" glyph="download" color="var(--yellow)" onTap={() => void state.save()} />
        <Action text="分享" glyph="share" color="#1cc9ff" onTap={() => void state.share()} />
      </footer>
      {state.isBusy && (
        <div class={styles.busy}>
          <LoadingView color="var(--text-faint)" />
        </div>
      )}
    </div>
  )
}

interface ActionProps {
  text: string
  glyph: GlyphName
  color: string
  onTap: () => void
}

const Action = ({ text, glyph, color, onTap }: ActionProps) => (
  <button class={styles.action} onClick={onTap}>
    <span style={{ backgroundColor: color }}>
      <Glyph name={glyph} size={20} color="#fff" />
    </span>
    {text}
  </button>
)

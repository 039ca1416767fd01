import type { ComponentChildren } from 'preact'
import { BackBar } from '../../../widget/back_arrow'
import styles from './setting_parts.module.css'

interface BackPageProps {
  state: { pop(): void }
  title: string
  children: ComponentChildren
}

/** A column under a bar that leads back. */
export const BackPage = ({ state, title, children }: BackPageProps) => (
  <main class={styles.page}>
    <BackBar onBack={() => state.pop()} title={title} />
    {children}
  </main>
)

/** Such a page whose body is cards. */
export const CardsPage = ({ children, ...page }: BackPageProps) => (
  <BackPage {...page}>
    <div class={styles.cards}>{children}</div>
  </BackPage>
)

export const Card = ({ children }: { children: ComponentChildren }) => (
  <section class={styles.card}>{children}</section>
)

/** A card of its own for what can't be undone. */
export const DangerCard = ({ text, onTap }: { text: string; onTap: () => void }) => (
  <Card>
    <button class={styles.danger} onClick={onTap}>
      {text}
    </button>
  </Card>
)

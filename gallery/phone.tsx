import type { ComponentChildren } from 'preact'
import '../src/widget/styles.css'
import styles from './phone.module.css'

/** Shows widgets as wide as on the phone, and with the app's own styles. */
export const Phone = ({ children }: { children: ComponentChildren }) => (
  <div id="app" class={styles.phone}>
    {children}
  </div>
)

export const Shown = ({ name, children }: { name: string; children: ComponentChildren }) => (
  <section class={styles.shown}>
    <h2>{name}</h2>
    {children}
  </section>
)

/** Several states side by side. */
export const Row = ({ children }: { children: ComponentChildren }) => <div class={styles.row}>{children}</div>

/** What a piece has answered. */
export const Told = ({ children }: { children: ComponentChildren }) => (
  <output class={styles.told}>{children}</output>
)

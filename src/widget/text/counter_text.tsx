import styles from './text.module.css'

export const CounterText = ({ count, limit }: { count: number; limit: number }) => (
  <span class={styles.counter}>
    {count}/{limit}
  </span>
)

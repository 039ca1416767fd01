import styles from './search.module.css'

/** Leads from a message that was found to its place in the conversation. */
export const LocateToChatRecord = ({ onTap }: { onTap: () => void }) => (
  <button class={styles.locate} onClick={onTap}>
    定位到聊天记录
  </button>
)

import { RippleButton } from '../widget/buttons'
import { LogoView } from '../widget/logo_view'
import styles from './start_notice.module.css'

/** In the place of every screen, when this window can't show any. Its button starts the app anew. */
export const StartNotice = ({ text, action }: { text: string; action: string }) => (
  <main class={styles.page}>
    <LogoView size={70} borderRadius={20} />
    <p>{text}</p>
    <RippleButton width={160} height={40} buttonText={action} onTap={() => location.reload()} />
  </main>
)

import type { ComponentChildren } from 'preact'
import { showToast } from '../../utils/message'
import styles from './invitation.module.css'

async function copy(code: string) {
  if (!code) return
  await navigator.clipboard.writeText(code)
  showToast('已复制到粘贴板')
}

/** The code with what is said about it. A tap copies it. */
export const InvitationCode = ({ code, children }: { code: string; children: ComponentChildren }) => (
  <>
    <span class={styles.badge}>{'XN\nYX'}</span>
    <h2>邀请码</h2>
    <button class={styles.code} onClick={() => void copy(code)}>
      <b>{code || '⋯'}</b>
      点击复制
    </button>
    <p class={styles.conditions}>{children}</p>
  </>
)

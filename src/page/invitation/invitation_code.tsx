import type { ComponentChildren } from 'preact'
import { copyText } from '../../utils/clipboard'
import styles from './invitation.module.css'

/** The code with what is said about it. A tap copies it. */
export const InvitationCode = ({ code, children }: { code: string; children: ComponentChildren }) => (
  <>
    <span class={styles.badge}>{'XN\nYX'}</span>
    <h2>邀请码</h2>
    <button class={styles.code} onClick={() => code && void copyText(code)}>
      <b>{code || '⋯'}</b>
      点击复制
    </button>
    <p class={styles.conditions}>{children}</p>
  </>
)

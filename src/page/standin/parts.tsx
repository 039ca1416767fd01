import type { ComponentChildren } from 'preact'
import { account } from '../../model/account'
import { SimpleUser } from '../../model/user'
import { appNavigator } from '../../navigation/navigator'
import { CustomIcon } from '../../widget/icons/custom_icon'
import { Glyph } from '../../widget/icons/glyph'
import { IconType } from '../../widget/icons/icon_type'
import { LoadingView } from '../../widget/waiting/loading_view'
import styles from './parts.module.css'

/** The signed-in user, as the chat takes the owner of a stand-in. */
export const ownChatUser = () => SimpleUser.fromUser(account.loginUser!)

/** Opens the chat with the stand-in of `chatUser`: that session, or the latest. */
export const toStandInChat = (chatUser: SimpleUser, sessionId = '') =>
  void appNavigator.push('/ai_stand_in_chat', { chatUser, sessionId })

interface PillProps {
  onTap: () => void
  class?: string
  children: ComponentChildren
}

/** The black button of these screens, for a text with or without an icon. */
export const Pill = ({ onTap, class: className = '', children }: PillProps) => (
  <button class={`${styles.pill} ${className}`} onClick={onTap}>
    {children}
  </button>
)

/** Asks the server to make something anew. While it does, dots stand in the button's place. */
export const GenerateButton = (props: { text: string; isBusy?: boolean; onTap: () => void }) => (
  <div class={styles.generate}>
    {props.isBusy ? (
      <LoadingView color="#000" />
    ) : (
      <Pill onTap={props.onTap}>
        {props.text}
        <Glyph name="refresh" size={16} />
      </Pill>
    )}
  </div>
)

/** Dots where something is still to come. */
export const Loading = ({ color = '#000', height = 200 }: { color?: string; height?: number }) => (
  <div class={styles.loading} style={{ height: `${height}px` }}>
    <LoadingView color={color} />
  </div>
)

export const ChatIcon = ({ size }: { size: number }) => (
  <CustomIcon
    iconType={IconType.Chat}
    iconWidth={size}
    iconColor="#fff"
    color2="#fff"
    color3="#000"
    strokeWidth={1.4}
  />
)

/** The sign of a stand-in. */
export const Robot = ({ size }: { size: number }) => (
  <CustomIcon
    iconType={IconType.Robot}
    iconWidth={size}
    iconColor="#000"
    color2="var(--accent-bright)"
    color3="#000"
    strokeWidth={size / 16}
  />
)

/** The same on a white disc. */
export const RobotBadge = ({ size = 24 }: { size?: number }) => (
  <span class={styles.badge} style={{ width: `${size}px`, height: `${size}px` }}>
    <Robot size={(size * 2) / 3} />
  </span>
)

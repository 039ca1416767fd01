import type { ComponentType } from 'preact'
import { useLayoutEffect } from 'preact/hooks'
import { cssColor } from '../../model/color'
import type { Session } from '../../model/session'
import type { SnackBarIcon } from '../../utils/message'
import { Glyph, type GlyphName } from '../icons/glyph'
import styles from './message_overlay.module.css'
import { type Message, messages } from './messages'
import { useRedraw } from '../use_event'

const glyphs: Record<SnackBarIcon, GlyphName> = {
  done: 'done',
  error: 'error',
  errorPlain: 'error',
  close: 'close',
}

let ChatBanner: ComponentType<{ session: Session }> | undefined

/** Shows messages above every screen; it stands once, after the navigator. Touches go through to the screen. */
export function MessageOverlay() {
  const redraw = useRedraw()
  useLayoutEffect(() => {
    messages.changed = () => {
      // Only a signed-in user gets banners: the first screen needs none of their code.
      if (messages.current?.kind !== 'banner' || ChatBanner) redraw()
      else void loadBanner().then(redraw)
    }
    messages.changed()
    return () => void (messages.changed = () => {})
  }, [])
  const { current } = messages
  return (
    <div class={styles.overlay} role="status">
      {current && (
        <div key={current.id} class={styles[current.kind]} style={{ '--time': `${current.seconds}s` }}>
          <Content message={current} />
        </div>
      )}
    </div>
  )
}

function Content({ message }: { message: Message }) {
  if (message.kind === 'toast') return <>{message.text}</>
  if (message.kind === 'banner') return ChatBanner ? <ChatBanner session={message.session} /> : null
  const { iconColor, iconData } = message.icon
  return (
    <>
      <Glyph name={glyphs[iconData]} size={20} color={cssColor(iconColor)} />
      <p>{message.text}</p>
    </>
  )
}

async function loadBanner() {
  ChatBanner = (await import('./chat_banner')).ChatBanner
}

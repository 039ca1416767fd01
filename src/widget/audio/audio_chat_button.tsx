import { useState } from 'preact/hooks'
import { eventBus } from '../../eventbus/event_bus'
import { SelectedActionButtonEvent } from '../../eventbus/events'
import styles from './audio_chat_button.module.css'
import { CustomIcon } from '../icons/custom_icon'
import { IconType } from '../icons/icon_type'
import { toUnits } from '../screen'
import { useEvent } from '../use_event'

interface AudioChatButtonProps {
  /** The post or the conversation that it acts on. */
  ownerId: string
  /** The screen that it stands on: one owner may be on several at once. */
  sourceTag: string
  /** In the players. */
  isOnDark?: boolean
  /** What a screen reader says. */
  label: string
  onTap: () => void
}

/** For whoever has opened something from the button, once that has closed. */
export const clearActionButton = () => eventBus.fire(new SelectedActionButtonEvent('', { x: 0, y: 0 }))

/** The small pill that opens its owner's actions. It stands out from its tap until `clearActionButton`. */
export function AudioChatButton({ ownerId, sourceTag, isOnDark, label, onTap }: AudioChatButtonProps) {
  const name = ownerId + sourceTag
  const [isSelected, setSelected] = useState(false)
  useEvent(SelectedActionButtonEvent, ({ key }) => setSelected(key === name))
  const select = (button: Element) => {
    const { x, y } = button.getBoundingClientRect()
    eventBus.fire(new SelectedActionButtonEvent(name, { x: toUnits(x), y: toUnits(y) }))
    onTap()
  }
  return (
    <button
      class={isOnDark ? styles.onDark : styles.onLight}
      aria-label={label}
      aria-expanded={isSelected}
      onClick={event => select(event.currentTarget)}
    >
      <CustomIcon iconType={IconType.Action} iconWidth={24} iconColor="currentColor" strokeWidth={2.5} />
    </button>
  )
}

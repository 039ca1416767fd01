import type { AIActor } from '../../model/ai_actor'
import { appNavigator } from '../../navigation/navigator'
import { CustomIcon } from '../../widget/icons/custom_icon'
import { IconType } from '../../widget/icons/icon_type'
import styles from './actor.module.css'

/** Lies on the portrait of an actor of the user's own, and opens its form. */
export const EditButton = ({ actor }: { actor: AIActor }) => (
  <button
    class={styles.darkCircle}
    aria-label={`编辑${actor.name}`}
    onClick={() => void appNavigator.push('/edit_ai_actor', { actorId: actor.id })}
  >
    <CustomIcon iconType={IconType.Edit} iconWidth={14} iconColor="#fff" strokeWidth={1.6} />
  </button>
)

import { account } from '../../model/account'
import type { AIActor } from '../../model/ai_actor'
import { appNavigator } from '../../navigation/navigator'
import { page, PageState, stateWith } from '../../navigation/page_state'
import { routeKinds } from '../../navigation/route_kinds'
import { Header } from '../../widget/avatars/header'
import { Glyph } from '../../widget/icons/glyph'
import { CachedImage } from '../../widget/pictures/cached_image'
import shared from './actor.module.css'
import styles from './actor_brief.module.css'
import { EditButton } from './edit_button'
import { actorChanges } from './own_actors'

class AIActorBriefPageState extends PageState<{ actor: AIActor }> {
  @stateWith(actorChanges) accessor actor: AIActor | undefined = undefined

  override initState() {
    this.actor = this.args.actor
  }
}

/** A card that introduces an actor, as it was when the card opened, or as its owner has changed it since. */
export const AIActorBriefPage = page(AIActorBriefPageState, ({ state }) => {
  const actor = state.actor!
  return (
    <div class={styles.card} role="dialog" aria-label="角色简介">
      <CachedImage url={actor.avatarLarge} width={320} height={320} />
      <div class={styles.panel}>
        <h2>
          <Header avatar={actor.avatarThumbnail} size={35} borderWidth={2} />
          {actor.name}
        </h2>
        <p>{actor.brief}</p>
      </div>
      <div class={styles.corners}>
        <img src="/images/icon_info.png" width={18} height={18} alt="" />
        {actor.userId === account.loginUser?.id && <EditButton actor={actor} />}
        <button class={`${shared.darkCircle} ${styles.close}`} aria-label="关闭" onClick={() => state.pop()}>
          <Glyph name="close" size={18} />
        </button>
      </div>
    </div>
  )
})

export const showActorBrief = (actor: AIActor) =>
  void appNavigator.show(AIActorBriefPage, { actor }, { ...routeKinds.dialog, barrier: 0x80000000 })

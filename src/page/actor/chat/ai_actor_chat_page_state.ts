import { pickImage } from '../../../channel/gallery'
import { AITtsCloneResultEvent, NewAIActorChatEvent } from '../../../eventbus/events'
import type { AIActor } from '../../../model/ai_actor'
import { appNavigator } from '../../../navigation/navigator'
import { PageState, state } from '../../../navigation/page_state'
import type { ArgsOf } from '../../../navigation/route_types'
import { askForReviewIn } from '../../../utils/ask_for_review'
import { PreferenceData } from '../../../utils/preferences'
import { saveBytesToFile } from '../../../utils/files'
import type { EndListHandle } from '../../../widget/chat/end_list'
import { draftFor } from '../../../widget/chat/speech_draft'
import { confirmDialog } from '../../../widget/dialogs/confirm_dialog'
import { mayUsePhotos } from '../../../widget/pictures/photo_openers'
import { actorChanges } from '../own_actors'
import { ActorChatList } from './actor_chat_list'
import { ActorHistory } from './actor_history'
import { ActorSender } from './actor_sender'

/** In milliseconds. */
const reviewDelay = 100_000

export class AIActorChatPageState extends PageState<ArgsOf<'/ai_actor_chat'>> {
  readonly list = new ActorChatList()
  readonly scroller: EndListHandle = {}
  readonly sender: ActorSender = new ActorSender(this)
  history!: ActorHistory
  /** The actor is asked to answer without a voice. */
  @state accessor noAudio = false
  @state accessor isDescAudioFolded = false
  readonly #mark = actorChanges.mark

  override initState() {
    const { actorId, audioDescTtsJobId } = this.args
    const history = (this.history = new ActorHistory(this, actorId))
    this.noAudio = PreferenceData.currentAIActorNoAudioSettings.get(actorId) === true
    this.isDescAudioFolded = PreferenceData.currentAIActorDescAudioFullSettings.get(actorId) === true

    this.endWith(actorChanges.watch(() => this.redraw()))
    const opening = history.getLatestActorSession()
    this.listen(NewAIActorChatEvent, () => void history.loadLatestList())
    this.listen(AITtsCloneResultEvent, ({ result: { jobId } }) => {
      // Asked while the first session is being made, the server would know of none, and a second would be made.
      if (jobId && jobId === audioDescTtsJobId) void opening.then(() => history.getLatestActorSession())
      if (this.list.has(jobId)) void history.loadLatestList()
    })
    // Also when the chat has been left by then.
    askForReviewIn(reviewDelay)
  }

  get draft() {
    return draftFor('actor', this.args.actorId)
  }

  /** With what its owner has changed since the chat was opened. */
  get actor(): AIActor | undefined {
    const actor = this.history.session?.actor
    return actor && actorChanges.applyTo(actor, this.#mark)
  }

  get target() {
    return { sessionId: this.history.sessionId, noAudio: this.noAudio }
  }

  jumpToMessageListBottom() {
    this.scroller.scrollToEnd?.()
    this.redraw()
  }

  toggleAudio() {
    this.noAudio = !this.noAudio
    PreferenceData.currentAIActorNoAudioSettings.set(this.args.actorId, this.noAudio)
    PreferenceData.saveAIActorNoAudioSettings(this.args.actorId, this.noAudio)
  }

  foldDescAudio(isFolded: boolean) {
    this.isDescAudioFolded = isFolded
    PreferenceData.currentAIActorDescAudioFullSettings.set(this.args.actorId, isFolded)
    PreferenceData.saveAIActorDescAudioFullSettings(this.args.actorId, isFolded)
  }

  async askForNewSession() {
    if (await confirmDialog('确定开启新对话吗？'))
      await appNavigator.showBusy(this.history.createActorSession())
  }

  async selectPhoto() {
    const file = (await mayUsePhotos()) ? await pickImage() : undefined
    if (!file) return
    const path = await saveBytesToFile(new Uint8Array(await file.arrayBuffer()))
    if (this.mounted) await this.sender.addImageChat(path)
  }
}

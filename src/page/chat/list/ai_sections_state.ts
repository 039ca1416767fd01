import { hearReturn } from '../../../answers/when_online'
import {
  AIActorChangeEvent,
  ChangeSpeakerEvent,
  EditAISpeakerEvent,
  EditAIStandInEvent,
  NewAIActorChatEvent,
  NewAISpeakerEvent,
  RefreshAIStandInItemEvent,
  UpdateAISpeakerEvent,
} from '../../../eventbus/events'
import { standInChanges } from '../../../manager/account/stand_in_changes'
import { speakerChanges } from '../../../manager/settings/prefs_ai_speaker_setting'
import { account } from '../../../model/account'
import { AIStandInSelectType } from '../../../model/enum/stand_in_select_type'
import { PageState, state, stateWith } from '../../../navigation/page_state'
import { HttpApi } from '../../../net/http_api'
import type { Reply } from '../../../net/http_api/endpoint'
import { LastSections } from '../../../manager/account/last_sections'
import { latestOnly } from '../../../utils/latest_only'
import { drawingTime, pause, roomKnown } from '../../../utils/pause'

/**
 * What the server recommends above the conversations. A request that fails leaves its section as it was; they are all
 * made again when the connection returns.
 */
export class AISectionsState extends PageState {
  readonly #isAccount = account.watch()
  readonly #last = LastSections.read()
  @state accessor recommendUsers = this.#last.recommendUsers
  @state accessor aiStandInUsers = this.#last.aiStandInUsers
  @state accessor actors = this.#last.actors
  @state accessor actorSessions = this.#last.actorSessions
  @state accessor latestSpeakers = this.#last.latestSpeakers
  @stateWith(standInChanges) accessor settings = this.#last.settings
  /** Whether the user has a stand-in, as far as is known. It is never deleted. */
  @state accessor hasStandIn = this.#last.hasStandIn
  /** Whether it's known how much room all this takes. After a sign-in that comes with the first replies. */
  @state accessor isPlaced = !LastSections.areMissing
  #isIncomplete = false

  override initState() {
    this.listen(EditAISpeakerEvent, () => void this.getLatestSpeakers())
    this.listen(NewAISpeakerEvent, () => void this.getLatestSpeakers())
    this.listen(NewAIActorChatEvent, () => void this.getHeadActorsRecommend())
    this.listen(AIActorChangeEvent, () => void this.getHeadActorsRecommend())
    this.listen(UpdateAISpeakerEvent, ({ speaker }) => {
      this.latestSpeakers = this.latestSpeakers.map(old =>
        old.speakerId === speaker.speakerId ? speaker : old,
      )
    })
    this.listen(ChangeSpeakerEvent, () => this.redraw())
    this.listen(EditAIStandInEvent, () => {
      this.hasStandIn = true
      void this.getAIStandInUsers()
      void this.getAIStandInSettings()
    })
    this.listen(RefreshAIStandInItemEvent, ({ selectType, users }) => {
      if (selectType === AIStandInSelectType.Recommend) this.aiStandInUsers = users
    })
    // Once the screen can be seen, if there is anything to see.
    this.setTimer(this.isPlaced ? drawingTime : 0, () => this.#loadAll())
    this.endWith(hearReturn(() => this.#isIncomplete && this.#loadAll()))
  }

  #loadAll() {
    this.#isIncomplete = false
    void this.getAIStandInSettings()
    const actors = this.getHeadActorsRecommend()
    void this.getRecommendUsers()
    void this.getAIStandInUsers()
    const speakers = this.getLatestSpeakers()
    if (!this.isPlaced) void roomKnown(actors, speakers).then(() => (this.isPlaced = true))
  }

  /** The replies of a start are kept together. */
  readonly #keep = latestOnly(async () => {
    await pause(drawingTime)
    if (this.mounted && this.#isAccount()) LastSections.keep(this)
  })

  readonly getAIStandInSettings = latestOnly(async () => {
    const asked = await this.#answer(HttpApi.IsSetAIStandInSetting())
    if (!asked || !this.mounted) return
    this.hasStandIn ||= asked.isSet
    if (!this.hasStandIn) return
    const reply = await this.#answer(HttpApi.getStandInSetting())
    if (reply) this.settings = reply.settings
  })

  readonly getHeadActorsRecommend = latestOnly(async () => {
    const reply = await this.#answer(HttpApi.getHeadActorsRecommend())
    if (reply) [this.actors, this.actorSessions] = [reply.actors, reply.sessions]
  })

  async getRecommendUsers() {
    const reply = await this.#answer(HttpApi.getRecommendUsers())
    if (reply) this.recommendUsers = reply.users
  }

  async getAIStandInUsers() {
    const reply = await this.#answer(HttpApi.getAIStandInUsers())
    if (reply) this.aiStandInUsers = reply.recommendUsers
  }

  readonly getLatestSpeakers = latestOnly(async () => {
    const { mark } = speakerChanges
    const reply = await this.#answer(HttpApi.getLatestSpeakers())
    // It may know nothing yet of a name that has just been given.
    if (reply) this.latestSpeakers = reply.speakers.map(speaker => speakerChanges.applyTo(speaker, mark))
  })

  /** Nothing when it failed. */
  async #answer<View>(asked: Promise<Reply<View>>): Promise<View | undefined> {
    const reply = await asked
    if (reply.code === 0) {
      void this.#keep()
      return reply
    }
    this.#isIncomplete = true
    return undefined
  }
}

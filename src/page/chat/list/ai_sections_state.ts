import { silently } from '../../../answers/look_up'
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
import { LastSections } from '../../../manager/account/last_sections'
import { account } from '../../../model/account'
import { AIStandInSelectType } from '../../../model/enum/stand_in_select_type'
import { PageState, state, stateWith } from '../../../navigation/page_state'
import { HttpApi } from '../../../net/http_api'
import type { Question } from '../../../net/http_api/endpoint'
import { latestOnly } from '../../../utils/latest_only'
import { drawingTime, pause, roomKnown } from '../../../utils/pause'

/** What the server recommends above the conversations. Each section stays as it was until there is an answer. */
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
  }

  #loadAll() {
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

  readonly getAIStandInSettings = latestOnly(() =>
    this.#fill(HttpApi.IsSetAIStandInSetting, async ({ isSet }) => {
      this.hasStandIn ||= isSet
      if (this.hasStandIn)
        await this.#fill(HttpApi.getStandInSetting, ({ settings }) => (this.settings = settings))
    }),
  )

  readonly getHeadActorsRecommend = latestOnly(() =>
    this.#fill(HttpApi.getHeadActorsRecommend, ({ actors, sessions }) => {
      this.actors = actors
      this.actorSessions = sessions
    }),
  )

  getRecommendUsers() {
    return this.#fill(HttpApi.getRecommendUsers, ({ users }) => (this.recommendUsers = users))
  }

  getAIStandInUsers() {
    return this.#fill(HttpApi.getAIStandInUsers, reply => (this.aiStandInUsers = reply.recommendUsers))
  }

  readonly getLatestSpeakers = latestOnly(() => {
    const { mark } = speakerChanges
    return this.#fill(HttpApi.getLatestSpeakers, ({ speakers }) => {
      // It may know nothing yet of a name that has just been given.
      this.latestSpeakers = speakers.map(speaker => speakerChanges.applyTo(speaker, mark))
    })
  })

  #fill<View>(question: Question<Record<never, never>, View>, take: (reply: View) => unknown): Promise<void> {
    return this.learn(
      question,
      {},
      reply => {
        void this.#keep()
        return take(reply)
      },
      silently,
    )
  }
}

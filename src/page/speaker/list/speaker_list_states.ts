import { after } from '../../../answers/after'
import { eventBus } from '../../../eventbus/event_bus'
import {
  AISpeakerAvailableResultEvent,
  EditAISpeakerEvent,
  NewAISpeakerEvent,
  UpdateAISpeakerEvent,
} from '../../../eventbus/events'
import { PrefsAISpeakerSetting, speakerChanges } from '../../../manager/settings/prefs_ai_speaker_setting'
import type { AISpeaker } from '../../../model/ai_speaker'
import { appNavigator } from '../../../navigation/navigator'
import { PageState, state } from '../../../navigation/page_state'
import type { ArgsOf } from '../../../navigation/route_types'
import { HttpApi } from '../../../net/http_api'
import { PreferenceData } from '../../../utils/preferences'
import { runBusy } from '../../../utils/run_busy'
import { byPageNumber, type PageSource, upToDate } from '../../../widget/lists/page_sources'
import { PagedList } from '../../../widget/lists/paged_list'
import { RefreshState, stateAfterFailure } from '../../../widget/lists/refresh_state'

const officialPageSize = 30
const personalPageSize = 28
/** In milliseconds. */
const reviewDelay = 30_000

const idOf = ({ speakerId }: AISpeaker) => speakerId

/** A list in which a voice is put in use or, as a selector, handed to whoever opened it. */
export abstract class SpeakerListState<
  Args extends { isFromSelector: boolean } = { isFromSelector: boolean },
> extends PageState<Args, AISpeaker> {
  /** Draws nothing: the two tiles that change follow by themselves. */
  isSwitching = false

  abstract userSpeakers: AISpeaker[]
  /** Loads the list anew. */
  abstract loadAISpeakers(): Promise<void>

  override initState() {
    this.listen(NewAISpeakerEvent, () => void this.loadAISpeakers())
    this.listen(AISpeakerAvailableResultEvent, () => void this.loadAISpeakers())
    this.listen(UpdateAISpeakerEvent, ({ speaker }) => {
      this.userSpeakers = this.userSpeakers.map(old => (idOf(old) === idOf(speaker) ? speaker : old))
      this.redraw()
    })
    void this.loadAISpeakers()
  }

  async switchAISpeakers(speaker: AISpeaker) {
    await runBusy(this, 'isSwitching', () => PrefsAISpeakerSetting.switchAISpeaker(speaker))
  }
}

/** The directory: the user's newest voices above the official ones. */
export class AISpeakerListPageState extends SpeakerListState<ArgsOf<'/ai_speaker_list'>> {
  userSpeakers: AISpeaker[] = []
  @state accessor isHeadLoading = false
  @state accessor refreshState = RefreshState.Visible
  readonly official = new PagedList<AISpeaker>(this, { source: () => this.#loadHead(), idOf })
  #headLoads = 0

  override initState() {
    super.initState()
    this.endWith(after(reviewDelay, () => void PreferenceData.checkShouldShowInAppReview()))
  }

  loadAISpeakers() {
    this.refreshState = RefreshState.Visible
    return this.official.renew()
  }

  override async switchAISpeakers(speaker: AISpeaker) {
    if (this.isSwitching) return
    await super.switchAISpeakers(speaker)
    eventBus.fire(new EditAISpeakerEvent())
  }

  async showAllUserSpeakers() {
    const chosen = await appNavigator.push('/ai_user_speaker_list', {
      isFromSelector: this.args.isFromSelector,
    })
    if (chosen) this.pop(chosen)
  }

  /** The first page of official voices brings the personal ones along. */
  async #loadHead(): ReturnType<PageSource<AISpeaker>> {
    const load = ++this.#headLoads
    this.isHeadLoading = true
    const { mark } = speakerChanges
    const reply = await HttpApi.getHeadSpeakers()
    if (load === this.#headLoads) {
      this.isHeadLoading = false
      // It may know nothing yet of a name that has just been given.
      if (reply.code === 0) {
        this.userSpeakers = reply.userSpeakers.map(speaker => speakerChanges.applyTo(speaker, mark))
        this.refreshState = RefreshState.Visible
      } else this.refreshState = stateAfterFailure(reply.code, RefreshState.Visible)
    }
    if (reply.code !== 0) return reply
    const request = (page: number) => HttpApi.getOfficialSpeakers({ page })
    const next = byPageNumber(officialPageSize, request, ({ speakers }) => speakers, 2)
    return { items: reply.officialSpeakers, isLast: false, next }
  }
}

/** All of the user's own voices. */
export class AIUserSpeakerListPageState extends SpeakerListState {
  readonly list = new PagedList<AISpeaker>(this, {
    source: upToDate(
      speakerChanges,
      byPageNumber(
        personalPageSize,
        page => HttpApi.getUserSpeakers({ page }),
        ({ speakers }) => speakers,
      ),
    ),
    idOf,
  })

  get userSpeakers() {
    return this.list.items
  }

  set userSpeakers(speakers) {
    this.list.items = speakers
  }

  loadAISpeakers() {
    return this.list.restart()
  }
}

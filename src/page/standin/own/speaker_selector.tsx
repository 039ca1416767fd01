import {
  AISpeakerAvailableResultEvent,
  AISpeakerResultEvent,
  AISpeakerSelectorDataRefreshEvent,
} from '../../../eventbus/events'
import type { AISpeaker } from '../../../model/ai_speaker'
import { AISpeakerType } from '../../../model/enum/enums'
import { page, PageState } from '../../../navigation/page_state'
import { HttpApi } from '../../../net/http_api'
import { formatTimeStampIgnoreYear } from '../../../utils/time_labels'
import { Frame } from '../../../widget/frame'
import { byPageNumber } from '../../../widget/lists/page_sources'
import { PagedList } from '../../../widget/lists/paged_list'
import { LoadingView } from '../../../widget/waiting/loading_view'
import { showSpeakerMenu } from '../../../widget/speaker/speaker_actions'
import {
  SpeakerAvatar,
  SpeakerMenuButton,
  SpeakerPill,
  SpokenSample,
} from '../../../widget/speaker/speaker_views'
import { endText } from '../../../widget/state_views'
import { TimeLabel } from '../../../widget/text/time_label'
import styles from './speaker_selector.module.css'

const size = 10

export class AIStandInSpeakerSelectorState extends PageState<void, AISpeaker> {
  readonly list = new PagedList<AISpeaker>(this, {
    source: byPageNumber(
      size,
      number => HttpApi.getSpeakers({ size, page: number }),
      reply => reply.speakers,
    ),
    idOf: ({ id }) => id,
  })

  override initState() {
    const reload = () => void this.list.restart()
    this.listen(AISpeakerAvailableResultEvent, reload)
    this.listen(AISpeakerResultEvent, reload)
    this.listen(AISpeakerSelectorDataRefreshEvent, reload)
    reload()
  }

  showBottomMenu(speaker: AISpeaker) {
    const { list } = this
    return showSpeakerMenu(speaker, {
      onRenamed: renamed => {
        list.items = list.items.map(one => (one.id === renamed.id ? renamed : one))
        this.redraw()
      },
      onDeleted: () => {
        list.remove(({ id }) => id === speaker.id)
        // The first one of the next page has moved up into this one.
        void list.renew()
      },
    })
  }
}

/** Chooses the voice in which the stand-in says its opening line. */
export const AIStandInSpeakerSelector = page(AIStandInSpeakerSelectorState, ({ state }) => {
  const { items: speakers, noMoreData, onNearEnd } = state.list
  return (
    <Frame
      title="AI分身声音"
      isGrey
      barColor="var(--ground)"
      onBack={() => state.pop()}
      onNearEnd={onNearEnd}
    >
      {speakers.map(speaker => (
        <section key={speaker.id} class={styles.card} role="group" aria-label={speaker.name}>
          <div class={styles.row}>
            <SpeakerAvatar speaker={speaker} size={40} />
            <span class={styles.name}>{speaker.name}</span>
            <SpeakerPill text="使用" onTap={() => state.pop(speaker)} />
          </div>
          {speaker.isAvailable && <SpokenSample audio={speaker.sampleAudio} />}
          {speaker.modelType === AISpeakerType.User && (
            <div class={styles.row}>
              <span class={styles.time}>
                <TimeLabel at={speaker.createdAt} format={formatTimeStampIgnoreYear} />
              </span>
              <SpeakerMenuButton onTap={() => void state.showBottomMenu(speaker)} />
            </div>
          )}
        </section>
      ))}
      <div class={styles.footer} data-empty={speakers.length === 0}>
        {noMoreData ? endText : <LoadingView />}
      </div>
    </Frame>
  )
})

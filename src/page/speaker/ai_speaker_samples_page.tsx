import type { AISpeakerSample } from '../../model/ai_speaker'
import type { Audio } from '../../model/audio'
import { AISpeakerSampleType, aiSpeakerSampleTypeLabels } from '../../model/enum/enums'
import { page, PageState } from '../../navigation/page_state'
import { HttpApi } from '../../net/http_api'
import { Glyph, type GlyphName } from '../../widget/icons/glyph'
import { byPageNumber } from '../../widget/lists/page_sources'
import { PagedList } from '../../widget/lists/paged_list'
import { RobotIcon } from '../../widget/speaker/robot_icon'
import { SpokenSample } from '../../widget/speaker/speaker_views'
import { ListFooter } from '../../widget/state_views'
import styles from './ai_speaker_samples_page.module.css'
import { Advice, Frame } from '../../widget/frame'

const pageSize = 10
/** How many of an example's uploads are shown until it is expanded. */
const clipsAtFirst = 5

class AISpeakerSamplesPageState extends PageState {
  sampleType = AISpeakerSampleType.Correct
  /** By id, so that they stay so across both kinds. */
  readonly expanded = new Set<string>()
  readonly list = new PagedList<AISpeakerSample>(this, {
    source: byPageNumber(
      pageSize,
      number => HttpApi.getSpeakerSamples({ page: number, sampleType: this.sampleType }),
      ({ speakerSamples }) => speakerSamples,
    ),
    idOf: ({ id }) => id,
  })

  override initState() {
    void this.list.loadMore()
  }

  select(sampleType: AISpeakerSampleType) {
    this.sampleType = sampleType
    void this.list.restart()
  }

  updateSpeakerSampleExpanded(id: string) {
    if (!this.expanded.delete(id)) this.expanded.add(id)
    this.redraw()
  }
}

interface Props {
  state: AISpeakerSamplesPageState
}

const Tabs = ({ state }: Props) => (
  <div class={styles.header}>
    <Advice text="克隆声音需要清晰、连贯的单人说话语音样本。" isPill />
    <div class={styles.tabs} role="tablist">
      {[AISpeakerSampleType.Correct, AISpeakerSampleType.Error].map(type => (
        <button
          key={type}
          role="tab"
          aria-selected={type === state.sampleType}
          onClick={() => state.select(type)}
        >
          {aiSpeakerSampleTypeLabels[type]}
        </button>
      ))}
    </div>
  </div>
)

const Clips = ({ glyph, title, clips }: { glyph: GlyphName; title: string; clips: Audio[] }) => (
  <>
    <h3 class={styles.label}>
      <Glyph name={glyph} size={16} />
      {title}
    </h3>
    <div class={styles.clips}>
      {clips.map(clip => (
        <SpokenSample key={clip.id} audio={clip} />
      ))}
    </div>
  </>
)

function SampleCard({ state, sample, index }: Props & { sample: AISpeakerSample; index: number }) {
  const { id, name, comment, audioSampleList, audioResourceList: uploads } = sample
  const isExpanded = state.expanded.has(id)
  return (
    <article class={styles.card}>
      <h2 class={styles.title}>
        <RobotIcon />
        <span>
          样例{index + 1}：{name}
        </span>
      </h2>
      <p class={styles.comment}>克隆分析：{comment}</p>
      <Clips glyph="sparkle" title="AI生成语音" clips={audioSampleList} />
      <Clips
        glyph="upload"
        title="上传语音样本"
        clips={isExpanded ? uploads : uploads.slice(0, clipsAtFirst)}
      />
      <button class={styles.toggle} onClick={() => state.updateSpeakerSampleExpanded(id)}>
        {isExpanded ? '收起语音样本' : '展开全部语音样本'}
        <Glyph name={isExpanded ? 'chevronUp' : 'chevronDown'} size={18} />
      </button>
    </article>
  )
}

/** Examples of recordings from which a voice turned out well, and badly. */
export const AISpeakerSamplesPage = page(AISpeakerSamplesPageState, ({ state }) => {
  const { items, noMoreData, onNearEnd } = state.list
  return (
    <Frame
      title="机器人克隆样例"
      isGrey
      onBack={() => state.pop()}
      header={<Tabs state={state} />}
      onNearEnd={onNearEnd}
    >
      <div class={styles.cards}>
        {items.map((sample, index) => (
          <SampleCard key={sample.id} state={state} sample={sample} index={index} />
        ))}
      </div>
      <ListFooter isLoading noMoreData={noMoreData} />
    </Frame>
  )
})

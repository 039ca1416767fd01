import type { ComponentChildren } from 'preact'
import { SelectActionType } from '../../../model/enum/editor'
import { ShadowSplitLine } from '../../../widget/bars'
import { AudioRecorderView } from '../panels/audio_recorder_view'
import { MusicSelector } from '../panels/music/music_selector'
import { EditTextView } from '../panels/text/edit_text_view'
import { VideoFilterSelector } from '../panels/video_filter_selector'
import { VideoStickerSelector } from '../panels/video_sticker_selector'
import { ElementActionSelector, VideoActionSelector } from './action_bars'
import type { ActionsViewState } from './actions_view_state'
import { actOnClip, actOnElement } from './bar_actions'
import styles from './selector.module.css'

/** From the top of an element's row to the bar below it. */
const barDrop = 35

const atBottom = (panel: ComponentChildren) => (
  <div class={styles.bottom}>
    <ShadowSplitLine />
    {panel}
  </div>
)

function Panel({ actions }: { actions: ActionsViewState }) {
  const { panel, reset } = actions
  switch (panel.type) {
    case SelectActionType.Video:
      return (
        <VideoActionSelector top={panel.y} onAction={(...tap) => void actOnClip(actions, panel, ...tap)} />
      )
    case SelectActionType.Element: {
      const element = actions.editing.canvas.findElement(panel.elementId)
      if (!element) return null
      return (
        <ElementActionSelector
          key={element.id}
          elementType={element.type}
          top={panel.y + barDrop}
          onAction={(...tap) => actOnElement(actions, panel, ...tap)}
        />
      )
    }
    case SelectActionType.Filter:
      return atBottom(<VideoFilterSelector onSelectFilter={actions.selectFilter} />)
    case SelectActionType.Image:
      return atBottom(<VideoStickerSelector onSelected={actions.addPicture} onClose={reset} />)
    case SelectActionType.Music:
      return atBottom(<MusicSelector onSelected={actions.addMusic} onClose={reset} />)
    case SelectActionType.Audio:
      return atBottom(<AudioRecorderView onRecordFinished={actions.addVoiceOver} onClose={reset} />)
    default:
      return null
  }
}

/** The panel that is open. The text editor is always there, since it keeps its style and fonts between two texts. */
export function ActionsView({ actions }: { actions: ActionsViewState }) {
  const { panel } = actions
  // Its field loses the focus also when another panel has taken its place.
  const closeText = () => actions.selectType === SelectActionType.Text && actions.reset()
  return (
    <>
      <Panel actions={actions} />
      <div class={styles.bottom}>
        <EditTextView
          request={panel.type === SelectActionType.Text ? panel : undefined}
          onFinish={actions.finishText}
          onClose={closeText}
        />
      </div>
    </>
  )
}

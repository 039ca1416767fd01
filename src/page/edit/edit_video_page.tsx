import { EditVideoAction } from '../../model/enum/editor'
import { page } from '../../navigation/page_state'
import { PlatformView } from '../../platform_view/platform_view'
import { AppBar, Next, TextButton } from '../../widget/bars'
import { CustomIcon } from '../../widget/icons/custom_icon'
import { CustomIconButton } from '../../widget/icons/custom_icon_button'
import { IconType } from '../../widget/icons/icon_type'
import styles from './edit_video_page.module.css'
import { EditVideoState } from './edit_video_state'
import { ElementLayer } from './element/element_layer'
import { ActionsView } from './selector/actions_view'

type Props = { state: EditVideoState }

const tools = [
  { action: EditVideoAction.Filter, label: '滤镜', iconType: IconType.Filter },
  { action: EditVideoAction.Text, label: '文字', iconType: IconType.Text, strokeWidth: 2.7 },
  { action: EditVideoAction.Image, label: '贴纸', iconType: IconType.Sticker },
  { action: EditVideoAction.Music, label: '音乐', iconType: IconType.Music },
  { action: EditVideoAction.Audio, label: '录音', iconType: IconType.Record },
]

function VolumeControl({ state }: Props) {
  const [action, text, icon] = state.isVolumeOff
    ? [EditVideoAction.VolumeOn, '开启原声', IconType.VolumeOff]
    : [EditVideoAction.VolumeOff, '关闭原声', IconType.VolumeOn]
  return (
    <button class={styles.volume} onClick={() => void state.onTapAction(action)}>
      <CustomIcon iconType={icon} iconWidth={16} iconColor="#000" strokeWidth={2} />
      {text}
    </button>
  )
}

function PlayControl({ state }: Props) {
  const [label, icon] = state.isPlaying ? ['暂停', IconType.Pause] : ['播放', IconType.Play]
  return (
    <button class={styles.play} aria-label={label} onClick={() => state.togglePlay()}>
      <CustomIcon iconType={icon} iconWidth={20} iconColor="var(--ink)" strokeWidth={3.5} />
    </button>
  )
}

export const EditVideoPage = page(EditVideoState, ({ state }) => (
  <div class={styles.page} style={{ '--side': `${state.canvas.side}px` }}>
    <AppBar
      leadingWidth={85}
      leading={
        <TextButton
          text="取消"
          textColor="var(--ink)"
          onTap={() => void state.onTapAction(EditVideoAction.Cancel)}
        />
      }
      title={<VolumeControl state={state} />}
      actions={
        // Without taking the focus from a text that is being typed, which would close its panel.
        <span class={styles.next} onPointerDown={event => event.preventDefault()}>
          <Next text="下一步" fontSize={14} onTap={() => void state.onTapAction(EditVideoAction.Export)} />
        </span>
      }
    />
    <main class={styles.stage}>
      {state.isReady && (
        <>
          <PlatformView view={state.videoView} />
          <ElementLayer canvas={state.canvas} />
        </>
      )}
    </main>
    <div class={styles.timeLine}>
      {state.isVideoViewCreated && (
        <>
          <PlatformView view={state.timeLineView} />
          <i class={styles.playhead} />
        </>
      )}
    </div>
    <div class={styles.toolbar} role="toolbar" aria-label="编辑工具">
      {tools.map(({ action, strokeWidth = 1.8, ...look }) => (
        <CustomIconButton
          key={action}
          {...look}
          size={50}
          iconColor="#000"
          overlayColor="#0000000f"
          strokeWidth={strokeWidth}
          onPressed={() => void state.onTapAction(action)}
        />
      ))}
      <PlayControl state={state} />
    </div>
    {state.isReady && <ActionsView actions={state.actions} />}
  </div>
))

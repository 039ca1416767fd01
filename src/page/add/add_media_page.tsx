import { eventBus } from '../../eventbus/event_bus'
import { ChatRemoveEvent } from '../../eventbus/events'
import { OSSPutType } from '../../model/enum/enums'
import { appNavigator } from '../../navigation/navigator'
import { page } from '../../navigation/page_state'
import { DirectoryInfo } from '../../utils/directory_info'
import { formatDuration } from '../../utils/duration_labels'
import { showToast } from '../../utils/message'
import { AudioChatControl } from '../../widget/audio/audio_chat_control'
import { ownColors } from '../../widget/audio/voice_look'
import { AppBar, BottomRightShadowText, Next, TextButton } from '../../widget/bars'
import { ActionPill } from '../../widget/chat/action_pill'
import { CustomIcon } from '../../widget/icons/custom_icon'
import { Glyph } from '../../widget/icons/glyph'
import { IconType } from '../../widget/icons/icon_type'
import { CachedImage } from '../../widget/pictures/cached_image'
import { AsrContentItem } from '../../widget/text/whole_texts'
import styles from './add_media_page.module.css'
import { AddMediaPageState } from './add_media_page_state'

interface Props {
  state: AddMediaPageState
}

const actionLook = { iconWidth: 20, strokeWidth: 2.4 }

const RemoveButton = ({ label, onTap }: { label: string; onTap: () => void }) => (
  <button class={styles.remove} aria-label={label} onClick={onTap}>
    <Glyph name="close" size={12} color="#fff" />
  </button>
)

function VoiceItem({ state }: Props) {
  const audio = state.voice?.audio
  if (!audio) {
    return (
      <button class={styles.noVoice} onClick={() => showToast('请使用下方按钮添加语音')}>
        语音
      </button>
    )
  }
  return (
    <div class={styles.voice}>
      <div class={styles.row}>
        <AudioChatControl
          audioId={audio.id}
          audio={audio}
          isSender
          colors={ownColors}
          widthByDuration
          borderRadius="5px 20px 20px"
          onDeleted={() => eventBus.fire(new ChatRemoveEvent(audio.id))}
        />
        <RemoveButton label="移除语音" onTap={() => state.setVoice(undefined)} />
      </div>
      <AsrContentItem text={audio.asrContent} />
    </div>
  )
}

function VideoItem({ state }: Props) {
  const { video } = state
  if (!video) {
    return (
      <button class={styles.noPicture} onClick={() => showToast('请使用下方按钮添加图片')}>
        <CustomIcon iconType={IconType.Image} iconWidth={18} iconColor="#aaa" strokeWidth={2} />
        图片
      </button>
    )
  }
  return (
    <div class={styles.row}>
      <button
        class={styles.video}
        aria-label="播放视频"
        onClick={() => void appNavigator.push('/videoDetail', { vid: video.id, video })}
      >
        <CachedImage url={video.coverLargePath} />
        <span class={styles.play}>
          <Glyph name="play" size={50} color="#fffc" />
        </span>
        <BottomRightShadowText text={formatDuration(video.duration)} />
      </button>
      <RemoveButton label="移除视频" onTap={() => (state.video = undefined)} />
    </div>
  )
}

const openPhoto = (path: string) =>
  void appNavigator.push('/imageDetail', { largePath: path, thumbnailPath: path, isLocal: true })

const PhotoGrid = ({ state }: Props) => (
  <div class={styles.photos}>
    {state.photoPaths.map((path, index) => (
      <div key={`${index}${path}`} class={styles.cell}>
        <button class={styles.photo} aria-label={`图片${index + 1}`} onClick={() => openPhoto(path)}>
          <CachedImage url={path} />
        </button>
        <RemoveButton label={`移除图片${index + 1}`} onTap={() => state.removePhoto(index)} />
      </div>
    ))}
  </div>
)

const BottomActions = ({ state }: Props) => (
  <ActionPill
    left={{
      ...actionLook,
      icon: IconType.Image,
      label: '添加图片',
      onTap: () => void state.toPhotoSelector(),
    }}
    inner={{
      ...actionLook,
      icon: IconType.Video,
      label: '添加视频',
      onTap: () => void state.toVideoSelector(),
    }}
    right={{ ...actionLook, icon: IconType.Keyboard, label: 'AI语音', onTap: () => void state.addAIVoice() }}
    path={`${DirectoryInfo.addMediaChatPath}/pcm`}
    ossPutType={OSSPutType.MediaWithAudio}
    tip={state.voice ? '松开替换  上滑取消' : '松开添加  上滑取消'}
    loadingColor="var(--accent)"
    onRecording={isRecording => state.setRecording(isRecording)}
    onVoice={voice => state.setVoice(voice)}
  />
)

/** Where a new post is put together and published. */
export const AddMediaPage = page(AddMediaPageState, ({ state }) => (
  <div class={styles.page}>
    <AppBar
      title="编辑动态"
      backgroundColor="var(--surface)"
      leadingWidth={85}
      leading={<TextButton text="取消" onTap={() => void state.leave()} />}
      actions={<Next text="发布" fontSize={14} onTap={() => state.submit()} />}
    />
    <main class={styles.draft}>
      <VoiceItem state={state} />
      {state.photoPaths.length ? <PhotoGrid state={state} /> : <VideoItem state={state} />}
    </main>
    <BottomActions state={state} />
  </div>
))

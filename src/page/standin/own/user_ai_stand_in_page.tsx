import type { AIStandInSetting } from '../../../model/ai_stand_in'
import type { Audio } from '../../../model/audio'
import { page } from '../../../navigation/page_state'
import { VoiceState } from '../../../widget/audio/voice_state'
import { Frame } from '../../../widget/frame'
import { CustomIcon } from '../../../widget/icons/custom_icon'
import { Glyph } from '../../../widget/icons/glyph'
import { IconType } from '../../../widget/icons/icon_type'
import { CachedImage } from '../../../widget/pictures/cached_image'
import { SplitTextItem } from '../../../widget/text/whole_texts'
import { useOwnState } from '../../../widget/use_own_state'
import { ChatIcon, GenerateButton, Loading, ownChatUser, Pill, toStandInChat } from '../parts'
import styles from './user_ai_stand_in_page.module.css'
import { UserAIStandInPageState } from './user_ai_stand_in_page_state'

interface CardProps {
  state: UserAIStandInPageState
  settings: AIStandInSetting
}

export const UserAIStandInPage = page(UserAIStandInPageState, ({ state }) => {
  const { settings } = state
  return (
    <Frame
      title="我的AI分身"
      isGrey
      barColor="var(--ground)"
      onBack={() => state.pop()}
      actions={
        <Pill class={styles.tryOut} onTap={() => toStandInChat(ownChatUser())}>
          <ChatIcon size={14} />
          试聊
        </Pill>
      }
    >
      {settings ? (
        <div class={styles.cards}>
          <Basics state={state} settings={settings} />
          <OpeningLine state={state} settings={settings} />
          <Persona state={state} settings={settings} />
        </div>
      ) : (
        <Loading />
      )}
    </Frame>
  )
})

const Basics = ({ state, settings }: CardProps) => (
  <section class={styles.basics}>
    <div>
      <h2>配图</h2>
      <button class={styles.picture} aria-label="修改配图" onClick={() => void state.editImages()}>
        <CachedImage url={settings.selectedImageLarge} />
        <span class={styles.band}>
          修改
          <CustomIcon iconType={IconType.Edit} iconWidth={12} iconColor="#fff" strokeWidth={1.4} />
        </span>
      </button>
    </div>
    <div>
      <h2>AI分身基础信息</h2>
      {settings.keys.map(key => (
        <button key={key} class={styles.info} onClick={() => void state.editCategory(key)}>
          <span>{`${key}  `}</span>
          {settings.infos.get(key)?.join('、') ?? '无'}
        </button>
      ))}
    </div>
  </section>
)

const PlayButton = ({ isPlaying = false, onTap = () => {} }) => (
  <button class={styles.play} aria-pressed={isPlaying} onClick={onTap}>
    <Glyph name={isPlaying ? 'pause' : 'play'} size={16} />
    播放
  </button>
)

function PlayControl({ audio }: { audio: Audio }) {
  const audioId = `${audio.id}setting`
  const voice = useOwnState(VoiceState, { audioId, audio }, audioId)
  return <PlayButton isPlaying={voice.isPlaying} onTap={() => voice.toggle()} />
}

const OpeningLine = ({ state, settings: { descAudio } }: CardProps) => (
  <section class={styles.card}>
    <div class={styles.heading}>
      <h2>语音开场白</h2>
      {descAudio?.audioPath ? <PlayControl audio={descAudio} /> : <PlayButton />}
    </div>
    <button class={styles.box} title="修改开场白" onClick={() => void state.editDescAudio()}>
      <SplitTextItem text={descAudio?.asrContent ?? '还未生成开场白'} fontSize={15} />
    </button>
    <GenerateButton
      text="使用「设定」AI生成"
      isBusy={state.isResettingDescAudio}
      onTap={() => void state.resetAIStandInSettingsDescAudio()}
    />
  </section>
)

const Persona = ({ state, settings }: CardProps) => (
  <section class={styles.card}>
    <h2>姓名</h2>
    <button class={styles.box} title="修改姓名" onClick={() => void state.editName()}>
      {settings.name}
    </button>
    <h2>设定</h2>
    <button class={styles.box} title="修改设定" onClick={() => void state.editDesc()}>
      {settings.settingDesc}
    </button>
    <GenerateButton
      text="使用「基础信息」AI生成"
      isBusy={state.isResettingNameAndDesc}
      onTap={() => void state.resetAIStandInSettingNameAndDesc()}
    />
  </section>
)

import type { AISpeaker } from '../../../model/ai_speaker'
import { AISpeakerState } from '../../../model/enum/ai_speaker_state'
import { AISpeakerType, MediaPermissionType } from '../../../model/enum/enums'
import { page } from '../../../navigation/page_state'
import { showToast } from '../../../utils/message'
import { BusyBox } from '../../../widget/waiting/busy_box'
import { TtsTryOut } from '../../../widget/chat/tts_sender_dialog'
import { canShareSpeaker, isOwnSpeaker, toSpeakerShare } from '../../../widget/speaker/speaker_actions'
import {
  SpeakerAvatar,
  SpeakerMenuButton,
  SpokenSample,
  UseControl,
  useIsInUse,
} from '../../../widget/speaker/speaker_views'
import { EmptyView, TipView } from '../../../widget/state_views'
import { MediaPermissionItem } from '../../../widget/media_permission_item'
import { BarAction, Frame, Waiting } from '../../../widget/frame'
import { TimeLabel } from '../../../widget/text/time_label'
import styles from './ai_speaker_detail_page.module.css'
import { AISpeakerDetailPageState } from './ai_speaker_detail_page_state'
import { trainingStates } from './training_states'

interface Props {
  state: AISpeakerDetailPageState
  speaker: AISpeaker
}

function AddAIActorTip({ state, speaker }: Props) {
  const text = `使用${speaker.name}的音色创建AI角色，支持自由填写角色设定，文字、语音聊天`
  return (
    <button class={styles.banner} onClick={() => state.addAIActor(speaker)}>
      <img src="/images/icon_actor.png" width={26} height={26} alt="" />
      <span class={styles.ticker}>
        <span>{text}</span>
        <span aria-hidden="true">{text}</span>
      </span>
      <b>立即创建</b>
    </button>
  )
}

const tellLanguages = (languages: string[]) =>
  showToast(`当前AI语音机器人支持${languages.join('、')}${languages.length}种语言`, { seconds: 5 })

function VoiceCard({ state, speaker }: Props) {
  const { name, supportLanguages, modelType } = speaker
  const isInUse = useIsInUse(speaker)
  const isPersonal = modelType === AISpeakerType.User
  const training = trainingStates[speaker.trainState]
  return (
    <section class={styles.card}>
      <div class={styles.head}>
        <SpeakerAvatar speaker={speaker} size={40} isInUse={isPersonal && isInUse} />
        <div class={styles.names}>
          <h2>{name}</h2>
          {supportLanguages.length > 0 && (
            <button onClick={() => tellLanguages(supportLanguages)}>{supportLanguages.join('/')}</button>
          )}
        </div>
        {training ? (
          <button
            class={styles.training}
            data-tone={training.tone}
            onClick={() => void state.followTraining(speaker)}
          >
            {training.label}
          </button>
        ) : (
          <UseControl
            speaker={speaker}
            isInUse={isInUse}
            onUse={() => void state.switchAISpeakers(speaker)}
          />
        )}
      </div>
      {speaker.isAvailable && (
        <div class={styles.sample}>
          <SpokenSample audio={speaker.sampleAudio} />
        </div>
      )}
      {isPersonal && isOwnSpeaker(speaker) && <OwnerRow state={state} speaker={speaker} />}
    </section>
  )
}

const OwnerRow = ({ state, speaker }: Props) => (
  <div class={styles.owner}>
    <time>
      <TimeLabel at={speaker.createdAt} hideTailWhenShowDate />
    </time>
    <MediaPermissionItem
      value={speaker.isPublic ? MediaPermissionType.PublicReadable : MediaPermissionType.SelfReadable}
      onTap={() => void state.editPermission(speaker)}
    />
    <SpeakerMenuButton onTap={() => void state.showBottomMenu(speaker)} />
  </div>
)

function Phrases({ speaker }: { speaker: AISpeaker }) {
  if (!speaker.isAvailable)
    return (
      <div class={styles.card}>
        <EmptyView text={'机器人生成后\n就可以浏览AI常用语啦'} />
      </div>
    )
  if (!speaker.audioList.length) return <Waiting />
  return speaker.phrases.map(phrase => (
    <div key={phrase.id} class={styles.card}>
      <SpokenSample audio={phrase} />
    </div>
  ))
}

const Content = ({ state, speaker }: Props) => (
  <div class={styles.content}>
    <AddAIActorTip state={state} speaker={speaker} />
    <VoiceCard state={state} speaker={speaker} />
    {speaker.isAvailable && <TtsTryOut speaker={speaker} />}
    <h2 class={styles.title}>AI机器人常用语</h2>
    <Phrases speaker={speaker} />
  </div>
)

const noNetwork = 'images/ic_no_network.png'
const failures: Partial<Record<AISpeakerState, { image: string; text: string }>> = {
  [AISpeakerState.Deleted]: { image: 'images/ic_delete.png', text: 'AI语音机器人已删除' },
  [AISpeakerState.NoPermission]: { image: 'images/ic_locked.png', text: '没有访问权限' },
  [AISpeakerState.Network]: { image: noNetwork, text: '似乎与网络断开了' },
  [AISpeakerState.UserFrozen]: { image: noNetwork, text: 'AI语音机器人所属\n用户账号被冻结' },
  [AISpeakerState.UserLogout]: { image: noNetwork, text: 'AI语音机器人所属\n用户账号已注销' },
  [AISpeakerState.UnKnow]: { image: noNetwork, text: '网络似乎断开啦' },
}

export const AISpeakerDetailPage = page(AISpeakerDetailPageState, ({ state }) => {
  const failure = failures[state.loadState]
  const speaker = failure ? undefined : state.speaker
  const canShare = speaker && speaker.modelType !== AISpeakerType.Official && canShareSpeaker(speaker)
  return (
    <Frame
      title="AI语音机器人详情"
      onBack={() => state.pop()}
      actions={canShare && <BarAction glyph="share" label="分享" onTap={() => toSpeakerShare(speaker)} />}
      isGrey={Boolean(speaker)}
      overlay={state.isBusy && <BusyBox />}
    >
      {speaker ? (
        <Content state={state} speaker={speaker} />
      ) : failure ? (
        <TipView {...failure} onTap={() => state.pop()} />
      ) : (
        <Waiting />
      )}
    </Frame>
  )
})

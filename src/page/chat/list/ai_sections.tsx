import { createSpeaker } from '../../../manager/sound/create_speaker'
import { PrefsAISpeakerSetting } from '../../../manager/settings/prefs_ai_speaker_setting'
import { account } from '../../../model/account'
import type { AIActor } from '../../../model/ai_actor'
import type { AISpeaker } from '../../../model/ai_speaker'
import { AISpeakerType } from '../../../model/enum/enums'
import { AIStandInSelectType } from '../../../model/enum/stand_in_select_type'
import { SimpleUser } from '../../../model/user'
import { appNavigator } from '../../../navigation/navigator'
import { Header } from '../../../widget/avatars/header'
import { Glyph } from '../../../widget/icons/glyph'
import { Strip } from '../../../widget/lists/strip'
import { ActorSessionRow, SummaryRow, toActorChat } from '../../../widget/lists/summary_row'
import { CachedImage } from '../../../widget/pictures/cached_image'
import { createStandIn } from '../../../widget/create_stand_in'
import { useOwnState } from '../../../widget/use_own_state'
import styles from './ai_sections.module.css'
import { AISectionsState } from './ai_sections_state'

const usersOnCard = 2

const toRecommendUsers = () => void appNavigator.push('/recommendUsers')
const toStandIns = () =>
  void appNavigator.push('/ai_stand_in_list', { aiStandInSelectType: AIStandInSelectType.Recommend })
const toActors = () => void appNavigator.push('/ai_actor_list')
const toSpeakers = () =>
  void appNavigator.push('/ai_speaker_list', { isFromHome: false, isFromSelector: false })

/** All that stands between the title and the conversations. */
export function AISections() {
  const state = useOwnState(AISectionsState, undefined)
  return (
    <div class={styles.sections} data-placed={state.isPlaced}>
      <div class={styles.cards}>
        <UsersCard
          title="推荐用户"
          picture="ic_recommend"
          users={state.recommendUsers}
          onTap={toRecommendUsers}
        />
        <UsersCard title="AI分身" picture="ic_standin" users={state.aiStandInUsers} onTap={toStandIns} />
      </div>
      {state.actors.length > 0 && <Actors actors={state.actors} />}
      {state.actorSessions.map(session => (
        <ActorSessionRow key={session.id} session={session} />
      ))}
      {state.latestSpeakers.length > 0 && <Speakers speakers={state.latestSpeakers} />}
      <Heading title="我的AI分身" />
      <OwnStandIn state={state} />
      <Heading title="消息与通知" />
    </div>
  )
}

const Heading = ({ title, onShowAll }: { title: string; onShowAll?: () => void }) => (
  <div class={styles.heading}>
    <h2>{title}</h2>
    {onShowAll && (
      <button aria-label={`查看全部${title}`} onClick={onShowAll}>
        查看全部
        <Glyph name="arrowForward" size={14} />
      </button>
    )}
  </div>
)

interface UsersCardProps {
  title: string
  picture: string
  users: SimpleUser[]
  onTap: () => void
}

const UsersCard = ({ title, picture, users, onTap }: UsersCardProps) => (
  <button class={styles.card} style={{ backgroundImage: `url(/images/${picture}.png)` }} onClick={onTap}>
    {title}
    <span class={styles.faces}>
      {users.slice(0, usersOnCard).map(({ id, avatarThumbnail }) => (
        <Header key={id} avatar={avatarThumbnail} size={30} borderColor="#fff" borderWidth={1} />
      ))}
      <span class={styles.more}>
        <Glyph name="moreHoriz" size={16} />
      </span>
    </span>
  </button>
)

const Actors = ({ actors }: { actors: AIActor[] }) => (
  <div class={styles.actors}>
    <Heading title="AI角色" onShowAll={toActors} />
    <Strip label="AI角色" onEnd={toActors} onTapBeside={toActors}>
      {actors.map(({ id, name, avatarMedium }) => (
        <button key={id} class={styles.actor} onClick={() => toActorChat(id)}>
          <CachedImage url={avatarMedium} />
          <span class={styles.actorName}>{name}</span>
        </button>
      ))}
    </Strip>
  </div>
)

const Speakers = ({ speakers }: { speakers: AISpeaker[] }) => (
  <>
    <Heading title="AI语音机器人" onShowAll={toSpeakers} />
    <div class={styles.speakers}>
      <button class={styles.add} aria-label="克隆声音" onClick={() => void createSpeaker()}>
        <Glyph name="add" size={24} />
      </button>
      <Strip label="AI语音机器人" onEnd={toSpeakers}>
        {speakers.map(speaker => (
          <Speaker key={speaker.speakerId} speaker={speaker} />
        ))}
      </Strip>
    </div>
  </>
)

function Speaker({ speaker }: { speaker: AISpeaker }) {
  const { modelId, modelType, speakerId } = speaker
  return (
    <button
      class={styles.speaker}
      aria-label={speaker.name}
      aria-current={speakerId === PrefsAISpeakerSetting.currentSpeaker?.speakerId}
      onClick={() => void appNavigator.push('/ai_speaker_detail', { modelId, modelType, speakerId })}
    >
      {modelType === AISpeakerType.User ? (
        <span class={styles.ownSpeaker}>
          <CachedImage url={speaker.avatarThumbnail} />
        </span>
      ) : (
        <Header avatar={speaker.avatarMedium} size={44} borderWidth={0} />
      )}
    </button>
  )
}

function OwnStandIn({ state }: { state: AISectionsState }) {
  const { hasStandIn, settings } = state
  const [title, preview] = settings
    ? [settings.name, settings.descAudio?.asrContent ?? '']
    : hasStandIn === false
      ? ['暂未创建', '前往创建你的AI分身→']
      : ['AI分身', hasStandIn ? '开始聊天→' : '']
  return (
    <SummaryRow
      picture={<img class={styles.standIn} src="/images/ic_ai_standin_header.png" alt="" />}
      title={title}
      preview={preview}
      onTap={() => {
        if (!hasStandIn) return void createStandIn()
        if (!settings) void state.getAIStandInSettings()
        toOwnStandInChat()
      }}
    />
  )
}

function toOwnStandInChat() {
  const chatUser = SimpleUser.fromUser(account.loginUser!)
  void appNavigator.push('/ai_stand_in_chat', { chatUser, sessionId: '' })
}

import { account } from '../../../model/account'
import type { AIActor } from '../../../model/ai_actor'
import type { Audio } from '../../../model/audio'
import { showToast } from '../../../utils/message'
import { Header } from '../../../widget/avatars/header'
import { BackArrow } from '../../../widget/back_arrow'
import { AIVoiceBubble } from '../../../widget/chat/ai_voice_bubble'
import { CustomIcon } from '../../../widget/icons/custom_icon'
import { Glyph } from '../../../widget/icons/glyph'
import { IconType } from '../../../widget/icons/icon_type'
import { showActorBrief } from '../actor_brief'
import { ChatState } from './actor_chat_list'
import type { AIActorChatPageState } from './ai_actor_chat_page_state'
import styles from './chat_header.module.css'

/** The actor and the chat's switches, over the opening line, which can be folded away. */
export function ChatHeader({ state }: { state: AIActorChatPageState }) {
  const { actor, history } = state
  const { session } = history
  const isFolded = state.isDescAudioFolded
  return (
    <header class={styles.header}>
      <div class={styles.bar}>
        <BackArrow onTap={() => state.pop()} />
        <ActorButton actor={actor} />
        {isFolded && <FoldButton isFolded onTap={() => state.foldDescAudio(false)} />}
        <button
          class={`${styles.action} ${styles.speaker}`}
          role="switch"
          aria-label="语音回复"
          aria-checked={!state.noAudio}
          onClick={() => state.toggleAudio()}
        >
          <CustomIcon
            iconType={state.noAudio ? IconType.AudioOff : IconType.AudioOn}
            iconWidth={22}
            iconColor="#000"
            strokeWidth={2}
          />
        </button>
        <button
          class={styles.action}
          aria-label="开启新对话"
          disabled={!session}
          onClick={() => void state.askForNewSession()}
        >
          <img src="/images/icon_new_session.png" width={20} height={20} alt="" />
        </button>
      </div>
      <div class={styles.panel} role="group" aria-label="语音开场白" inert={isFolded || !actor?.descAudio}>
        {actor?.descAudio && (
          <>
            <OpeningLine
              audio={actor.descAudio}
              isOwn={session!.userId !== account.loginUserId}
              playable={actor.descAudioState === ChatState.Generated}
            />
            <FoldButton isFolded={false} onTap={() => state.foldDescAudio(true)} />
          </>
        )}
      </div>
    </header>
  )
}

const ActorButton = ({ actor }: { actor: AIActor | undefined }) => (
  <button
    class={styles.actor}
    aria-label={actor?.name ?? '角色'}
    disabled={!actor}
    onClick={() => showActorBrief(actor!)}
  >
    <Header avatar={actor?.avatarThumbnail ?? ''} size={45} borderColor="var(--ground)" borderWidth={2} />
    <span class={styles.name}>{actor?.name}</span>
    <img src="/images/icon_info.png" width={20} height={20} alt="" />
  </button>
)

const FoldButton = ({ isFolded, onTap }: { isFolded: boolean; onTap: () => void }) => (
  <button class={styles.fold} aria-label={isFolded ? '展开开场白' : '收起开场白'} onClick={onTap}>
    <span>
      <Glyph name={isFolded ? 'unfoldMore' : 'unfoldLess'} size={20} />
    </span>
  </button>
)

function OpeningLine({ audio, isOwn, playable }: { audio: Audio; isOwn: boolean; playable: boolean }) {
  const bubble = <AIVoiceBubble id={audio.id} {...{ audio, isOwn, playable }} />
  return playable ? (
    <div class={styles.line}>{bubble}</div>
  ) : (
    <button class={styles.line} onClick={() => showToast('资源紧张，语音玩命生成中，预计60秒生成')}>
      {bubble}
    </button>
  )
}

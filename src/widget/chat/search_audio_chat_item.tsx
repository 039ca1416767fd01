import type { ChatRow } from '../../cache/conversations/chat_rows'
import { eventBus } from '../../eventbus/event_bus'
import { ChatRemoveEvent } from '../../eventbus/events'
import { ChatDataState } from '../../model/chat_data'
import { chatTraitsOf } from '../../model/enum/chat_type'
import { AudioChatControl } from '../audio/audio_chat_control'
import { ownColors } from '../audio/voice_look'
import { Header } from '../avatars/header'
import { RemarkText } from '../text/remark_text'
import { TimeLabel } from '../text/time_label'
import { AsrContentItem } from '../text/whole_texts'
import { FailedMark } from './chat_bubbles'
import styles from './search_chat_item.module.css'

/** A voice message outside its conversation, where it can be played and read. */
export function SearchAudioChatItem({ chatData: { chat, state } }: { chatData: ChatRow }) {
  const { id, sender, audio } = chat
  const { isComment, isReply } = chatTraitsOf(chat)
  return (
    <article class={styles.voice}>
      <Header avatar={sender?.avatarThumbnail ?? ''} size={35} />
      <div class={styles.voiceColumn}>
        <div class={styles.sender}>
          <RemarkText user={sender} />
          <time>
            <TimeLabel at={chat.createdAt} />
          </time>
        </div>
        {audio && (
          <div class={styles.control}>
            <AudioChatControl
              audioId={`${id}search`}
              audio={audio}
              isSender={chat.isSender}
              colors={ownColors}
              borderRadius="20px"
              widthByDuration
              onDeleted={() => eventBus.fire(new ChatRemoveEvent(id, chat))}
            />
            {state === ChatDataState.Failed && <FailedMark size={20} class={styles.failed} />}
          </div>
        )}
        <AsrContentItem text={audio?.asrContent ?? ''} />
        {isComment && <small>{isReply ? '动态语音评论回复' : '动态语音评论'}</small>}
      </div>
    </article>
  )
}

import { ChatDataState } from '../../../model/chat_data'
import { MenuSourceType } from '../../../model/enum/edit_menu_type'
import { SessionType } from '../../../model/enum/enums'
import { page } from '../../../navigation/page_state'
import { AudioChatButton } from '../../../widget/audio/audio_chat_button'
import { DetailInfo } from '../../../widget/chat/chat_item_detail_info'
import { PostCard } from '../../../widget/chat/post_card'
import { MediaStrip } from '../../../widget/player/media_strip'
import {
  AudioPlayerControl,
  RowHead,
  SpokenLine,
  TtsUnderlineTextView,
} from '../../../widget/player/play_item_views'
import type { Player } from '../../../widget/player/player'
import { PlayerFrame } from '../../../widget/player/player_frame'
import { MentionText } from '../../../widget/text/mention_text'
import styles from './chat_player_page.module.css'
import { ChatPlayerPageState } from './chat_player_page_state'
import type { ChatsGroupData, Entry } from './play_groups'
import { showSendActionWidget } from './send_sheet'
import { SessionTitle } from './session_title'

export const ChatPlayerPage = page(ChatPlayerPageState, ({ state }) => {
  const { player, session, firstRow } = state
  const face =
    session.sessionType === SessionType.Group ? session.chatGroup?.headerMembers[0] : session.chatUser
  return (
    <PlayerFrame
      player={player}
      avatar={face?.avatarThumbnail ?? ''}
      title={<SessionTitle session={session} showNotFriendTip />}
      info={
        <>
          <DetailInfo subject={{ menuSource: MenuSourceType.Chat, session, chatData: firstRow }} />
          {state.takesAnswers && (
            <AudioChatButton
              ownerId={session.sessionId}
              sourceTag="ChatPlayer"
              isOnDark
              label="回复"
              onTap={() => void showSendActionWidget(state)}
            />
          )}
        </>
      }
      endsWithStrip={player.items.at(-1)?.type === 'media'}
      hasPrevious={state.canSkip(-1)}
      hasNext={state.canSkip(1)}
      unreadCount={state.unreadCount}
      onList={() => state.toList()}
    >
      {player.group && <GroupView player={player} group={player.group} />}
    </PlayerFrame>
  )
})

function GroupView({ player, group }: { player: Player; group: ChatsGroupData }) {
  const { brief, summary, post, entries, isNumbered } = group
  return (
    <div class={styles.group}>
      <SpokenLine player={player} item={brief} runs={summary} />
      {post && <PostCard media={post.media} showHeart={post.isLiked} isOnDark />}
      {entries.map((entry, index) => (
        <div key={entry.item.key} class={isNumbered ? styles.numbered : undefined}>
          {isNumbered && (
            <RowHead
              number={index + 1}
              createdAt={entry.row.chat.createdAt}
              isFailed={entry.row.state === ChatDataState.Failed}
            />
          )}
          <EntryView player={player} {...entry} />
        </div>
      ))}
    </div>
  )
}

function EntryView({ player, item, content }: Entry & { player: Player }) {
  if (item.type === 'voice') return <AudioPlayerControl player={player} item={item} />
  if (item.type === 'media') return <MediaStrip player={player} item={item} />
  if (content.type === 'notice') return <SpokenLine player={player} item={item} runs={content.runs} />
  return (
    <TtsUnderlineTextView player={player} item={item}>
      {content.type === 'text' && (
        <MentionText text={content.text} atUserMap={content.atUserMap} look="green" />
      )}
    </TtsUnderlineTextView>
  )
}

import { useEffect } from 'preact/hooks'
import type { ChatRow } from '../../../../cache/conversations/chat_rows'
import type { Chat } from '../../../../model/chat'
import { ChatType } from '../../../../model/enum/chat_type'
import { Header } from '../../../../widget/avatars/header'
import { GroupBadge, SystemBadge } from '../../../../widget/chat/chat_item_detail_info'
import { isGroupNotice } from '../../../../widget/chat/chat_kinds'
import { openProfile } from '../../../../widget/people/open_profile'
import { PlayListCard, PlayListRow } from '../../../../widget/player/play_list_card'
import { Spinner } from '../../../../widget/waiting/spinner'
import { useOwnState } from '../../../../widget/use_own_state'
import { keyOf } from '../play_groups'
import { SessionTitle } from '../session_title'
import styles from './player_list.module.css'
import { ChatPlayerListState, type SessionPlayerData } from './player_list_states'

/** The tone arm of a conversation that isn't being played. */
const restAngle = -Math.PI / 4

interface ChatPlayerListProps extends SessionPlayerData {
  title: string
  /** Its conversation is the one being played. */
  isCurrent: boolean
  /** Its lines have been painted. */
  onReady: () => void
  onPlay: (row: ChatRow) => void
}

/** A conversation's card, with a line for each group of messages. */
export function ChatPlayerList(props: ChatPlayerListProps) {
  const { session, chatData, title, isCurrent, onReady, onPlay } = props
  const state = useOwnState(ChatPlayerListState, { session, chatData })
  useEffect(() => {
    if (!state.isInitializing) onReady()
  }, [state.isInitializing])
  return (
    <PlayListCard
      title={title}
      source={<SessionTitle session={session} playAngle={isCurrent ? 0 : restAngle} />}
      onNearTop={() => void state.loadMore(-1)}
      onNearEnd={() => void state.loadMore(1)}
    >
      {state.loading.has(-1) && <Loading />}
      <Lines state={state} onPlay={onPlay} />
      {state.loading.has(1) && <Loading />}
    </PlayListCard>
  )
}

const Loading = () => (
  <li class={styles.loading}>
    <Spinner size={15} color="#353e354d" track="#353e351a" />
  </li>
)

function Lines({ state, onPlay }: { state: ChatPlayerListState; onPlay: (row: ChatRow) => void }) {
  if (!state.groups.length) return !state.isInitializing && <li class={styles.empty}>对话没有聊天记录</li>
  return state.groups.map((group, index) => {
    const first = group.chats[0]!
    return (
      <PlayListRow
        key={keyOf(first)}
        picture={
          <>
            <SenderMark chat={first.chat} />
            {state.isUnread(group) && <i class={styles.unread} role="img" aria-label="未读" />}
          </>
        }
        createdAt={first.chat.createdAt}
        isCurrent={index === state.currentGroupIndex}
        onTap={() => onPlay(first)}
      >
        {state.summaryOf(group)}
      </PlayListRow>
    )
  })
}

function SenderMark({ chat: { chatType, sender } }: { chat: Chat }) {
  if (chatType === ChatType.System) return <SystemBadge />
  if (isGroupNotice(chatType)) return <GroupBadge />
  return (
    <Header avatar={sender?.avatarThumbnail ?? ''} size={40} onTap={sender && (() => openProfile(sender))} />
  )
}

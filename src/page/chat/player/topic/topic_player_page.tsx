import { Component } from 'preact'
import { useRef, useState } from 'preact/hooks'
import type { SimpleUser } from '../../../../model/user'
import { page } from '../../../../navigation/page_state'
import { showToast } from '../../../../utils/message'
import { Header } from '../../../../widget/avatars/header'
import { NoticeLine } from '../../../../widget/chat/notice_line'
import { person } from '../../../../widget/chat/notice_lines'
import { CustomIcon } from '../../../../widget/icons/custom_icon'
import { RefreshController } from '../../../../widget/lists/refresh_frame'
import { RefreshLoadingControl } from '../../../../widget/lists/refresh_lists'
import {
  AudioPlayerControl,
  onLight,
  QuoteChip,
  RowHead,
  SpokenLine,
} from '../../../../widget/player/play_item_views'
import type { Player } from '../../../../widget/player/player'
import { CloseButton, SettingsButton } from '../../../../widget/player/player_buttons'
import { usePlayScroll } from '../../../../widget/player/use_play_scroll'
import { TimeLabel } from '../../../../widget/text/time_label'
import { HollowRow, HollowRows } from '../../../../widget/lists/hollow_rows'
import { TopicActionBar } from './topic_action_bar'
import { TopicMark, visibilityOf } from './topic_marks'
import styles from './topic_player_page.module.css'
import { TopicPlayerPageState } from './topic_player_page_state'
import type { TopicRun } from './topic_runs'

interface PartProps {
  state: TopicPlayerPageState
}

export const TopicPlayerPage = page(TopicPlayerPageState, ({ state }) => (
  <div class={styles.backdrop} data-closing={state.player.isClosing}>
    {/* Over the opener's own way back, which can be seen there. */}
    <button class={styles.above} aria-label="返回" onClick={() => state.player.close()} />
    <main class={styles.sheet}>
      <TitleBar state={state} />
      <VoiceList state={state} />
      <TopicActionBar state={state} />
    </main>
  </div>
))

function TitleBar({ state }: PartProps) {
  const visibility = state.isGroup && state.topic && visibilityOf(state.topic)
  return (
    <header class={styles.titleBar}>
      <CloseButton player={state.player} class={styles.close} size={28} />
      <TopicMark size={24} iconWidth={14} />
      <h1>话题模式 {!state.isOnTopicMode && <span>已结束</span>}</h1>
      {visibility && (
        <button class={styles.visibility} onClick={() => void state.editPermission()}>
          <CustomIcon iconType={visibility.icon} iconWidth={14} iconColor="#000" strokeWidth={1.5} />
          <span>{visibility.title}</span>
        </button>
      )}
      <SettingsButton />
    </header>
  )
}

function VoiceList({ state }: PartProps) {
  const { player, chats, topic } = state
  const [controller] = useState(() => new RefreshController())
  const [rows] = useState(() => new HollowRows())
  const column = useRef<HTMLDivElement>(null)
  const scroller = {
    get current() {
      return controller.scroller
    },
  }
  usePlayScroll(player, scroller, column)
  return (
    <section class={`${styles.list} ${onLight}`} aria-label="播放内容">
      <RefreshLoadingControl
        controller={controller}
        headerList={topic?.startUser && <StartUser user={topic.startUser} createdAt={topic.createdAt} />}
        refreshPadding="30px 0 0"
        padding="0 0 var(--run-out)"
        loadingText={chats.noMoreData ? 'Waiting...' : 'Loading...'}
        isWaiting={state.isWaiting}
        isLoading={chats.isLoading}
        noMoreData={state.isComplete}
        // The list begins with the topic's first voice.
        onRefresh={async () => showToast('到顶啦')}
        onLoading={() => state.loadMore()}
      >
        <div ref={column}>
          {player.group?.runs.map(run => (
            <RunView key={run.first.id} player={player} rows={rows} {...run} />
          ))}
        </div>
      </RefreshLoadingControl>
    </section>
  )
}

const Speaker = ({ user }: { user?: SimpleUser }) => (
  <div class={styles.speaker}>
    <Header avatar={user?.avatarThumbnail ?? ''} size={25} borderWidth={2} />
  </div>
)

const StartUser = ({ user, createdAt }: { user: SimpleUser; createdAt: number }) => (
  <div class={`${styles.row} ${styles.start}`}>
    <Speaker user={user} />
    <time>
      <TimeLabel at={createdAt} />
    </time>
    <p>
      <NoticeLine runs={[person(user), '发起了话题模式']} linkClass={styles.name} />
    </p>
  </div>
)

type RunProps = TopicRun & { player: Player; rows: HollowRows }

/** Drawn again only when it has grown or its speaker has another name. What is played draws itself. */
class RunView extends Component<RunProps> {
  override shouldComponentUpdate({ line, voices }: RunProps) {
    return voices.length !== this.props.voices.length || line?.item.text !== this.props.line?.item.text
  }

  override render({ player, rows, first, line, voices }: RunProps) {
    return (
      <>
        <HollowRow rows={rows} class={styles.row} playKey={line?.item.key}>
          <Speaker user={first.sender} />
          <div class={styles.quote}>
            <QuoteChip />
          </div>
          {line && <SpokenLine player={player} {...line} />}
        </HollowRow>
        {voices.map(({ chat, item }) => (
          <HollowRow key={item.key} rows={rows} class={styles.row} playKey={item.key}>
            <RowHead createdAt={chat.createdAt} />
            <AudioPlayerControl player={player} item={item} />
          </HollowRow>
        ))}
      </>
    )
  }
}

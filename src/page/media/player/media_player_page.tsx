import { MenuSourceType } from '../../../model/enum/edit_menu_type'
import { page } from '../../../navigation/page_state'
import { AudioIconPainter } from '../../../widget/audio/audio_icon_painter'
import { AudioChatButton } from '../../../widget/audio/audio_chat_button'
import { Header } from '../../../widget/avatars/header'
import { DetailInfo } from '../../../widget/chat/chat_item_detail_info'
import { CustomIcon } from '../../../widget/icons/custom_icon'
import { IconType } from '../../../widget/icons/icon_type'
import { leftBelow } from '../../../widget/lists/use_near_end'
import { openProfile } from '../../../widget/people/open_profile'
import { MediaStrip } from '../../../widget/player/media_strip'
import {
  AudioPlayerControl,
  QuoteChip,
  RowHead,
  SpokenLine,
  TtsUnderlineTextView,
} from '../../../widget/player/play_item_views'
import type { Player } from '../../../widget/player/player'
import { PlayerFrame } from '../../../widget/player/player_frame'
import { Spinner } from '../../../widget/waiting/spinner'
import { MentionText } from '../../../widget/text/mention_text'
import { LikeUsersContainer } from '../like_users_container'
import styles from './media_player.module.css'
import { MediaPlayerPageState } from './media_player_page_state'
import { PlayerTitle } from './player_title'
import type { CommentRun, PostGroup, Saying } from './post_items'
import { newer, older } from './post_window'

export const MediaPlayerPage = page(MediaPlayerPageState, ({ state }) => {
  const { player, media, comments } = state
  return (
    <PlayerFrame
      player={player}
      avatar={media.user.avatarThumbnail}
      title={<PlayerTitle isFromFriend={state.args.isFromFriend} author={media.user} />}
      info={
        <>
          <DetailInfo subject={{ menuSource: MenuSourceType.MediaContent, media }} />
          <AudioChatButton
            ownerId={media.id}
            sourceTag="MediaPlayer"
            isOnDark
            label="评论和点赞"
            onTap={() => void state.showSendActionWidget()}
          />
        </>
      }
      hasPrevious={state.canSkip(newer)}
      hasNext={state.canSkip(older)}
      onList={() => void state.toList()}
      onScroll={list => {
        if (leftBelow(list) < list.clientHeight) void comments?.loadMore()
      }}
    >
      {player.group && <PostView player={player} group={player.group} isLoading={!!comments?.isLoading} />}
    </PlayerFrame>
  )
})

const onChip = { iconColor: '#000', strokeWidth: 1.4 }

function PostView({ player, group, isLoading }: { player: Player; group: PostGroup; isLoading: boolean }) {
  const { media, brief, saying, strip, likers, runs } = group
  return (
    <div class={styles.column}>
      <SpokenLine player={player} {...brief} />
      <QuoteChip>
        <CustomIcon
          {...onChip}
          iconType={IconType.WLog}
          iconWidth={18}
          color2="#000"
          color3="var(--accent)"
        />
      </QuoteChip>
      <SayingView player={player} {...saying} />
      {strip && <MediaStrip player={player} item={strip} isSquare />}
      {likers && (
        <>
          <QuoteChip>
            <CustomIcon {...onChip} iconType={IconType.Heart} iconWidth={13} />
          </QuoteChip>
          <SpokenLine player={player} {...likers} />
          <LikeUsersContainer media={media} hasHeart={false} />
        </>
      )}
      {runs.length > 0 && (
        <>
          <QuoteChip>
            <AudioIconPainter color="#000" width={13} />
          </QuoteChip>
          {runs.map(run => (
            <CommentRunView key={run.brief.item.key} player={player} {...run} />
          ))}
          {isLoading && (
            <span class={styles.loading}>
              <Spinner size={15} color="#ffffffb3" track="#fff3" />
            </span>
          )}
        </>
      )}
    </div>
  )
}

const SayingView = ({ player, source, voice, text }: Saying & { player: Player }) => (
  <>
    {voice && <AudioPlayerControl player={player} item={voice} />}
    {text && (
      <TtsUnderlineTextView player={player} item={text}>
        <MentionText text={source.content} atUserMap={source.getAtUserMap()} look="green" />
      </TtsUnderlineTextView>
    )}
  </>
)

function CommentRunView({ player, brief, comments }: CommentRun & { player: Player }) {
  const sender = comments[0]!.source.sender!
  return (
    <div class={styles.run}>
      <Header avatar={sender.avatarThumbnail} size={25} onTap={() => openProfile(sender)} />
      <div class={styles.column}>
        <QuoteChip />
        <SpokenLine player={player} {...brief} />
        {comments.map((comment, index) => (
          <div key={comment.source.id}>
            <RowHead number={index + 1} createdAt={comment.source.createdAt} />
            <SayingView player={player} {...comment} />
          </div>
        ))}
      </div>
    </div>
  )
}

import { useLayoutEffect } from 'preact/hooks'
import type { Media } from '../../../model/chat'
import { ObjectType } from '../../../model/enum/enums'
import { AudioChatButton } from '../../../widget/audio/audio_chat_button'
import { Header } from '../../../widget/avatars/header'
import { openProfile } from '../../../widget/people/open_profile'
import { WithUserStatus } from '../../../widget/status/user_status_banner'
import { RemarkText } from '../../../widget/text/remark_text'
import { AgeLabel, TimeLabel } from '../../../widget/text/time_label'
import { AsrContentItem } from '../../../widget/text/whole_texts'
import { MediaPermissionItem } from '../../../widget/media_permission_item'
import { useRedraw } from '../../../widget/use_event'
import { LikeUsersContainer } from '../like_users_container'
import { openVisibility } from '../post_menu'
import type { PostState } from '../post_state'
import { LikeMarker, TextBubble, VoiceBubble } from './bubbles'
import {
  showAlbumMenus,
  showAudioMenus,
  showContentMenus,
  showSendActionWidget,
  showVideoMenus,
} from './card_menus'
import { ChatsContainer } from './chats_container'
import { MediaAlbumItem } from './media_album_item'
import styles from './media_item.module.css'
import { MediaVideoPlayerView } from './media_video_player_view'
import type { PostScreen } from './post_screen'

/** In characters. */
const shownLength = 30

/** Draws the component again whenever the post changes. */
export function useWatchedPost(post: PostState) {
  const redraw = useRedraw()
  useLayoutEffect(() => post.watch(redraw), [post])
}

const Author = ({ media, hasTime }: { media: Media; hasTime: boolean }) => (
  <div class={styles.author}>
    <WithUserStatus user={media.user} side={16}>
      <Header avatar={media.user.avatarThumbnail} size={35} onTap={() => openProfile(media.user)} />
    </WithUserStatus>
    <div class={styles.name}>
      <RemarkText user={media.user} />
      {hasTime && (
        <time>
          <TimeLabel at={media.createdAt} />
        </time>
      )}
    </div>
    {media.user.isLoginUser && (
      <MediaPermissionItem value={media.permissionType} onTap={() => openVisibility(media)} />
    )}
  </div>
)

interface MediaItemProps {
  post: PostState
  screen: PostScreen
  /** The picture that is shown first. */
  albumIndex?: number
}

/** One post with its likers and comments, in the feed and on its own page. Whoever shows it watches the post. */
export function MediaItem({ post, screen, albumIndex = 0 }: MediaItemProps) {
  const { media } = post
  const { id, audio, video, albumPaths } = media
  const { sourceTag, isDetail } = screen
  const isOwn = media.user.isLoginUser
  // A comment more or less moves the videos below.
  useLayoutEffect(() => screen.videos.check())
  return (
    <article class={styles.card} aria-label={`${media.user.displayName}的动态`}>
      {!isDetail && (
        <time class={styles.age}>
          <AgeLabel at={media.createdAt} />
        </time>
      )}
      <Author media={media} hasTime={isDetail} />
      {audio && (
        <div class={styles.voice}>
          <div class={styles.line}>
            <VoiceBubble
              audio={audio}
              playId={`${id}MediaAudio${sourceTag}`}
              isOwn={isOwn}
              onMenu={held => showAudioMenus(media, held)}
            />
            <LikeMarker
              objectId={id}
              objectType={ObjectType.MediaAudio}
              isOwn={isOwn}
              likeCount={media.audioLikeCount}
            />
          </div>
          <AsrContentItem text={audio.asrContent} atUserMap={media.getAtUserMap()} />
        </div>
      )}
      {media.content && (
        <div class={`${styles.line} ${styles.text}`}>
          <TextBubble
            of={media}
            maxLength={shownLength}
            isOwn={isOwn}
            onMenu={held => showContentMenus(media, held)}
          />
          <LikeMarker
            objectId={id}
            objectType={ObjectType.MediaContent}
            isOwn={isOwn}
            likeCount={media.contentLikeCount}
          />
        </div>
      )}
      {video && (
        <MediaVideoPlayerView
          vid={`${id}MediaVideo${sourceTag}`}
          video={video}
          screen={screen}
          onLongPress={held => void showVideoMenus(media, held)}
        />
      )}
      {albumPaths.length > 0 && (
        <MediaAlbumItem
          index={albumIndex}
          urls={albumPaths.map(({ largePath }) => largePath)}
          onLongPress={(index, held) => void showAlbumMenus(media, index, held)}
        />
      )}
      <div class={styles.likes}>
        <LikeUsersContainer media={media} />
        {!isDetail && (
          <span class={styles.action}>
            <AudioChatButton
              ownerId={id}
              sourceTag={sourceTag}
              label="评论和点赞"
              onTap={() => void showSendActionWidget(post)}
            />
          </span>
        )}
      </div>
      <ChatsContainer post={post} sourceTag={sourceTag} />
    </article>
  )
}

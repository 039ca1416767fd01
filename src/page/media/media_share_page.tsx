import { silently } from '../../answers/look_up'
import type { Audio } from '../../model/audio'
import type { AlbumPath, Media } from '../../model/chat'
import type { Video } from '../../model/video'
import { page, PageState, state } from '../../navigation/page_state'
import type { ArgsOf } from '../../navigation/route_types'
import { HttpApi } from '../../net/http_api'
import { audioTime, formatDuration } from '../../utils/duration_labels'
import { AudioIconPainter } from '../../widget/audio/audio_icon_painter'
import { voiceWidth } from '../../widget/audio/voice_look'
import { Header } from '../../widget/avatars/header'
import { CardFooter } from '../../widget/cards/card_marks'
import { ShareCard } from '../../widget/cards/share_card'
import { Glyph } from '../../widget/icons/glyph'
import { openProfile } from '../../widget/people/open_profile'
import { CachedImage } from '../../widget/pictures/cached_image'
import { type AtUserMap, MentionText } from '../../widget/text/mention_text'
import { nothingRecognised } from '../../widget/text/whole_texts'
import styles from './media_share_page.module.css'

class MediaSharePageState extends PageState<ArgsOf<'/mediaShare'>> {
  @state accessor shareUrl = ''

  override initState() {
    const { id: mediaId } = this.args.media
    void this.learn(HttpApi.getMediaShareUrl, { mediaId }, ({ url }) => (this.shareUrl = url), silently)
  }
}

// The card leaves the phone: it calls everybody by their own names, never by the user's remarks.

const Author = ({ media: { user } }: { media: Media }) => (
  <div class={styles.author}>
    <Header avatar={user.avatarThumbnail} size={45} onTap={() => openProfile(user)} />
    <span>{user.name}</span>
  </div>
)

function VoiceBlock({ audio: { duration, asrContent }, atUserMap }: { audio: Audio; atUserMap: AtUserMap }) {
  const seconds = audioTime(duration)
  return (
    <div>
      <div class={styles.voice} style={{ width: `${voiceWidth(seconds)}px` }}>
        <AudioIconPainter color="#000" width={18} />
        {seconds}"
      </div>
      <p class={styles.transcript} data-empty={!asrContent}>
        <MentionText text={asrContent || nothingRecognised} atUserMap={atUserMap} hasRemarks={false} />
      </p>
    </div>
  )
}

const VideoBlock = ({ video }: { video: Video }) => (
  <div class={styles.picture} style={{ aspectRatio: `${video.width / video.height || 1}` }}>
    <CachedImage url={video.coverLargePath} />
    <span class={styles.play}>
      <Glyph name="play" size={30} color="#fff" />
    </span>
    <span class={styles.duration}>{formatDuration(video.duration)}</span>
  </div>
)

const AlbumBlock = ({ albumPaths: [first, ...others] }: { albumPaths: AlbumPath[] }) =>
  first ? (
    <div class={styles.picture}>
      <CachedImage url={first.largePath} />
      <div class={styles.thumbnails}>
        {others.map(({ largePath }, at) => (
          <span key={at}>
            <CachedImage url={largePath} />
          </span>
        ))}
      </div>
    </div>
  ) : null

/** A post as a picture, with a code that leads to it. */
export const MediaSharePage = page(MediaSharePageState, ({ state }) => {
  const { media } = state.args
  return (
    <ShareCard title="分享动态" width={320} onBack={() => state.pop()}>
      <div class={styles.card}>
        <Author media={media} />
        {media.audio && <VoiceBlock audio={media.audio} atUserMap={media.getAtUserMap()} />}
        {media.video && <VideoBlock video={media.video} />}
        <AlbumBlock albumPaths={media.albumPaths} />
        <CardFooter caption="扫描二维码查看动态" url={state.shareUrl} />
      </div>
    </ShareCard>
  )
})

import type { ComponentChildren } from 'preact'
import type { Audio } from '../../../model/audio'
import type { User } from '../../../model/user'
import { appNavigator } from '../../../navigation/navigator'
import { audioTime } from '../../../utils/duration_labels'
import { AudioChatControl } from '../../../widget/audio/audio_chat_control'
import { AudioIconPainter } from '../../../widget/audio/audio_icon_painter'
import { Header } from '../../../widget/avatars/header'
import { AsrContentItem, EllipsisText } from '../../../widget/text/whole_texts'
import { Thumbnail } from '../../../widget/pictures/thumbnail'
import type { Collected } from './collected'
import styles from './collected_view.module.css'

const openPost = (mediaId: string) => appNavigator.push('/mediaDetail', { mediaId, albumIndex: 0 })
const openText = (text: string) => appNavigator.push('/text', { title: '', text, atUserMap: new Map() })

/** A collected object in small. A tap opens it, or plays it. */
export function CollectedView({ collected: it }: { collected: Collected }) {
  switch (it.kind) {
    case 'postCover':
      return <Square url={it.cover} label="动态" open={() => openPost(it.mediaId)} />
    case 'postVoice':
      return <PostVoice audio={it.audio} open={() => openPost(it.mediaId)} />
    case 'postText':
      return <TextBox text={it.text} open={() => openPost(it.mediaId)} />
    case 'text':
      return <TextBox text={it.text} open={() => openText(it.text)} />
    case 'chatText':
      return (
        <Opener class={styles.chatText} open={() => openText(it.text)}>
          <EllipsisText text={it.text} maxLines={1} />
        </Opener>
      )
    case 'picture': {
      const { largePath, thumbnailPath } = it.image
      const open = () => appNavigator.push('/imageDetail', { largePath, thumbnailPath, isLocal: false })
      return <Square url={thumbnailPath} label="图片" open={open} />
    }
    case 'video': {
      const { video } = it
      const open = () => appNavigator.push('/videoDetail', { vid: `${video.id}CollectionVideo`, video })
      return <Square url={video.coverLargePath} label="视频" isVideo open={open} />
    }
    case 'voice':
      return <Voice audio={it.audio} />
    case 'user':
      return <UserCard user={it.user} />
    case 'unknown':
      return null
  }
}

interface Opens {
  open: () => Promise<unknown>
}

const Opener = (props: Opens & { class?: string; label?: string; children: ComponentChildren }) => (
  <button class={props.class} aria-label={props.label} onClick={() => void props.open()}>
    {props.children}
  </button>
)

const Square = ({ url, isVideo, ...opener }: Opens & { url: string; label: string; isVideo?: boolean }) => (
  <Opener class={styles.square} {...opener}>
    <Thumbnail url={url} side={80} radius={8} isVideo={isVideo} />
  </Opener>
)

const TextBox = ({ text, open }: Opens & { text: string }) => (
  <Opener class={styles.text} open={open}>
    <EllipsisText text={text} maxLines={5} maxLength={40} />
  </Opener>
)

const Voice = ({ audio }: { audio: Audio }) => (
  <>
    <AudioChatControl
      audioId={`${audio.id}CollectionAudio`}
      audio={audio}
      isSender={false}
      colors={[]}
      widthByDuration
    />
    <AsrContentItem text={audio.asrContent} />
  </>
)

function PostVoice({ audio, open }: Opens & { audio: Audio }) {
  const seconds = audioTime(audio.duration)
  return (
    <Opener class={styles.square} label={`语音动态，${seconds}秒`} open={open}>
      <span class={styles.postVoice} style={{ minWidth: `${70 + 3 * seconds}px` }}>
        <i>
          <AudioIconPainter color="#000" width={12} />
        </i>
        {seconds}"
      </span>
    </Opener>
  )
}

const UserCard = ({ user }: { user: User }) => (
  <Opener class={styles.card} open={() => appNavigator.push('/user_profile', { user })}>
    <Header avatar={user.avatarThumbnail} size={50} />
    <span>
      <b>{user.name}</b>
      <small>zelmar号:{user.uid}</small>
    </span>
    <small>用户名片</small>
  </Opener>
)

import type { ChatRow } from '../../cache/conversations/chat_rows'
import { eventBus } from '../../eventbus/event_bus'
import { ChatEvent, ChatRemoveEvent } from '../../eventbus/events'
import { ChatDataState } from '../../model/chat_data'
import { appNavigator } from '../../navigation/navigator'
import { type AnyPageState, page, PageState } from '../../navigation/page_state'
import { routeKinds } from '../../navigation/route_kinds'
import { pause } from '../../utils/pause'
import { AudioChatControl } from '../audio/audio_chat_control'
import { ownColors } from '../audio/voice_look'
import { Header } from '../avatars/header'
import { FailedMark } from '../chat/chat_bubbles'
import { voicePlayId } from '../chat/chat_kinds'
import { PlayBadge } from '../chat/chat_picture'
import { CachedImage } from '../pictures/cached_image'
import { AsrContentItem } from '../text/whole_texts'
import styles from './send_audio_dialog.module.css'

/** In milliseconds: until the composer has gone, and the card's whole life as in its styles. */
const delay = 300
const lifetime = 2500

interface SendAudioArgs {
  chatData: ChatRow
  bubbleColors: string[]
}

class SendAudioDialogState extends PageState<SendAudioArgs> {
  override initState() {
    this.setTimer(lifetime, () => this.pop())
    this.listen(ChatEvent, () => this.redraw())
  }
}

function Content({ chatData: { chat, state }, bubbleColors }: SendAudioArgs) {
  const { id, audio, image, video } = chat
  if (audio) {
    return (
      <>
        <div class={styles.voice}>
          {state === ChatDataState.Failed && <FailedMark size={20} />}
          <AudioChatControl
            audioId={voicePlayId(id)}
            audio={audio}
            isSender
            colors={bubbleColors}
            borderRadius="20px"
            widthByDuration
            onDeleted={() => eventBus.fire(new ChatRemoveEvent(id, chat))}
          />
        </div>
        <AsrContentItem text={audio.asrContent} atUserMap={chat.getAtUserMap()} />
      </>
    )
  }
  return (
    <span class={styles.picture}>
      {/* Not the thumbnail: that is deleted as soon as the picture has been sent. */}
      <CachedImage url={image?.mediumPath ?? video?.coverLargePath ?? ''} alt={video ? '视频' : '图片'} />
      {video && <PlayBadge size={25} />}
    </span>
  )
}

const SendAudioDialog = page(SendAudioDialogState, ({ state: { args } }) => (
  <div
    class={styles.card}
    role="dialog"
    aria-label="发出的消息"
    data-failed={args.chatData.state === ChatDataState.Failed}
  >
    <div class={styles.content}>
      <Content {...args} />
    </div>
    <Header avatar={args.chatData.chat.sender?.avatarThumbnail ?? ''} size={37.5} />
  </div>
))

/**
 * Confirms a message that is being sent from a player, unless the user has gone elsewhere. A failure is shown when
 * it's set on the row and told by a `ChatEvent`. Done when the card has gone.
 */
export async function showSendAudioDialog(
  screen: AnyPageState,
  chatData: ChatRow,
  bubbleColors: string[] = ownColors,
) {
  await pause(delay)
  if (appNavigator.open.findLast(({ name }) => name)?.state !== screen) return
  await appNavigator.show(SendAudioDialog, { chatData, bubbleColors }, routeKinds.instantDialog)
}

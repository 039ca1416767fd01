import type { ComponentChildren } from 'preact'
import { useId, useLayoutEffect } from 'preact/hooks'
import { DeleteMediaEvent, NewWithdrawChatEvent } from '../../eventbus/events'
import { OSSPutType } from '../../model/enum/enums'
import type { SimpleUser } from '../../model/user'
import type { Voice } from '../../model/voice'
import { appNavigator } from '../../navigation/navigator'
import { type AnyPageState, page, PageState } from '../../navigation/page_state'
import { routeKinds } from '../../navigation/route_kinds'
import { DirectoryInfo } from '../../utils/directory_info'
import { Header } from '../../widget/avatars/header'
import { ActionButton, VoiceRecorder } from '../../widget/chat/action_pill'
import { draftFor, type SpeechDraft } from '../../widget/chat/speech_draft'
import { writeVoice } from '../../widget/chat/tts_sender_dialog'
import { Glyph } from '../../widget/icons/glyph'
import { IconType } from '../../widget/icons/icon_type'
import { openProfile } from '../../widget/people/open_profile'
import { useRedraw } from '../../widget/use_event'
import styles from './action_dialogs.module.css'
import { postCollection, postLike, watchPostMarks } from './post_marks'

interface VoiceSender {
  /** Answers whether the voice was taken. A recorded one may come when its bar has gone. */
  send: (voice: Voice) => Promise<boolean>
}

interface ComposerProps extends VoiceSender {
  /** Where a voice waits that nobody has taken. */
  draft: SpeechDraft
}

interface RecordingHost {
  /** True once the phone records, false when the button can be used again. */
  onRecording?: (isRecording: boolean) => void
}

const Recorder = ({ draft, send, onRecording }: ComposerProps & RecordingHost) => (
  <VoiceRecorder
    path={`${DirectoryInfo.mediaChatPath}/pcm`}
    ossPutType={OSSPutType.MediaChatWithAudio}
    onVoice={voice => void draft.sendVoiceOrKeep(voice, send)}
    onRecording={onRecording}
  />
)

const AIVoiceButton = ({ draft, send }: ComposerProps) => (
  <ActionButton
    icon={IconType.Keyboard}
    label="输入文字生成AI语音"
    onTap={() => void writeVoice({ draft, isAtFriends: true }, send)}
  />
)

/** A sheet has done its work when there is a voice to send. */
const closing = (sheet: AnyPageState, send: VoiceSender['send']) => (voice: Voice) => {
  sheet.pop()
  return send(voice)
}

interface MarkButtonProps {
  mediaId: string
  mark: typeof postLike
  icon: IconType
  /** What a screen reader says while it is off. */
  label: string
  /** What fills it while it is on. */
  colors: [string, string]
}

function MarkButton({ mediaId, mark, icon, label, colors }: MarkButtonProps) {
  const redraw = useRedraw()
  useLayoutEffect(() => watchPostMarks(redraw), [])
  const id = useId()
  const fill = mark.isOn(mediaId) ? `url(#${id})` : undefined
  return (
    <>
      <svg class={styles.paints} aria-hidden="true">
        <linearGradient id={id} x2="1" y2="1">
          <stop stop-color={colors[0]} />
          <stop offset="1" stop-color={colors[1]} />
        </linearGradient>
      </svg>
      <ActionButton
        icon={icon}
        label={fill ? `取消${label}` : label}
        iconColor={fill}
        color2={fill}
        onTap={() => void mark.toggle(mediaId)}
      />
    </>
  )
}

const Bar = ({ label, children }: { label: string; children: ComponentChildren }) => (
  <div class={styles.bar} role="toolbar" aria-label={label}>
    {children}
  </div>
)

interface SendActionBarProps extends VoiceSender, RecordingHost {
  mediaId: string
  onClickMenu: () => void
}

/** Lies at the foot of the screen. It likes and collects the post by itself; a voice is for its host to send. */
export const SendActionBar = ({ mediaId, send, onRecording, onClickMenu }: SendActionBarProps) => (
  <Bar label="动态操作">
    <MarkButton
      mediaId={mediaId}
      mark={postCollection}
      icon={IconType.Star}
      label="收藏"
      colors={['#ff9f1c', '#ffde15']}
    />
    <AIVoiceButton draft={draftFor('post', mediaId)} send={send} />
    <Recorder draft={draftFor('post', mediaId)} send={send} onRecording={onRecording} />
    <MarkButton
      mediaId={mediaId}
      mark={postLike}
      icon={IconType.Heart}
      label="点赞"
      colors={['#f82045', '#ff7eb3']}
    />
    <ActionButton icon={IconType.More} label="更多" onTap={onClickMenu} />
  </Bar>
)

interface PostSheetArgs extends VoiceSender {
  mediaId: string
}

/** Closes when its post is deleted, or it would seem to belong to the next one. */
abstract class PostSheetState<Args extends PostSheetArgs, Result = void> extends PageState<Args, Result> {
  override initState() {
    this.listen(DeleteMediaEvent, ({ mediaId }) => mediaId === this.args.mediaId && this.pop())
  }
}

class SendActionDialogState extends PostSheetState<PostSheetArgs, 'more'> {}

const SendActionDialog = page(SendActionDialogState, ({ state }) => (
  <SendActionBar
    mediaId={state.args.mediaId}
    send={closing(state, state.args.send)}
    onClickMenu={() => state.pop('more')}
  />
))

interface ReplyArgs extends PostSheetArgs {
  chatId: string
  replyUser: SimpleUser
}

class ReplyActionDialogState extends PostSheetState<ReplyArgs> {
  override initState() {
    super.initState()
    this.listen(NewWithdrawChatEvent, ({ chatIds }) => chatIds.includes(this.args.chatId) && this.pop())
  }
}

const ReplyActionDialog = page(ReplyActionDialogState, ({ state }) => (
  <Bar label="回复评论">
    <span class={styles.half}>
      <AIVoiceButton draft={draftFor('comment', state.args.chatId)} send={closing(state, state.args.send)} />
    </span>
    <Recorder draft={draftFor('comment', state.args.chatId)} send={closing(state, state.args.send)} />
    <span class={styles.half}>
      回复
      <Glyph name="play" size={18} />
      <Header
        avatar={state.args.replyUser.avatarThumbnail}
        size={25}
        label={state.args.replyUser.displayName}
        onTap={() => openProfile(state.args.replyUser)}
      />
    </span>
  </Bar>
))

/** The bar of a post as a sheet. It closes with the wish for the menu, or with nothing. */
export const showSendActionDialog = (mediaId: string, send: VoiceSender['send']) =>
  appNavigator.show(SendActionDialog, { mediaId, send }, routeKinds.actionSheet)

export const showReplyActionDialog = (comment: ReplyArgs) =>
  appNavigator.show(ReplyActionDialog, comment, routeKinds.actionSheet)

import { useMemo } from 'preact/hooks'
import type { AISpeaker } from '../../model/ai_speaker'
import { AudioType } from '../../model/enum/enums'
import type { Voice } from '../../model/voice'
import { appNavigator } from '../../navigation/navigator'
import { page } from '../../navigation/page_state'
import { AudioChatControl } from '../audio/audio_chat_control'
import { previewColors } from '../audio/voice_look'
import { BottomMenuAction, showBottomMenu } from '../dialogs/bottom_menu'
import { Glyph } from '../icons/glyph'
import { LoadingView } from '../waiting/loading_view'
import { RobotIcon } from '../speaker/robot_icon'
import { EmojiField } from '../text/emoji_field'
import { useOwnState } from '../use_own_state'
import { AISpeakerAudiosSelector } from './ai_speaker_audios_selector'
import composer from './composer.module.css'
import { composerRoute } from './composer_route'
import { SpeechDraft } from './speech_draft'
import styles from './tts_sender_dialog.module.css'
import { maxLength, type TtsSenderArgs, TtsSenderDialogState } from './tts_sender_state'

interface Props {
  state: TtsSenderDialogState
}

/** From this length on, the user sees how near the limit is. */
const countedFrom = 180

const Header = ({ state }: Props) => (
  <div class={styles.header}>
    <button class={styles.speaker} onClick={() => void state.chooseSpeaker()}>
      <RobotIcon />
      <span>AI机器人:{state.speaker?.name || '未选择'}</span>
      <Glyph name="chevronRight" size={18} />
    </button>
    <button class={composer.send} data-ready={Boolean(state.preview)} onClick={() => state.confirm()}>
      {state.args.sendText ?? '发送'}
    </button>
  </div>
)

function Preview({ state, voice: { audio, fields } }: Props & { voice: Voice }) {
  async function showMenu() {
    const action = await showBottomMenu([BottomMenuAction.ShareAudio, BottomMenuAction.DownloadAudio])
    if (action === BottomMenuAction.ShareAudio) await state.shareAudio(audio)
    else if (action === BottomMenuAction.DownloadAudio) await state.saveAudio(audio)
  }
  return (
    <div class={styles.preview}>
      <AudioChatControl
        audioId={audio.id + (fields.audioType === AudioType.AIClone ? 'aiCloneAudio' : 'aiCommonAudio')}
        audio={audio}
        isSender
        colors={previewColors}
        borderRadius="20px"
        widthByDuration={false}
      />
      <button class={styles.more} aria-label="更多" onClick={() => void showMenu()}>
        <Glyph name="moreHoriz" size={20} />
      </button>
    </div>
  )
}

/** The text, its speech above it, and the button that leads from the one to the other. */
function Synthesis({ state, autofocus }: Props & { autofocus: boolean }) {
  const { draft, preview, isGenerating } = state
  return (
    <>
      {isGenerating ? (
        <div class={styles.preview}>
          <LoadingView color="var(--accent)" />
        </div>
      ) : (
        preview && <Preview state={state} voice={preview} />
      )}
      <EmojiField
        class={styles.field}
        draft={draft}
        hint="请输入文字，用于生成AI语音..."
        maxLines={5}
        wantsFocus={autofocus && !state.isPicking}
        isDisabled={isGenerating}
        onEdit={(text, caret) => state.edit(text, caret)}
      />
      {draft.text.length >= countedFrom && (
        <p class={styles.counter}>
          <span data-over={draft.text.length > maxLength}>{draft.text.length}</span>/{maxLength}
        </p>
      )}
      <button
        class={styles.convert}
        data-hidden={isGenerating}
        onClick={() => void state.startTextToSpeech()}
      >
        文字转AI语音
      </button>
    </>
  )
}

function Phrases({ state }: Props) {
  const { speaker } = state
  if (!speaker)
    return (
      <div class={styles.empty}>
        <img src="/images/ic_no_data.png" width={50} height={50} alt="" />
        {'选择机器人后\n就可以使用AI常用语啦'}
      </div>
    )
  return (
    <AISpeakerAudiosSelector
      key={state.speakerChanges}
      speaker={speaker}
      onSelect={phrase => state.choosePhrase(speaker, phrase)}
    />
  )
}

const TtsSenderDialog = page(TtsSenderDialogState, ({ state }) => (
  <div class={`${composer.sheet} ${styles.panel}`} role="dialog" aria-label="AI语音">
    <Header state={state} />
    <Synthesis state={state} autofocus />
    <Phrases state={state} />
  </div>
))

/** Lets the user make a voice from a text, or choose a phrase. Gives nothing when he closes it without one. */
export const showTtsSenderDialog = (args: Omit<TtsSenderArgs, 'speaker'>) =>
  appNavigator.show(TtsSenderDialog, args, composerRoute)

/** The same for a voice that goes to somebody at once. `send` answers whether anybody has taken it. */
export async function writeVoice(
  args: Omit<TtsSenderArgs, 'speaker'>,
  send: (voice: Voice) => Promise<boolean>,
) {
  const voice = await showTtsSenderDialog(args)
  if (voice) await args.draft.sendVoiceOrKeep(voice, send)
}

/** The same within a page, to hear how one voice says a text. */
export function TtsTryOut({ speaker }: { speaker: AISpeaker }) {
  const { speakerId } = speaker
  const draft = useMemo(() => new SpeechDraft(), [speakerId])
  const state = useOwnState(TtsSenderDialogState, { draft, speaker }, speakerId)
  return (
    <div class={`${styles.inline} ${styles.panel}`}>
      <Synthesis state={state} autofocus={false} />
    </div>
  )
}

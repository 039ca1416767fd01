import { useState } from 'preact/hooks'
import { PrefsAISpeakerSetting } from '../src/manager/settings/prefs_ai_speaker_setting'
import type { Voice } from '../src/model/voice'
import { DirectoryInfo } from '../src/utils/directory_info'
import { ActionPill } from '../src/widget/chat/action_pill'
import { SpeechDraft } from '../src/widget/chat/speech_draft'
import { writeText } from '../src/widget/chat/text_sender'
import { showTtsSenderDialog, TtsTryOut } from '../src/widget/chat/tts_sender_dialog'
import { IconType } from '../src/widget/icons/icon_type'
import { Openers } from './openers'
import { Shown } from './phone'
import { speaker } from './sandbox_phone'
import { stage } from './stage'

const draft = new SpeechDraft()

function Composers() {
  const [result, setResult] = useState<string | Voice>()
  const takeText = async (text: string) => {
    setResult(text)
    return true
  }
  const openers = {
    textWithoutEmoji: () => writeText({ draft, showEmotionSelector: false }, takeText),
    voiceOfPost: async () =>
      setResult(await showTtsSenderDialog({ draft, sendText: '添加', isAtFriends: true })),
    useSpeaker: () => PrefsAISpeakerSetting.switchAISpeaker(speaker),
  }
  return (
    <div style="display: flex; height: 100%; flex-direction: column; background: var(--ground)">
      <Openers openers={openers} />
      <Shown name="TtsTryOut">
        <div style="margin: 0 15px">
          <TtsTryOut speaker={speaker} />
        </div>
      </Shown>
      <output style="flex: 1; padding: 15px; font: 11px monospace; overflow-wrap: anywhere">
        {JSON.stringify(result)}
      </output>
      <ActionPill
        left={{
          icon: IconType.Text,
          label: '文字',
          onTap: () => void writeText({ draft }, takeText),
        }}
        right={{
          icon: IconType.Keyboard,
          label: 'AI语音',
          onTap: () => void showTtsSenderDialog({ draft }).then(setResult),
        }}
        path={`${DirectoryInfo.normalChatPath}/pcm`}
        onVoice={setResult}
      />
    </div>
  )
}

export default stage(Composers)

import { useState } from 'preact/hooks'
import { forwardAudioEvents } from '../src/manager/audio_events'
import { mqttClient } from '../src/manager/push_client'
import type { Voice } from '../src/model/voice'
import { appNavigator } from '../src/navigation/navigator'
import { page, PageState } from '../src/navigation/page_state'
import { routeKinds } from '../src/navigation/route_kinds'
import { HttpApi } from '../src/net/http_api'
import { routes } from '../src/page/routes'
import { DirectoryInfo } from '../src/utils/directory_info'
import { PrefsAISpeakerSetting } from '../src/utils/prefs_ai_speaker_setting'
import { ActionPill } from '../src/widget/chat/action_pill'
import { showTextSender } from '../src/widget/chat/text_sender'
import { showTtsSenderDialog, TtsTryOut } from '../src/widget/chat/tts_sender_dialog'
import { IconType } from '../src/widget/icons/icon_type'
import { MessageOverlay } from '../src/widget/messages/message_overlay'
import { NavigatorView } from '../src/widget/navigator_view'
import { Openers } from './openers'
import { Phone, Shown } from './phone'
import './sandbox_phone'

mqttClient.disconnect(true)
mqttClient.checkConnect()
forwardAudioEvents()
PrefsAISpeakerSetting.openWakeUpDialog = speakerId => appNavigator.push('/robotWakeUpDialog', { speakerId })

const reply = await HttpApi.getHeadSpeakers()
const speaker = (reply.code === 0 ? reply.officialSpeakers : [])[0]!

function Composers() {
  const [result, setResult] = useState<string | Voice>()
  const openers = {
    textWithoutEmoji: async () => setResult(await showTextSender({ showEmotionSelector: false })),
    voiceOfPost: async () => setResult(await showTtsSenderDialog({ sendText: '添加', isAtFriends: true })),
    useSpeaker: () => PrefsAISpeakerSetting.switchAISpeaker(speaker),
  }
  return (
    <main style="display: flex; height: 100%; flex-direction: column; background: var(--ground)">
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
        left={{ icon: IconType.Text, label: '文字', onTap: () => void showTextSender().then(setResult) }}
        right={{
          icon: IconType.Keyboard,
          label: 'AI语音',
          onTap: () => void showTtsSenderDialog().then(setResult),
        }}
        path={`${DirectoryInfo.normalChatPath}/pcm`}
        onVoice={setResult}
      />
    </main>
  )
}

class ComposersState extends PageState {}
appNavigator.install(routes, '/login')
if (!appNavigator.top)
  void appNavigator.show(
    page(ComposersState, () => <Composers />),
    undefined,
    routeKinds.instant,
  )

export default () => (
  <Phone>
    <NavigatorView navigator={appNavigator} />
    <MessageOverlay />
  </Phone>
)

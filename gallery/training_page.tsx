import { forwardAudioEvents } from '../src/manager/audio_events'
import { mqttClient } from '../src/manager/push_client'
import { appNavigator } from '../src/navigation/navigator'
import { HttpApi } from '../src/net/http_api'
import { routes } from '../src/page/routes'
import { MessageOverlay } from '../src/widget/messages/message_overlay'
import { NavigatorView } from '../src/widget/navigator_view'
import { Openers } from './openers'
import { Phone } from './phone'
import './sandbox_phone'

appNavigator.install(routes, '/login')
mqttClient.disconnect(true)
mqttClient.checkConnect()
forwardAudioEvents()

/** A new voice each time, since a training ends with its start. */
async function trainByTenClips() {
  await HttpApi.createSpeaker()
  const reply = await HttpApi.getUserSpeakers({ page: 1 })
  if (reply.code === 0) await appNavigator.push('/upload_ai_speaker_audios', { speaker: reply.speakers[0]! })
}

const openers = { trainByTenClips, samples: () => appNavigator.push('/ai_speaker_samples') }

/** The screens around the cloning of a voice that no tap reaches. */
export default () => (
  <Phone>
    <Openers openers={openers} />
    <NavigatorView navigator={appNavigator} />
    <MessageOverlay />
  </Phone>
)

import { TestControls } from '../sandbox/test_controls'
import { installPhone } from '../src/channel/phone'
import { openBrowserPhone } from '../src/host/browser/browser_phone'
import { InitManager } from '../src/manager/account/init_manager'
import { signIn } from '../src/manager/account/sign_in'
import { synchronise } from '../src/manager/account/synchronise'
import { mqttClient } from '../src/manager/messages/push_client'
import { PrefsAISpeakerSetting } from '../src/manager/settings/prefs_ai_speaker_setting'
import { forwardAudioEvents } from '../src/manager/sound/audio_events'
import { appNavigator } from '../src/navigation/navigator'
import { HttpApi } from '../src/net/http_api'
import type { Reply } from '../src/net/http_api/endpoint'
import { configuration } from '../src/utils/configuration'

// The real phone, signed in to the gallery's sandbox and connected as at home: import it before anything is drawn.
installPhone(await openBrowserPhone())
await InitManager.init()

/** The reply of a success; a refusal is thrown. */
export async function ask<T extends Reply>(request: Promise<T>): Promise<Extract<T, { code: 0 }>> {
  const reply = await request
  if (reply.code !== 0) throw new Error(`The sandbox has refused: ${reply.code} ${reply.msg}`)
  return reply as Extract<T, { code: 0 }>
}

export const server = new TestControls(configuration.apiOrigin)

const name = '画廊访客'
const { account: email } =
  (await server.people()).find(person => person.name === name) ?? (await server.newUser(name))
await HttpApi.sendLoginEmail({ email })
const { token, user } = await ask(HttpApi.emailLogin({ email, verifyCode: '123456' }))
export const me = user!
await signIn(token, me)

PrefsAISpeakerSetting.openWakeUpDialog = speakerId => appNavigator.push('/robotWakeUpDialog', { speakerId })
forwardAudioEvents()
mqttClient.disconnect(true)
mqttClient.checkConnect()
await synchronise()

/** The friends' newest posts. */
export const medias = (await ask(HttpApi.getFriendMedias())).medias.filter(({ user }) => user.id !== me.id)
export const { friends } = await ask(HttpApi.getFriends())
/** An AI voice that everybody may use. */
export const speaker = (await ask(HttpApi.getHeadSpeakers())).officialSpeakers[0]!

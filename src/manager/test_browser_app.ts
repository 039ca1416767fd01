import { inject } from 'vitest'
import { TestControls } from '../../sandbox/test_controls'
import { installPhone } from '../channel/phone'
import { openBrowserPhone } from '../host/browser/browser_phone'
import { HttpApi } from '../net/http_api'
import { configuration } from '../utils/configuration'
import { DirectoryInfo } from '../utils/directory_info'
import { mqttClient } from './push_client'
import { signIn } from './sign_in'

/** For tests in Chromium: this browser's own phone, with somebody who has signed in to the sandbox. */
export async function startBrowserApp(email: string): Promise<TestControls> {
  installPhone(await openBrowserPhone())
  await DirectoryInfo.init()
  const url = inject('sandbox')
  configuration.apiOrigin = url
  configuration.brokerUrl = `${url.replace('http', 'ws')}/mqtt`
  const reply = await HttpApi.emailLogin({ email, verifyCode: '123456' })
  if (reply.code !== 0) throw new Error(reply.msg)
  await signIn(reply.token, reply.user)
  mqttClient.checkConnect()
  return new TestControls(url)
}

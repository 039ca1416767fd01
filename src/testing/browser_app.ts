import { inject } from 'vitest'
import { TestControls } from '../../sandbox/test_controls'
import { eventBus } from '../eventbus/event_bus'
import { PushConnectedEvent } from '../eventbus/events'
import { installPhone } from '../channel/phone'
import { openBrowserPhone } from '../host/browser/browser_phone'
import { configuration } from '../utils/configuration'
import { DirectoryInfo } from '../utils/directory_info'
import { signInByCode } from './sign_in'

/**
 * For tests in Chromium: this browser's own phone, with somebody who has signed in to the sandbox. His push connection
 * stands, or whatever had failed by then would be asked for again in the middle of the test.
 */
export async function startBrowserApp(email: string): Promise<TestControls> {
  installPhone(await openBrowserPhone())
  await DirectoryInfo.init()
  const url = inject('sandbox')
  configuration.apiOrigin = url
  configuration.brokerUrl = `${url.replace('http', 'ws')}/mqtt`
  const connected = new Promise(resolve => eventBus.on(PushConnectedEvent, resolve))
  await signInByCode(email)
  await connected
  return new TestControls(url)
}

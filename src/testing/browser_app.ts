import { inject } from 'vitest'
import { TestControls } from '../../sandbox/test_controls'
import { installPhone } from '../channel/phone'
import { openBrowserPhone } from '../host/browser/browser_phone'
import { configuration } from '../utils/configuration'
import { DirectoryInfo } from '../utils/directory_info'
import { signInByCode } from './sign_in'

/** For tests in Chromium: this browser's own phone, with somebody who has signed in to the sandbox. */
export async function startBrowserApp(email: string): Promise<TestControls> {
  installPhone(await openBrowserPhone())
  await DirectoryInfo.init()
  const url = inject('sandbox')
  configuration.apiOrigin = url
  configuration.brokerUrl = `${url.replace('http', 'ws')}/mqtt`
  await signInByCode(email)
  return new TestControls(url)
}

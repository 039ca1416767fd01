import { installPhone } from '../src/channel/phone'
import { openBrowserPhone } from '../src/host/browser/browser_phone'
import { signIn } from '../src/manager/sign_in'
import { HttpApi } from '../src/net/http_api'
import { DeviceInfo } from '../src/utils/device_info'
import { DirectoryInfo } from '../src/utils/directory_info'

// The real phone, signed in to the gallery's sandbox: import it before anything is drawn.
installPhone(await openBrowserPhone())
await Promise.all([DeviceInfo.init(), DirectoryInfo.init()])

/** A refusal is the gallery's end. */
async function ask<T>(reply: Promise<T>): Promise<Extract<T, { code: 0 }>> {
  return (await reply) as Extract<T, { code: 0 }>
}

const email = 'gallery@example.com'
await HttpApi.sendLoginEmail({ email })
const { token, user } = await ask(HttpApi.emailLogin({ email, verifyCode: '123456' }))
await signIn(token, user!)

/** What the feed shows to somebody new. */
export const { medias } = await ask(HttpApi.getFriendMedias())
export const { friends } = await ask(HttpApi.getFriends())

import type { User } from '../model/user'
import { HttpApi } from '../net/http_api'
import { mqttClient } from '../manager/messages/push_client'
import { signIn } from '../manager/account/sign_in'
import './later_code'

/** For tests without screens: what the sign-in screen does. */
export async function signInByCode(email: string): Promise<User> {
  const reply = await HttpApi.emailLogin({ email, verifyCode: '123456' })
  if (reply.code !== 0) throw new Error(reply.msg)
  await signIn(reply.token, reply.user)
  mqttClient.disconnect(true)
  mqttClient.checkConnect()
  return reply.user
}

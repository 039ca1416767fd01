import { MQTTMessageType } from '../../src/model/push_message'
import { job, openRoute, Page, Refusal, type Call } from '../api'
import { toPlain } from '../envelope'
import { temporaryUsers } from '../tokens'
import { signIn } from './sign_in'

/** Plays Google and Apple: their accounts, the last of which always fails. */
const accounts = [
  { email: 'xiaoming@example.com', fullName: '小明' },
  { email: 'xiaohong@example.com', fullName: '小红' },
  { email: 'fails@example.com', fullName: '总是失败' },
]
const failing = accounts.at(-1)!.email

/**
 * Opened in a window of its own. The choice goes to the page that opened it, if that is of the `origin` named, as a
 * message {email, fullName, accessToken, identityToken}.
 */
openRoute('/login/choose_account', ({ body }) => {
  const provider = body.text('provider') === 'apple' ? 'Apple' : 'Google'
  const choices = accounts.map(
    ({ email, fullName }) =>
      `<button data-email="${email}" data-name="${fullName}"><b>${fullName}</b><br>${email}</button>`,
  )
  return new Page(`<!doctype html><html lang="zh-CN"><meta charset="utf-8">
<meta name="viewport" content="width=device-width"><title>选择 ${provider} 账号</title>
<style>
  body { max-width: 20rem; margin: 3rem auto; font: 1rem system-ui; text-align: center }
  button { width: 100%; margin: .4rem 0; padding: .8rem; border: 0; border-radius: 1rem; background: #f2f2f2; font: inherit }
</style>
<h1>选择 ${provider} 账号</h1>${choices.join('')}
<script>
  const app = new URLSearchParams(location.search).get('origin') ?? location.origin
  for (const button of document.querySelectorAll('button')) button.onclick = () => {
    const { email, name } = button.dataset
    opener?.postMessage({ email, fullName: name, accessToken: email, identityToken: email }, app)
    close()
  }
</script>`)
})

const tell = job('tell of a sign-in', ({ push }, id: string, result: object) =>
  push(id, MQTTMessageType.PushThirdPartLoginToken, result),
)

/** The request is only acknowledged; whether it succeeded arrives by push, where the phone waits for it. */
async function signInElsewhere(call: Omit<Call, 'user'>) {
  const [id, email] = [call.body.text('tempUserId'), call.body.text('identityToken')]
  if (!id || temporaryUsers(call.world).get(id)?.token !== call.body.text('tempToken'))
    throw new Refusal(6005, '登录已过期，请重试')
  const isKnown = accounts.some(account => account.email === email) && email !== failing
  const result = isKnown ? await signIn(call, email, 'email') : { error: '登录失败，请换一种方式登录' }
  call.later(300, tell, id, toPlain({ error: '', ...result }) as object)
}

openRoute('/login/google_login', signInElsewhere)
openRoute('/login/apple_login', signInElsewhere)
openRoute('/login/zelmar_apple_login_callback', () => new Page('<!doctype html><script>close()</script>'))

import { OSSPutType } from '../../src/model/enum/enums'
import { integer, listOf } from '../../src/model/json'
import { noteVisit, openRoute, Refusal, route, welcomes, type Call, type Tools } from '../api'
import { messageFolder, lastingFolder } from '../attachments'
import { rememberDevice } from '../devices'
import { decrypted } from '../envelope'
import { grants, readGrants } from '../grants'
import { addPerson, people, userOf, type Person } from '../people'
import { newToken, renewToken, revokeTokens, temporaryUsers } from '../tokens'

export const verifyCode = '123456'
/** How far a phone's clock may be off, in seconds. */
const clockTolerance = 300

type OpenCall = Omit<Call, 'user'>

openRoute('/login/temp_login', ({ body, world }) => {
  const [id, token] = [body.text('tempUserId'), body.text('tempToken')]
  if (temporaryUsers(world).get(id)?.token === token) return { tempUserId: id, tempToken: token }
  const [tempUserId, tempToken] = [world.newId(), world.newId() + world.newId()]
  temporaryUsers(world).set(tempUserId, { token: tempToken })
  return { tempUserId, tempToken }
})

function sendCode({ body, now }: OpenCall, account: string) {
  const [sentAccount, time] = (decrypted(body.text('data')) ?? '').split('#')
  if (sentAccount !== account || Math.abs(now - Number(time)) > clockTolerance)
    throw new Refusal(6002, '请求已过期，请检查手机时间')
  console.log(`Code for ${account}: ${verifyCode}`)
}

openRoute('/login/send_login_email', call => sendCode(call, call.body.text('email')))
openRoute('/login/send_login_verify_code', call => sendCode(call, call.body.text('phoneNumber')))

openRoute('/login/email_login', call => signInByCode(call, 'email'))
openRoute('/login/login', call => signInByCode(call, 'phoneNumber'))

async function signInByCode(call: OpenCall, by: 'email' | 'phoneNumber') {
  const account = call.body.text(by)
  if (call.body.text('verifyCode') !== verifyCode) throw new Refusal(6003, '验证码错误')
  if (!account) throw new Refusal(6004, '请填写手机号或邮箱')
  return signIn(call, account, by)
}

/**
 * An account that nobody has yet is made on the spot. One phone at a time is signed in: pushes go to the account, so two
 * would take them from each other.
 */
export async function signIn(call: OpenCall, account: string, by: 'email' | 'phoneNumber') {
  const { world, body } = call
  const known = [...people(world).values()].find(person => person[by] === account)
  const person = known ?? (await register(call, { [by]: account }))
  rememberDevice(call, person.id, body)
  revokeTokens(world, person.id)
  return {
    registered: true,
    token: newToken(world, person.id),
    user: userOf(world, person.id),
    invitationCode: { code: '', validDuration: 0 },
  }
}

export async function register(tools: Tools, details: Partial<Person>): Promise<Person> {
  const person = addPerson(tools, {}, details)
  for (const prepare of welcomes) await prepare(tools, person)
  return person
}

route('/user/check', () => {})

route('/user/auto_login', call => {
  noteVisit(call)
  rememberDevice(call, call.user.id, call.body)
  return { token: renewToken(call) }
})

/** What is uploaded as one of these is a message's own. A recording is copied from where it lies. */
const messageTypes: number[] = [OSSPutType.ChatWithVideo, OSSPutType.ChatWithImage]

route('/user/get_publish_permission', ({ body, user, world, now, origin }) => {
  const types = body.read('ossPutTypes', listOf(integer()))
  const [requestId, objectId, secret] = [world.newId(), world.newId(), world.newId() + world.newId()]
  const isForMessage = types.some(type => messageTypes.includes(type))
  const basePath = (isForMessage ? messageFolder : lastingFolder)(user.id, objectId)
  grants(world).set(requestId, {
    userId: user.id,
    types,
    objectId,
    basePath,
    secret,
    isUsed: false,
    createdAt: now,
  })
  return { basePath, requestId, token: { url: origin, id: requestId, secret } }
})

route('/user/get_resource_permission', ({ user, world, now, origin }) => {
  const [id, secret] = [world.newId(), world.newId() + world.newId()]
  readGrants(world).set(id, { userId: user.id, secret, createdAt: now })
  return { token: { url: origin, id, secret } }
})

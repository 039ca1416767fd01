import { ObjectType } from '../../src/model/enum/enums'
import { LoginRecord } from '../../src/model/login_record'
import { job, route, Refusal, type Call } from '../api'
import { avatarPaths, coverPaths, uploaded } from '../attachments'
import { codeUrl, scannable } from '../codes'
import { greet } from '../demo_greeting'
import { devicesOf } from '../devices'
import { separate } from '../friendships'
import { takeGrant } from '../grants'
import { leaveGroups } from '../group_changes'
import { activeState, closedState, people, personOf, userOf, type Person, type Profile } from '../people'
import { standIns } from '../stand_ins'
import { revokeTokens } from '../tokens'
import { table } from '../world'
import { strangersTo } from './friends'
import { verifyCode } from './sign_in'
import { statuses } from './status'

const mostRecommended = 20
/** In milliseconds: by then the first profile has made way for the list of conversations. */
const greetingDelay = 300

route('/user/get_recommend_users', call => ({
  users: strangersTo(call)
    .filter(({ profile }) => profile.name)
    .slice(0, mostRecommended)
    .map(({ id }) => userOf(call.world, id)),
}))

route('/user/search_user', ({ body, world }) => {
  const key = body.text('key').trim()
  const found = [...people(world).values()].filter(
    ({ profile, phoneNumber, email }) =>
      key &&
      profile.state === activeState &&
      (profile.name.includes(key) || [profile.uid, phoneNumber, email].includes(key)),
  )
  return { users: found.map(({ id }) => userOf(world, id)) }
})

route('/user/user_profile_url', call => codeUrl(call, ObjectType.User, call.body.text('userId')))
scannable(ObjectType.User, ({ world }, { objectId }) => userOf(world, objectId))

// The account itself

route('/user/get_user_login_info', ({ user: { email, phoneNumber } }) => ({ email, phoneNumber }))

route('/user/get_latest_login_records', call => ({
  records: [...devicesOf(call, call.user.id).values()]
    .sort((one, other) => other.loginTime - one.loginTime)
    .map(device => LoginRecord.of(device)),
}))
route('/user/delete_login_record', call => {
  devicesOf(call, call.user.id).delete(call.body.text('uuid'))
})

/** The fields of the two screens that change a number take four characters. */
const numberChangeCode = '1234'

function checkCode({ body }: Call, code: string) {
  if (body.text('verifyCode') !== code) throw new Refusal(6003, '验证码错误')
}

/** An account with an address, too, gets two codes to delete it. */
const phoneCode = ({ email }: Person) => (email ? '654321' : verifyCode)

const sendCode = (to: string, code: string) => console.log(`Code for ${to}: ${code}`)
route('/user/send_logout_verify_code', ({ user }) => sendCode(user.phoneNumber, phoneCode(user)))
route('/user/send_logout_email', ({ user }) => sendCode(user.email, verifyCode))
route('/user/send_verify_change_phone_number_code', ({ user }) =>
  sendCode(user.phoneNumber || user.email, numberChangeCode),
)

/** User id to the change of number that is under way. */
const numberChanges = table<{ requestId: string; phoneNumber: string }>('numberChanges')

route('/user/verify_change_phone_number', call => {
  checkCode(call, numberChangeCode)
  const requestId = call.world.newId()
  numberChanges(call.world).set(call.user.id, { requestId, phoneNumber: '' })
  return { requestId }
})

route('/user/send_change_phone_number_code', call => {
  const { user, body, world } = call
  const [change, phoneNumber] = [numberChanges(world).get(user.id), body.text('phoneNumber')]
  if (!change || change.requestId !== body.text('requestId'))
    throw new Refusal(6060, '验证已失效，请重新验证')
  if ([...people(world).values()].some(person => person.phoneNumber === phoneNumber))
    throw new Refusal(6061, '该手机号已被使用')
  change.phoneNumber = phoneNumber
  sendCode(phoneNumber, numberChangeCode)
})

route('/user/change_phone_number', call => {
  const { user, body, world } = call
  checkCode(call, numberChangeCode)
  const phoneNumber = body.text('phoneNumber')
  if (!phoneNumber || numberChanges(world).get(user.id)?.phoneNumber !== phoneNumber)
    throw new Refusal(6060, '验证已失效，请重新验证')
  numberChanges(world).delete(user.id)
  user.phoneNumber = phoneNumber
  return { user: userOf(world, user.id) }
})

/** What a closed account has told of itself. */
const forgotten = {
  uid: '',
  description: '',
  gender: 0,
  birthday: 0,
  area: '',
  district: '',
  coverThumbnail: '',
  coverMedium: '',
  coverLarge: '',
} satisfies Partial<Profile>

function deleteAccount(call: Call) {
  const { user, world } = call
  user.email = user.phoneNumber = ''
  // Others find a name and a picture, and nothing else. First, so that the posts leave the friends' phones, too.
  Object.assign(user.profile, { ...forgotten, state: closedState })
  standIns(world).delete(user.id)
  statuses(world).delete(user.id)
  for (const id of user.friendIds) separate(call, personOf(world, id), user)
  leaveGroups(call, user.id)
  revokeTokens(world, user.id)
}

route('/user/logout_email_user_account', call => {
  checkCode(call, verifyCode)
  deleteAccount(call)
})
route('/user/logout_user_account', call => {
  checkCode(call, phoneCode(call.user))
  deleteAccount(call)
})

// The profile

/** Each request sets the fields that `changes` reads from it. */
function profileRoute(path: string, changes: (call: Call) => Partial<Profile>) {
  route(`/user/${path}`, call => {
    Object.assign(call.user.profile, changes(call))
    return { user: userOf(call.world, call.user.id) }
  })
}

const greetByName = job('greet', (tools, userId: string) => greet(tools, personOf(tools.world, userId)))

profileRoute('update_user_name', ({ body, user, later }) => {
  const name = body.text('name').trim()
  if (!name) throw new Refusal(6070, '请填写名字')
  if (!user.profile.name && !user.isDemo) later(greetingDelay, greetByName, user.id)
  return { name }
})
profileRoute('update_user_description', ({ body }) => ({ description: body.text('description') }))
profileRoute('update_user_gender', ({ body }) => ({ gender: body.integer('gender') }))
profileRoute('update_user_birthday', ({ body }) => ({ birthday: body.integer('birthday') }))
profileRoute('update_user_location', ({ body }) => ({
  area: body.text('area'),
  district: body.text('district'),
}))
profileRoute('update_user_uid', ({ body, world, user }) => {
  const uid = body.text('uid')
  if ([...people(world).values()].some(person => person !== user && person.profile.uid === uid))
    throw new Refusal(6071, '该ID已被使用')
  return { uid }
})

function uploadedPicture(call: Call, key: string) {
  const grant = takeGrant(call, call.body.text('requestId'))
  return uploaded(call, grant, call.body.text(key))
}
profileRoute('update_user_avatar', call => avatarPaths(uploadedPicture(call, 'avatar')))
profileRoute('update_user_cover', call => coverPaths(uploadedPicture(call, 'cover')))

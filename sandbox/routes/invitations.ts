import { route } from '../api'
import { table } from '../world'

/** In seconds: the hour that the invitation dialog promises. */
const lifetime = 3600
/** Nothing depends on it; the page only shows how many have come. */
const minLoginUserCount = 1

const invitations = table<{ userId: string; createdAt: number }>('invitations')

route('/login/gen_invitation_code', ({ user, world, now }) => {
  const code = world.newId().slice(0, 6).toUpperCase()
  invitations(world).set(code, { userId: user.id, createdAt: now })
  return { code, minLoginUserCount }
})

// No sign-in page sends a code, so nobody has come by one.
route('/login/invitation_code_state', ({ body, world, now }) => {
  const code = body.text('invitationCode')
  const validDuration = Math.max(0, (invitations(world).get(code)?.createdAt ?? 0) + lifetime - now)
  return { invitationCode: { code, validDuration }, minLoginUserCount, users: [], inviteUsersInfo: [] }
})

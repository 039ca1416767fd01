import type { Call } from './api'
import { table, type World } from './world'

/** The old token goes on working for a moment, since requests under way still carry it. */
const secondsAfterRenewal = 60

interface Token {
  userId: string
  /** In Unix seconds; 0 for as long as the user stays signed in. */
  expires: number
}

const tokens = table<Token>('tokens')

/** Those who haven't signed in, known by a name of their own so that a sign-in elsewhere can reach them. */
export const temporaryUsers = table<{ token: string }>('temporaryUsers')

export function newToken(world: World, userId: string): string {
  const token = world.newId() + world.newId()
  tokens(world).set(token, { userId, expires: 0 })
  return token
}

export function renewToken({
  world,
  token,
  now,
  user,
}: Pick<Call, 'world' | 'token' | 'now' | 'user'>): string {
  const old = tokens(world).get(token)
  if (old) old.expires = now + secondsAfterRenewal
  return newToken(world, user.id)
}

export function revokeTokens(world: World, userId: string) {
  for (const [id, token] of tokens(world)) if (token.userId === userId) tokens(world).delete(id)
}

export const isSignedIn = (world: World, userId: string) =>
  [...tokens(world).values()].some(token => token.userId === userId)

/** Whose token it is: nobody's is the empty text. */
export function ownerOf(world: World, token: string, now: number): string {
  const known = tokens(world).get(token)
  return known && (!known.expires || known.expires >= now) ? known.userId : ''
}

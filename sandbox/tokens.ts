import type { Call } from './api'
import { table, type World } from './world'

/**
 * An old token goes on working for a moment after the first use of the new one, since requests under way still carry it.
 * Before that the phone may never have heard of the new one.
 */
const secondsAfterRenewal = 60

interface Token {
  userId: string
  /** In Unix seconds; 0 for as long as the user stays signed in. */
  expires: number
  /** The old one, until this is first used. */
  replaces?: string
}

const tokens = table<Token>('tokens')

/** Those who haven't signed in, known by a name of their own so that a sign-in elsewhere can reach them. */
export const temporaryUsers = table<{ token: string }>('temporaryUsers')

export function newToken(world: World, userId: string): string {
  const token = world.newId() + world.newId()
  tokens(world).set(token, { userId, expires: 0 })
  return token
}

export function renewToken({ world, token: replaces, user }: Pick<Call, 'world' | 'token' | 'user'>): string {
  const token = newToken(world, user.id)
  tokens(world).get(token)!.replaces = replaces
  return token
}

export function revokeTokens(world: World, userId: string) {
  for (const [id, token] of tokens(world)) if (token.userId === userId) tokens(world).delete(id)
}

/** One that has merely been renewed isn't, though it has expired. */
export const isRevoked = (world: World, token: string) => !tokens(world).has(token)

export const isSignedIn = (world: World, userId: string) =>
  [...tokens(world).values()].some(token => token.userId === userId)

/** Whose token is being used: nobody's is the empty text. */
export function ownerOf(world: World, token: string, now: number): string {
  const known = tokens(world).get(token)
  if (!known || (known.expires && known.expires < now)) return ''
  const old = known.replaces && tokens(world).get(known.replaces)
  if (old) old.expires ||= now + secondsAfterRenewal
  delete known.replaces
  return known.userId
}

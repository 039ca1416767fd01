import { SimpleUser, User } from '../src/model/user'
import { Refusal } from './api'
import { table, type World } from './world'

/** A person's profile as it travels, without what only the app computes. */
export type Profile = Pick<
  User,
  | 'id'
  | 'uid'
  | 'userType'
  | 'name'
  | 'avatarThumbnail'
  | 'avatarMedium'
  | 'avatarLarge'
  | 'coverThumbnail'
  | 'coverMedium'
  | 'coverLarge'
  | 'description'
  | 'gender'
  | 'birthday'
  | 'area'
  | 'district'
  | 'state'
  | 'createdAt'
>

/** An account: its profile, and what only that person and the server know. */
export interface Person {
  id: string
  profile: Profile
  email: string
  phoneNumber: string
  /** Played by the sandbox until somebody signs in as this person. */
  isDemo: boolean
  friendIds: string[]
  /** Changes with every change of `friendIds`. */
  friendsVersion: string
  /** User id to the private name that this person gave. */
  remarks: Map<string, string>
  /** Whether others must ask before they become friends. */
  needVerify: boolean
  blacklist: string[]
}

export const people = table<Person>('people')

export function personOf(world: World, id: string): Person {
  const person = people(world).get(id)
  if (!person) throw new Refusal(6001, '用户不存在')
  return person
}

/** The full profile, as replies carry it. */
export const userOf = (world: World, id: string): User => User.of(personOf(world, id).profile)

/** The summary that travels inside messages, posts and lists. */
export function simpleUserOf(world: World, id: string): SimpleUser {
  const { userType, name, avatarThumbnail } = personOf(world, id).profile
  return SimpleUser.of({ id, userType, name, avatarThumbnail })
}

export const areFriends = (world: World, one: string, other: string) =>
  people(world).get(one)?.friendIds.includes(other) ?? false

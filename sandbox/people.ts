import { User } from '../src/model/user'
import { Refusal, type Tools } from './api'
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
  | 'verificationInfo'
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

/** Answers what people write about the app; phones look it up under this very id. */
export const serviceAccountId = '1000000000'
/** `state` of a profile. */
export const activeState = 1
export const closedState = 2

export const people = table<Person>('people')

/** Registers somebody who has a profile to fill in yet, unless `profile` and `details` say more. */
export function addPerson(
  { world, now }: Pick<Tools, 'world' | 'now'>,
  profile: Partial<Profile>,
  details: Partial<Person> = {},
): Person {
  const id = profile.id ?? world.newId()
  const colour = `0xFF${world.pick(avatarColours)}`
  const person: Person = {
    id,
    profile: {
      id,
      uid: String(10_000_000 + Math.floor(world.random() * 90_000_000)),
      userType: 1,
      name: '',
      avatarThumbnail: colour,
      avatarMedium: colour,
      avatarLarge: colour,
      coverThumbnail: '',
      coverMedium: '',
      coverLarge: '',
      description: '',
      gender: 0,
      birthday: 0,
      area: '',
      district: '',
      state: activeState,
      verificationInfo: '',
      createdAt: now,
      ...profile,
    },
    email: '',
    phoneNumber: '',
    isDemo: false,
    friendIds: [],
    friendsVersion: world.newId(),
    remarks: new Map(),
    needVerify: false,
    blacklist: [],
    ...details,
  }
  people(world).set(id, person)
  return person
}

const avatarColours = ['5B8FF9', '61C9A8', 'F6A04D', 'E86A92', '8E7CC3', '3366CC', '2FA4A9', 'C0825A']

export function personOf(world: World, id: string): Person {
  const person = people(world).get(id)
  if (!person) throw new Refusal(6001, '用户不存在')
  return person
}

/** The full profile, wherever somebody is named: some readers take less of it, and none needs more. */
export const userOf = (world: World, id: string): User => User.of(personOf(world, id).profile)

export const areFriends = (world: World, one: string, other: string) =>
  people(world).get(one)?.friendIds.includes(other) ?? false

/** Whether somebody can still be reached by another: the account is open, and hasn't blocked the other. */
export function isOpenTo(world: World, id: string, otherId: string): boolean {
  const person = people(world).get(id)
  return person?.profile.state === activeState && !person.blacklist.includes(otherId)
}

/** Both list each other from now on. Tells nobody. */
export function connect(world: World, one: Person, other: Person) {
  for (const [person, { id }] of [
    [one, other],
    [other, one],
  ] as const) {
    if (!person.friendIds.includes(id)) person.friendIds.push(id)
    person.friendsVersion = world.newId()
  }
}

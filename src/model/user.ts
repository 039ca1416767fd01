import { account } from './account'
import { anything, type Field, integer, isMap, JsonRecord, listOf, onlyIf, record, text } from './json'

/** Any value that names a person: the remark first, then the chosen name, then a masked id. */
function nameOf({ id, name }: { id: string; name: string }): string {
  return account.userRemarks.get(id) || name || (id ? `用户${id.slice(0, 4)}****${id.slice(-4)}` : '未命名')
}

/** Every other `userType` is a service account. */
const personType = 1

abstract class Person extends JsonRecord {
  id = ''
  userType = personType
  name = ''
  avatarThumbnail = ''

  get remark(): string {
    return account.userRemarks.get(this.id) ?? ''
  }

  /** One of the app's own accounts, such as the one that takes feedback. */
  get isSystemAccount(): boolean {
    return this.userType !== personType
  }

  get isLoginUser(): boolean {
    return account.loginUser !== undefined && account.loginUser.id === this.id
  }

  get displayName(): string {
    return nameOf(this)
  }

  /** As `displayName`, but the signed-in user is called 你. */
  get formatDisplayName(): string {
    return this.isLoginUser ? '你' : this.displayName
  }
}

/** What travels about a person inside messages, posts, groups and lists. */
export class SimpleUser extends Person {
  static override fields = this.table<SimpleUser>({
    id: text(),
    userType: integer(personType),
    name: text(),
    avatarThumbnail: text(),
  })

  static fromUser({ id, userType, name, avatarThumbnail }: User): SimpleUser {
    return SimpleUser.of({ id, userType, name, avatarThumbnail })
  }

  static usersToSimpleUsers(users: User[]): SimpleUser[] {
    return users.map(user => SimpleUser.fromUser(user))
  }
}

const isText = (value: unknown) => typeof value === 'string'

/** Somebody who belongs to a group or to the friends: an odd name or picture takes nobody out of there. */
class Member extends SimpleUser {
  static override fields = this.table<SimpleUser>({
    id: text(),
    userType: onlyIf(Number.isInteger, integer(personType)),
    name: onlyIf(isText, text()),
    avatarThumbnail: onlyIf(isText, text()),
  })
}

/** A list that says who belongs to something. Only who can't be told from others is left out. */
export const members: Field<SimpleUser[]> = {
  ...listOf(record(SimpleUser)),
  read: (value, key) =>
    listOf(anything())
      .read(value, key)
      .filter(entry => isMap(entry) && isText(entry.id))
      .map(entry => Member.fromJson(entry)),
}

/** The `state` of an account that is in normal use. */
export const activeState = 1

/** In seconds. */
const dayLength = 86_400

/** A person's full profile. Avatars and covers are object keys or addresses, or a colour "0xFF" + six digits. */
export class User extends Person {
  uid = ''
  avatarMedium = ''
  avatarLarge = ''
  coverThumbnail = ''
  coverMedium = ''
  coverLarge = ''
  description = ''
  /** 0 not set, 1 male, 2 female, 3 kept private. */
  gender = 0
  birthday = 0
  area = ''
  district = ''
  state = 0
  verificationInfo = ''
  createdAt = 0
  updatedAt = 0
  deletedAt = 0

  static override fields = this.table<User>({
    id: text(),
    uid: text(),
    userType: integer(),
    name: text(),
    avatarThumbnail: text(),
    avatarMedium: text(),
    avatarLarge: text(),
    coverThumbnail: text(),
    coverMedium: text(),
    coverLarge: text(),
    description: text(),
    gender: integer(),
    birthday: integer(),
    area: text(),
    district: text(),
    state: integer(),
    verificationInfo: text(),
    createdAt: integer(),
    updatedAt: integer(),
    deletedAt: integer(),
  })

  static fromSimpleUser({ id, userType, name, avatarThumbnail }: SimpleUser): User {
    const avatars = { avatarThumbnail, avatarMedium: avatarThumbnail, avatarLarge: avatarThumbnail }
    return User.of({ id, userType, name, ...avatars, state: activeState })
  }

  /** True until the person has chosen a name and a picture. */
  get isProfileEmpty(): boolean {
    return !this.name || this.avatarMedium.includes('0xFF')
  }

  get isActive(): boolean {
    return this.state === activeState
  }

  get location(): string {
    return this.area && [this.area, this.district].filter(Boolean).join(' ')
  }

  /**
   * The day of birth, as its midnight here. `birthday` is that of wherever the day was chosen: if it's another time
   * here, the nearest midnight in UTC tells the day.
   */
  get birthDate(): Date | undefined {
    // Those born before 1970 have negative seconds.
    if (!this.birthday) return undefined
    const time = this.birthday * 1000
    if (new Date(time).setHours(0, 0, 0, 0) === time) return new Date(time)
    const day = new Date(Math.round(this.birthday / dayLength) * dayLength * 1000)
    return new Date(day.getUTCFullYear(), day.getUTCMonth(), day.getUTCDate())
  }

  get birthdayText(): string {
    const date = this.birthDate
    return date ? [date.getFullYear(), date.getMonth() + 1, date.getDate()].join('.') : ''
  }
}

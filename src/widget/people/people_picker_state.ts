import type { User } from '../../model/user'
import { state } from '../../navigation/page_state'
import { popSoon } from '../pop_soon'
import { PeopleListState } from './people_list_state'

/** A list of people in which some are chosen. A screen says whom it lists, and what it does with the choice. */
export abstract class PeoplePickerState<Args = void, Result = void> extends PeopleListState<Args, Result> {
  /** In the order of the taps. Ids that were given at the start need not have a row. */
  @state accessor selectedUserIds: string[] = []
  readonly #chosen = new Map<string, User>()

  /** Those of `selectedUserIds` that were chosen as people, not given as ids. */
  get selectedUsers(): User[] {
    return this.selectedUserIds.flatMap(id => this.#chosen.get(id) ?? [])
  }

  isSelectedUser(userId: string): boolean {
    return this.selectedUserIds.includes(userId)
  }

  /** A locked row is ticked, and takes no tap. `_isFound` tells a result of the search from a row of the list. */
  isLocked(_user: User, _isFound: boolean): boolean {
    return false
  }

  /** A tap on a row, in the list or among the results. */
  tap(user: User) {
    if (this.isSelectedUser(user.id)) this.removeSelectedUser(user.id)
    else this.addSelectedUser(user)
  }

  addSelectedUser(user: User) {
    this.#chosen.set(user.id, user)
    this.selectedUserIds = [...this.selectedUserIds, user.id]
  }

  removeSelectedUser(userId: string) {
    this.selectedUserIds = this.selectedUserIds.filter(id => id !== userId)
  }

  cancel() {
    popSoon(this)
  }
}

/** Whom to mention: a tap gives that one person, until the user asks to choose several. */
export abstract class MentionPickerState<Args = void> extends PeoplePickerState<Args, User[]> {
  @state accessor isMultiple = false

  override tap(user: User) {
    if (this.isMultiple) super.tap(user)
    else this.pop([user])
  }

  override cancel() {
    this.pop([])
  }

  /** The button at the right, which first allows several and then confirms them. */
  advance() {
    if (this.isMultiple) this.pop(this.selectedUsers)
    else this.isMultiple = true
  }
}

import type { ComponentChildren } from 'preact'
import type { User } from '../../model/user'
import { AppBar, TextButton } from '../bars'
import { LetterList } from './letter_list'
import type { RowHeights } from './letter_rows'
import styles from './people_picker.module.css'
import type { MentionPickerState, PeoplePickerState } from './people_picker_state'
import { type PersonLook, PersonRow } from './person_row'
import { SearchBar, SearchFrame } from './search_views'

/** Draws the rows of a picker's list, or those of its results. */
const rowsOf =
  <Args, Result>(state: PeoplePickerState<Args, Result>, look: PersonLook, { isFound = false } = {}) =>
  (user: User) => (
    <PersonRow
      {...look}
      user={user}
      isSelected={state.isSelectedUser(user.id)}
      isLocked={state.isLocked(user, isFound)}
      onTap={() => state.tap(user)}
    />
  )

export interface PeoplePickerProps<Args, Result> {
  state: PeoplePickerState<Args, Result>
  title: string
  /** At the right of the bar. */
  action?: ComponentChildren
  look?: PersonLook
  /** False: the search bar scrolls away with the rows. */
  isSearchPinned?: boolean
  /** The avatars of those who are chosen stand in the search bar. */
  hasAvatarStrip?: boolean
  hasFloatingBar?: boolean
  /** In place of the rows while the friends are first downloaded. */
  waitingView?: ComponentChildren
  /** In place of the rows when there is nobody. */
  emptyView?: ComponentChildren
}

/** A full screen on which people are chosen. */
export function PeoplePicker<Args, Result>(props: PeoplePickerProps<Args, Result>) {
  const { state, look = { mark: 'tick' }, isSearchPinned = true } = props
  const { search, people, isWaiting } = state
  const searchBar = <SearchBar search={search} chosen={props.hasAvatarStrip ? state.selectedUsers : []} />
  const isEmpty = state.isLoaded && !people.rows.length
  return (
    <main class={styles.page}>
      <AppBar
        leading={<TextButton text="取消" onTap={() => state.cancel()} />}
        leadingWidth={85}
        title={props.title}
        actions={props.action}
      />
      <SearchFrame search={search} row={rowsOf(state, look, { isFound: true })} hidesResults={isWaiting}>
        {isSearchPinned && searchBar}
        <LetterList
          people={people}
          row={rowsOf(state, look)}
          above={!isSearchPinned && searchBar}
          below={<div class={styles.end}>{isWaiting ? props.waitingView : isEmpty && props.emptyView}</div>}
          hasFloatingBar={props.hasFloatingBar}
          hidesStrip={search.isKeyboardVisible}
        />
      </SearchFrame>
    </main>
  )
}

const sheetHeights: RowHeights = { letterItemHeight: 30, contactItemHeight: 40 }

interface MentionSheetProps<Args> {
  state: MentionPickerState<Args>
  /** Scrolls with the rows. */
  above?: ComponentChildren
}

/** The sheet in which the user picks whom to mention. */
export function MentionSheet<Args>({ state, above }: MentionSheetProps<Args>) {
  const { search, isMultiple } = state
  const height = sheetHeights.contactItemHeight
  const row = rowsOf(state, { height, avatarSize: 35, mark: isMultiple ? 'tick' : undefined })
  return (
    <div class={styles.sheet} role="dialog" aria-label="选择提醒谁">
      <header>
        <TextButton text="取消" onTap={() => state.cancel()} />
        <h1>选择提醒谁</h1>
        <TextButton
          text={isMultiple ? '确定' : '多选'}
          textColor="var(--accent-text)"
          onTap={() => state.advance()}
        />
      </header>
      <SearchFrame search={search} row={row} rowHeight={height}>
        <SearchBar search={search} hasIcon={!state.selectedUserIds.length} isRounded />
        <LetterList
          people={state.people}
          row={row}
          heights={sheetHeights}
          above={above}
          below={<div class={styles.sheetEnd} />}
        />
      </SearchFrame>
    </div>
  )
}

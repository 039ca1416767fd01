import type { ComponentChildren, ComponentProps } from 'preact'
import { useEffect, useLayoutEffect, useRef } from 'preact/hooks'
import type { User } from '../../model/user'
import { Header } from '../avatars/header'
import { CustomIcon } from '../icons/custom_icon'
import { IconType } from '../icons/icon_type'
import { blurWhenKeyboardCloses, hideKeyboard, hideKeyboardBesideField, isEnter } from '../shell/keyboard'
import { VirtualRows } from '../lists/virtual_lists'
import { pageHeights } from './letter_rows'
import type { PeopleSearch } from './people_search'
import styles from './search_views.module.css'

/** What a search field writes into. */
export interface Searching {
  readonly text: string
  type(text: string): Promise<void>
  /** Searches for the present text. */
  run(): Promise<void>
}

interface SearchFieldProps extends Pick<ComponentProps<'input'>, 'onClick' | 'onFocus' | 'onBlur'> {
  search: Searching
  hint?: string
  hasIcon?: boolean
  /** The keyboard opens with the screen. */
  takesFocus?: boolean
}

/** A magnifier and a field of one line, which fill the rest of a row. */
export function SearchField({
  search,
  hint = '搜索',
  hasIcon = true,
  takesFocus,
  ...input
}: SearchFieldProps) {
  const field = useRef<HTMLInputElement>(null)
  useEffect(() => {
    // The screen is still sliding in: the browser would scroll the whole app to where the field is now.
    if (takesFocus) field.current!.focus({ preventScroll: true })
  }, [])
  return (
    <label class={styles.field}>
      {hasIcon && (
        <CustomIcon iconType={IconType.Search} iconWidth={18} iconColor="var(--text-hint)" strokeWidth={2} />
      )}
      <input
        {...input}
        ref={field}
        type="search"
        enterkeyhint="search"
        autocomplete="off"
        autocapitalize="off"
        placeholder={hint}
        aria-label={hint}
        value={search.text}
        onInput={event => void search.type(event.currentTarget.value)}
        onKeyDown={event => void (isEnter(event) && search.run())}
      />
    </label>
  )
}

interface SearchBarProps {
  search: PeopleSearch
  /** Their avatars stand before the field. */
  chosen?: User[]
  hasIcon?: boolean
  /** A grey field with round ends, for a sheet. */
  isRounded?: boolean
}

/** The row with the search field of a list of people. */
export function SearchBar({ search, chosen = [], hasIcon = !chosen.length, isRounded }: SearchBarProps) {
  useEffect(
    () => (search.isKeyboardVisible ? blurWhenKeyboardCloses() : undefined),
    [search.isKeyboardVisible],
  )
  return (
    <div class={styles.bar} data-rounded={Boolean(isRounded)}>
      {chosen.length > 0 && <ChosenAvatars users={chosen} />}
      <SearchField
        search={search}
        hasIcon={hasIcon}
        onClick={() => void search.run()}
        onFocus={() => (search.isKeyboardVisible = true)}
        onBlur={() => (search.isKeyboardVisible = false)}
      />
    </div>
  )
}

function ChosenAvatars({ users }: { users: User[] }) {
  const strip = useRef<HTMLDivElement>(null)
  const lastCount = useRef(0)
  useLayoutEffect(() => {
    if (users.length > lastCount.current) strip.current!.scrollLeft = strip.current!.scrollWidth
    lastCount.current = users.length
  }, [users.length])
  return (
    <div ref={strip} class={styles.chosen} role="img" aria-label={`已选择${users.length}人`}>
      {users.map(({ id, avatarThumbnail }) => (
        <Header key={id} avatar={avatarThumbnail} size={40} />
      ))}
    </div>
  )
}

interface SearchFrameProps {
  search: PeopleSearch
  row: (user: User) => ComponentChildren
  rowHeight?: number
  /** True while there is nobody to search among yet. */
  hidesResults?: boolean
  /** A `SearchBar` first, pinned or at the top of a list, and what the results cover. */
  children: ComponentChildren
}

/** Fills the rest of a column. While there is a search text, its results cover all that lies below the search bar. */
export function SearchFrame(props: SearchFrameProps) {
  const { search, row, rowHeight = pageHeights.contactItemHeight } = props
  const isSearching = search.text !== '' && !props.hidesResults
  return (
    <div class={styles.frame} data-searching={isSearching} onClick={hideKeyboardBesideField}>
      <div class={styles.covered}>{props.children}</div>
      {isSearching && (
        <section class={styles.results} aria-label="搜索结果" onTouchMove={hideKeyboard}>
          <VirtualRows items={search.results ?? []} keyOf={user => user.id} rowHeight={rowHeight}>
            {row}
          </VirtualRows>
          {search.results?.length === 0 && <p class={styles.nothing}>无结果</p>}
        </section>
      )}
    </div>
  )
}

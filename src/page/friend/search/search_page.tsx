import { appNavigator } from '../../../navigation/navigator'
import { page } from '../../../navigation/page_state'
import { Glyph } from '../../../widget/icons/glyph'
import { Spinner } from '../../../widget/waiting/spinner'
import frame from '../friend.module.css'
import { FoundSection } from './found_rows'
import { FriendListLink, KeyFrame } from './key_frame'
import styles from './search.module.css'
import { SearchByTypePageState, SearchPageState } from './search_states'

const AskServer = ({ content }: { content: string }) => (
  <button class={styles.row} onClick={() => void appNavigator.push('/searchUser', { content })}>
    <span class={frame.disc}>
      <Glyph name="phone" size={22} />
    </span>
    <span class={styles.askServer}>{'本地没有结果\n尝试网络查找'}</span>
    <Glyph name="chevronRight" size={24} color="var(--text-dim)" />
  </button>
)

export const SearchPage = page(SearchPageState, ({ state }) => (
  <KeyFrame state={state} takesFocus>
    {state.hasFoundNothing && <AskServer content={state.text} />}
    {!state.text && <FriendListLink />}
    {state.sections.map(section => {
      const { searchType, hasMore } = section
      const showAll = () => void appNavigator.push('/searchByType', { searchType, keyValue: state.text })
      return (
        <FoundSection key={searchType} state={state} section={section}>
          {hasMore && (
            <button class={styles.more} onClick={showAll}>
              查看更多
              <Glyph name="chevronRight" size={20} color="var(--text-dim)" />
            </button>
          )}
        </FoundSection>
      )
    })}
    {/* Below what has been found, which stays where it is. */}
    {state.isSearching && (
      <div class={styles.searching}>
        <Spinner size={15} color="var(--ink-half)" track="var(--line)" />
      </div>
    )}
    <div class={styles.end} />
  </KeyFrame>
))

export const SearchByTypePage = page(SearchByTypePageState, ({ state }) => (
  <KeyFrame state={state}>
    {state.sections.map(section => (
      <FoundSection key={section.searchType} state={state} section={section} />
    ))}
    <div class={styles.end} />
  </KeyFrame>
))

import type { ComponentChildren } from 'preact'
import type { ChatGroup } from '../../../model/chat_group'
import { type SimpleUser, User } from '../../../model/user'
import { ChatGroupHeaders } from '../../../widget/avatars/chat_group_headers'
import { Header } from '../../../widget/avatars/header'
import { Glyph } from '../../../widget/icons/glyph'
import { VirtualRows } from '../../../widget/lists/virtual_lists'
import { RemarkText } from '../../../widget/text/remark_text'
import { type Found, keyTextSpans, sources } from './local_search'
import styles from './search.module.css'
import type { LocalSearchState, Section } from './search_states'

const rowHeight = 70

interface PartnerRowProps {
  chatUser?: User | SimpleUser
  chatGroup?: ChatGroup
  /** Under the name. */
  caption?: ComponentChildren
  hasChevron?: boolean
  onTap: () => void
}

/** A person or a group. */
export const PartnerRow = ({ chatUser, chatGroup, caption, hasChevron, onTap }: PartnerRowProps) => (
  <button class={styles.row} onClick={onTap}>
    {chatUser ? (
      <span class={styles.avatar} onClick={event => event.stopPropagation()}>
        <Header
          avatar={(chatUser instanceof User && chatUser.avatarMedium) || chatUser.avatarThumbnail}
          size={40}
        />
      </span>
    ) : (
      <span class={styles.avatar}>
        <ChatGroupHeaders members={chatGroup?.headerMembers ?? []} size={40} />
      </span>
    )}
    <span class={styles.texts}>
      <RemarkText user={chatUser} chatGroup={chatGroup} />
      {caption && <small>{caption}</small>}
    </span>
    {hasChevron && <Glyph name="chevronRight" size={24} color="var(--text-dim)" />}
  </button>
)

function rowOf(found: Found, keyValue: string): Omit<PartnerRowProps, 'onTap'> {
  if (found instanceof User) return { chatUser: found }
  if ('session' in found) {
    const { chatUser, chatGroup } = found.session
    return { chatUser, chatGroup, caption: found.caption }
  }
  const spans = keyTextSpans(keyValue, found.message).map(({ text, isKey }) =>
    isKey ? <mark>{text}</mark> : text,
  )
  return { chatGroup: found.chatGroup, caption: found.message && spans }
}

const idOf = (found: Found) =>
  found instanceof User ? found.id : 'session' in found ? found.session.sessionId : found.chatGroup.id

interface FoundSectionProps<Args> {
  state: LocalSearchState<Args>
  section: Section
  /** Below the rows. */
  children?: ComponentChildren
}

export function FoundSection<Args>({ state, section, children }: FoundSectionProps<Args>) {
  const { heading } = sources[section.searchType]
  return (
    <section class={styles.section} aria-label={heading}>
      <h2>{heading}</h2>
      <VirtualRows items={section.rows} keyOf={idOf} rowHeight={rowHeight}>
        {(found, index) => (
          <div class={index ? styles.separated : undefined}>
            <PartnerRow {...rowOf(found, state.key)} onTap={() => state.open(found)} />
          </div>
        )}
      </VirtualRows>
      {children}
    </section>
  )
}

import { page } from '../../navigation/page_state'
import { MentionSheet } from '../../widget/people/people_picker'
import { MentionPickerState } from '../../widget/people/people_picker_state'
import { friendSource } from '../../widget/people/people_sources'

class AtFriendsSelectorState extends MentionPickerState {
  protected source() {
    return friendSource
  }
}

/** Whom to mention in a post or a comment. */
export const AtFriendsSelector = page(AtFriendsSelectorState, MentionSheet)

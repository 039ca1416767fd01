import { UserCache } from '../../cache/people/user_cache'
import { FriendSyncFailedEvent, FriendSynchronizedEvent, UpdateUserInfoEvent } from '../../eventbus/events'
import { PageState, state } from '../../navigation/page_state'
import { latestOnly } from '../../utils/latest_only'
import { PreferenceData } from '../../utils/preferences'
import { LetterRows } from './letter_rows'
import { PeopleSearch } from './people_search'
import type { PeopleSource } from './people_sources'

/** Of the friends: the first download may not have begun yet, or may have failed. */
export function downloadIfMissing() {
  if (!PreferenceData.isFriendsSync.getValue()) void UserCache.syncFriends()
}

/** A screen that lists people under their letters, and searches among them. */
export abstract class PeopleListState<Args = void, Result = void> extends PageState<Args, Result> {
  @state accessor people = new LetterRows([])
  /** The store has answered, and has had all friends from the server: no rows now mean that there is nobody. */
  @state accessor isLoaded = false
  /** The first download of the friends is running: there are no rows until it ends, however it ends. */
  @state accessor isWaiting = false
  readonly search = new PeopleSearch(
    key => this.source().find(key),
    () => this.redraw(),
  )

  protected abstract source(): PeopleSource

  override initState() {
    if (this.source().isFriends) {
      downloadIfMissing()
      this.isWaiting = UserCache.isSyncingFriends
      for (const end of [FriendSynchronizedEvent, FriendSyncFailedEvent])
        this.listen(end, () => void this.reload())
    }
    this.listen(UpdateUserInfoEvent, () => void this.reload())
    void this.reload()
  }

  /** The old rows stay until the new ones are ready. */
  protected readonly reload = latestOnly(async () => {
    if (!this.mounted) return
    const isComplete = !UserCache.isSyncingFriends
    const [users] = await Promise.all([this.source().load(), this.search.run()])
    if (this.isWaiting && !isComplete) return
    this.people = new LetterRows(users)
    this.isLoaded = !this.source().isFriends || PreferenceData.isFriendsSync.getValue()
    this.isWaiting = false
  })
}

import type { ChatRow } from '../../cache/conversations/chat_rows'
import { CollectionCache } from '../../cache/posts/collection_cache'
import { LikeCache } from '../../cache/posts/like_cache'
import { NewWithdrawChatEvent } from '../../eventbus/events'
import { setCollection, setLike } from '../../manager/marks/object_marks'
import type { Media } from '../../model/chat'
import { EditMenuType, MenuSourceType } from '../../model/enum/edit_menu_type'
import { ObjectType } from '../../model/enum/enums'
import type { Session } from '../../model/session'
import { appNavigator } from '../../navigation/navigator'
import { PageState, state } from '../../navigation/page_state'

/** What was held: a message, a comment, or a part of a post. */
export type DetailSubject =
  | { menuSource: MenuSourceType.Chat; session: Session; chatData: ChatRow }
  | { menuSource: MenuSourceType.MediaChat; media: Media; chatData: ChatRow }
  | { menuSource: MenuSourceType.MediaAlbum; media: Media; albumIndex: number }
  | {
      menuSource: MenuSourceType.MediaAudio | MenuSourceType.MediaContent | MenuSourceType.MediaVideo
      media: Media
    }

export interface DetailArgs {
  subject: DetailSubject
  menuTypes: EditMenuType[]
  /** Where the held thing begins, in units from the top of the window: the card comes from there. */
  itemTop: number
}

const objectTypes: Record<MenuSourceType, ObjectType> = {
  [MenuSourceType.Chat]: ObjectType.Chat,
  [MenuSourceType.MediaChat]: ObjectType.MediaChat,
  [MenuSourceType.MediaAudio]: ObjectType.MediaAudio,
  [MenuSourceType.MediaContent]: ObjectType.MediaContent,
  [MenuSourceType.MediaVideo]: ObjectType.MediaVideo,
  [MenuSourceType.MediaAlbum]: ObjectType.MediaAlbum,
}

function objectIdOf(subject: DetailSubject): string {
  if ('chatData' in subject) return subject.chatData.chat.id
  return 'albumIndex' in subject ? `${subject.media.id}#${subject.albumIndex}` : subject.media.id
}

export class ChatItemDetailDialogState extends PageState<DetailArgs, EditMenuType> {
  /** The view plays the last two, and says when it has done so. */
  @state accessor phase: 'open' | 'closing' | 'expanding' = 'open'
  isLike = false
  isCollection = false

  /** Under which the subject is liked and collected. */
  get #object(): [string, ObjectType] {
    const { subject } = this.args
    return [objectIdOf(subject), objectTypes[subject.menuSource]]
  }

  override initState() {
    this.isLike = LikeCache.isLike(...this.#object)
    this.isCollection = CollectionCache.isCollection(...this.#object)
    const { subject } = this.args
    if (!('chatData' in subject)) return
    this.listen(NewWithdrawChatEvent, ({ chatIds }) => {
      if (chatIds.includes(subject.chatData.chat.id)) this.close()
    })
  }

  /** Whether choosing this action would take it back. */
  isDone(action: EditMenuType): boolean {
    if (action === EditMenuType.Like) return this.isLike
    return action === EditMenuType.Collection && this.isCollection
  }

  /** Liking and collecting go on after the dialog has gone; the other actions are its opener's. */
  async select(action: EditMenuType) {
    if (!this.mounted || this.phase !== 'open') return
    this.pop(action)
    if (action === EditMenuType.Like) await setLike(...this.#object, !this.isLike)
    if (action === EditMenuType.Collection) await setCollection(...this.#object, !this.isCollection)
  }

  close() {
    if (this.phase === 'open') this.phase = 'closing'
  }

  play() {
    if (this.phase === 'open') this.phase = 'expanding'
  }

  /** The card fills the screen: the player takes its place. */
  async didExpand() {
    const { subject } = this.args
    if (subject.menuSource === MenuSourceType.Chat) {
      const { session, chatData } = subject
      await appNavigator.leaveFor(this, '/chatPlayer', { session, chatData })
    } else {
      await appNavigator.leaveFor(this, '/mediaPlayer', { media: subject.media, isFromFriend: true })
    }
  }
}

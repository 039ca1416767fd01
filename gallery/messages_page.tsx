/*
 * Lays out chat rows of many kinds and states, together with buttons that open the detail view of
 * posts and comments. The rows are built once, when the module loads, from sample messages, and
 * grouped under headings in sections. Messages renders them all with one MessagesState, which
 * holds the multiple-choice mode and the selected rows. A long press on a row goes through
 * showMenu, whose answer can switch that mode.
 */
import type { Chat, Media } from '../src/model/chat'
import { ChatData, ChatDataState, ChatTipsType } from '../src/model/chat_data'
import { allChatTypes, ChatType } from '../src/model/enum/chat_type'
import { EditMenuType, MenuSourceType } from '../src/model/enum/edit_menu_type'
import { SessionType } from '../src/model/enum/enums'
import { PageState, state } from '../src/navigation/page_state'
import { comment, me, picture, posts, sampleMessage, session, voice } from '../src/testing/sample_messages'
import { ChatItem } from '../src/page/chat/timeline/chat_item'
import { showChatItemDetail } from '../src/widget/chat/chat_item_detail_dialog'
import type { DetailSubject } from '../src/widget/chat/chat_item_detail_state'
import { useOwnState } from '../src/widget/use_own_state'
import { Openers } from './openers'
import { Shown } from './phone'
import './sandbox_phone'
import { stage } from './stage'

const { Sent, Sending, Failed } = ChatDataState
const { Audio, Text, Image, Video } = ChatType
/**
 * A received message, already sent; parts override fields of the sample message itself.
 */
const row = (type: ChatType, parts?: Partial<Chat>) =>
  ChatData.message(sampleMessage(type, parts), Sent, false)
/**
 * A message of the signed-in user. Here parts changes the message, while local is assigned onto
 * the finished ChatData and so can replace the Sent state that row gave it. To change only the
 * message, pass {} for local, as the deleted voice message below does.
 */
const own = (type: ChatType, local: Partial<ChatData> = {}, parts?: Partial<Chat>) =>
  Object.assign(row(type, { sender: me(), ...parts }), local)
const inGroup = { sessionType: SessionType.Group }
const plainKinds = [Text, Audio, Image, Video]

/**
 * The keys become headings. ChatType[type] turns an enum value back into its name, so each type in
 * allChatTypes gets a section with one received and one own row. Among the extremes, the long text
 * has 13 × 40 + 60 = 580 characters and ends in 60 letters without a space, which tests how a line
 * breaks. The lone '{' is not valid JSON, which makes that message unreadable.
 */
const sections: Record<string, ChatData[]> = {
  ...Object.fromEntries(allChatTypes.map(type => [ChatType[type], [row(type), own(type)]])),
  'in a group': plainKinds.flatMap(type => [row(type, inGroup), own(type, {}, inGroup)]),
  sending: [
    own(Image, { state: Sending }),
    own(Image, { state: Sending, imageUploadProgress: 37 }),
    own(Video, { state: Sending, videoProcessProgress: 60 }),
    own(Video, { state: Sending, videoUploadProgress: 100 }),
  ],
  failed: plainKinds.map(type => own(type, { state: Failed })),
  'expired, deleted, unreadable': [
    row(Image, { expiration: -1 }),
    row(Audio, { deletedAt: 1 }),
    own(Audio, {}, { deletedAt: 1 }),
    row(ChatType.SetChatGroupLeader, { content: '{' }),
  ],
  extremes: [
    ChatData.tips(ChatTipsType.LastReadPosition, '— 上次浏览到这里 —'),
    row(Text, { content: '很长的一段话，说也说不完。'.repeat(40) + 'a'.repeat(60) }),
    row(Audio, { audio: voice('好', 59.9) }),
    row(Image, { image: picture(1000, 150) }),
    row(Image, { image: picture(0, 0) }),
    row(ChatType.MediaChatLike, { content: comment({ audio: voice('', 59) }) }),
    row(ChatType.MediaChatAt, { content: comment() }),
  ],
}

const { Copy, Multiple, Collection, Delete, Withdraw, Like, Reply } = EditMenuType
/**
 * Returns a function instead of opening the view, so nothing is shown until its button is clicked.
 */
const ofPost = (subject: DetailSubject) => () =>
  showChatItemDetail(subject, [Reply, Like, Collection], document.body)
const ofComment = (media: Media, type: ChatType) =>
  ofPost({ menuSource: MenuSourceType.MediaChat, media, chatData: row(type) })

const openers = {
  postText: ofPost({ menuSource: MenuSourceType.MediaContent, media: posts.text }),
  postVoice: ofPost({ menuSource: MenuSourceType.MediaAudio, media: posts.voice }),
  postVideo: ofPost({ menuSource: MenuSourceType.MediaVideo, media: posts.video }),
  postPicture: ofPost({ menuSource: MenuSourceType.MediaAlbum, media: posts.album, albumIndex: 1 }),
  textReply: ofComment(posts.text, ChatType.MediaTextReply),
  voiceReply: ofComment(posts.text, ChatType.MediaAudioReply),
}

class MessagesState extends PageState {
  @state accessor isMultiple = false
  /**
   * Holds the ChatData objects themselves. This works because sections is built once; rows made
   * anew on each render would never be found here.
   */
  readonly selected = new Set<ChatData>()

  toggle(chatData: ChatData) {
    // delete answers true if the row was in the set, so one call both tests and removes; only a
    // row that wasn't there is added.
    if (!this.selected.delete(chatData)) this.selected.add(chatData)
    this.redraw()
  }

  async showMenu(chatData: ChatData, item: Element) {
    const subject = { menuSource: MenuSourceType.Chat, session, chatData } as DetailSubject
    const action = await showChatItemDetail(subject, [Copy, Multiple, Collection, Delete, Withdraw], item)
    // Only this answer has an effect here; the others are ignored. Selected rows stay in the set
    // when the mode goes off.
    if (action === Multiple) this.isMultiple = !this.isMultiple
  }
}

export default stage(function Messages() {
  // Inside this function the name hides the imported state decorator, which MessagesState uses
  // above.
  const state = useOwnState(MessagesState, undefined)
  return (
    <div style="background: #fff">
      <Shown name="Hold a row for its detail view; 多选 there turns the marks on and off">
        <Openers openers={openers} />
      </Shown>
      {Object.entries(sections).map(([name, rows]) => (
        <Shown key={name} name={name}>
          {rows.map((chatData, index) => (
            <ChatItem
              key={index}
              session={session}
              chatData={chatData}
              isMultiple={state.isMultiple}
              isSelected={state.selected.has(chatData)}
              onSelected={() => state.toggle(chatData)}
              onLongPress={item => void state.showMenu(chatData, item)}
            />
          ))}
        </Shown>
      ))}
    </div>
  )
})

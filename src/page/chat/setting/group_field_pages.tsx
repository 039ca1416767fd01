import { page } from '../../../navigation/page_state'
import { ChatGroupHeaders } from '../../../widget/avatars/chat_group_headers'
import { EditorFrame, FieldCard, FieldRow } from '../../../widget/editor/editor'
import {
  type GroupFieldState,
  SetChatGroupAnnouncementPageState,
  SetChatGroupNamePageState,
  SetChatGroupNicknamePageState,
  SetChatGroupRemarkPageState,
} from './group_field_states'

/** In code units. */
const longestName = 20
/** In characters. */
const longestAnnouncement = 500
const announcementLines = 10

const nameEditor = (State: new () => GroupFieldState, title: string, hint: string) =>
  page(State, ({ state }) => (
    <EditorFrame state={state} title={title}>
      <FieldRow
        state={state}
        label={title}
        hint={hint}
        limit={longestName}
        counts="codeUnits"
        height={70}
        leading={<ChatGroupHeaders members={state.args.chatGroup.headerMembers} />}
      />
    </EditorFrame>
  ))

export const SetChatGroupNamePage = nameEditor(SetChatGroupNamePageState, '群聊名称', '填写群聊名称')
export const SetChatGroupNicknamePage = nameEditor(SetChatGroupNicknamePageState, '我在本群昵称', '填写昵称')
export const SetChatGroupRemarkPage = nameEditor(SetChatGroupRemarkPageState, '群备注', '填写群备注')

export const SetChatGroupAnnouncementPage = page(SetChatGroupAnnouncementPageState, ({ state }) => (
  <EditorFrame state={state} title="群公告">
    <FieldCard
      state={state}
      label="群公告"
      showsLabel={false}
      hint="请输入..."
      limit={longestAnnouncement}
      minLines={announcementLines}
      maxLines={announcementLines}
    />
  </EditorFrame>
))

import { BaseResponse } from '../src/net/response/base_response'
import type { Reply } from '../src/net/http_api/endpoint'
import { ChatGroupHeaders } from '../src/widget/avatars/chat_group_headers'
import { EditorFrame, FieldCard, FieldRow } from '../src/widget/editor/editor'
import { TextEditorState } from '../src/widget/editor/editor_state'
import { MessageOverlay } from '../src/widget/messages/message_overlay'
import { useOwnState } from '../src/widget/use_own_state'
import { groupOf } from './demo'
import { Phone, Shown } from './phone'

class RefusedState extends TextEditorState<void> {
  protected initialText = '周末去爬山😀'

  finish() {
    const refusal = new BaseResponse(4000, '这个名字已经有人用了') as Reply
    return this.send(
      () => Promise.resolve(refusal),
      () => {},
    )
  }
}

export default function Editors() {
  const state = useOwnState(RefusedState, undefined)
  return (
    <Phone>
      <Shown name="EditorFrame, FieldCard: 15 characters">
        <EditorFrame state={state} title="用户名">
          <FieldCard state={state} label="用户名" limit={15} />
        </EditorFrame>
      </Shown>
      <Shown name="FieldCard without its label">
        <FieldCard state={state} label="群公告" showsLabel={false} limit={500} minLines={4} maxLines={4} />
      </Shown>
      <Shown name="FieldRow: 20 code units">
        <EditorFrame state={state} title="群聊名称" actionColor="var(--accent-text)">
          <FieldRow
            state={state}
            label="群聊名称"
            hint="填写群聊名称"
            limit={20}
            counts="codeUnits"
            height={70}
            leading={<ChatGroupHeaders members={groupOf(4).headerMembers} />}
            onDone={() => void state.finish()}
          />
        </EditorFrame>
      </Shown>
      <MessageOverlay />
    </Phone>
  )
}

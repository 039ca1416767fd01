import { ObjectType, SessionType } from '../../../model/enum/enums'
import type { Session } from '../../../model/session'
import { page } from '../../../navigation/page_state'
import { showToast } from '../../../utils/message'
import { RippleLoadingButton } from '../../../widget/waiting/loading_buttons'
import { ComplaintForm } from '../../../widget/complaint/complaint_form'
import { ComplaintState } from '../../../widget/complaint/complaint_state'

/** The other side of a conversation; the row of the notifications has none. */
function otherSide({ sessionType, chatUser, chatGroup }: Session) {
  if (sessionType === SessionType.User)
    return { objectType: ObjectType.User, words: '投诉用户', name: `@${chatUser?.displayName ?? ''}` }
  if (sessionType === SessionType.Group)
    return { objectType: ObjectType.ChatGroup, words: '投诉群聊', name: `“${chatGroup?.displayName ?? ''}”` }
  return undefined
}

class ComplaintChatPageState extends ComplaintState<{ session: Session }> {
  protected get object() {
    const { session } = this.args
    const side = otherSide(session)
    return side && { objectType: side.objectType, objectId: session.sessionId }
  }

  protected override showFailure(text: string) {
    showToast(text)
  }
}

/** Reports the person or the group of a conversation. */
export const ComplaintChatPage = page(ComplaintChatPageState, ({ state }) => {
  const { words = '', name = '' } = otherSide(state.args.session) ?? {}
  const submit = (
    <RippleLoadingButton text="提交投诉" isLoading={state.isSubmitting} onTap={() => void state.submit()} />
  )
  return <ComplaintForm state={state} title="投诉" words={words} name={name} footer={submit} />
})

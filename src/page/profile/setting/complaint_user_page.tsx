import { ObjectType } from '../../../model/enum/enums'
import { page } from '../../../navigation/page_state'
import type { ArgsOf } from '../../../navigation/route_types'
import { Next } from '../../../widget/bars'
import { ComplaintForm } from '../../../widget/complaint/complaint_form'
import { ComplaintState } from '../../../widget/complaint/complaint_state'
import { openProfile } from '../../../widget/people/open_profile'
import { TextLink } from '../../../widget/text/text_links'

class ComplaintUserPageState extends ComplaintState<ArgsOf<'/complaintUser'>> {
  protected get object() {
    return { objectType: ObjectType.Media, objectId: this.args.media.id }
  }
}

/** Reports a post. */
export const ComplaintUserPage = page(ComplaintUserPageState, ({ state }) => {
  const author = state.args.media.user
  const name = author && <TextLink onTap={() => openProfile(author)}>@{author.displayName}</TextLink>
  const submit = <Next text="提交" onTap={() => void state.submit()} />
  return <ComplaintForm state={state} title="投诉用户" words="投诉用户" name={name} action={submit} />
})

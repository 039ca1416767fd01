import { appNavigator } from '../../navigation/navigator'
import { page } from '../../navigation/page_state'
import { routeKinds } from '../../navigation/route_kinds'
import { RoundWhiteButton } from '../../widget/bars'
import { ProgressCard } from '../../widget/waiting/progress_card'
import { type PostDraft, UploadMediaDialogState } from './upload_media_dialog_state'

const UploadMediaDialog = page(UploadMediaDialogState, ({ state }) => (
  <ProgressCard
    progress={state.progress}
    text="正在发布动态"
    leading={state.canCancel && <RoundWhiteButton onTap={() => state.cancel()} />}
  />
))

/** Publishes a post and leads to the feed. After a failure or a cancel, the screen beneath is as it was. */
export const showUploadMediaDialog = (draft: PostDraft) =>
  appNavigator.show(UploadMediaDialog, draft, routeKinds.overlay)

import { BackArrow } from '../widget/back_arrow'
import { AppBar } from '../widget/bars'
import { page, PageState } from '../navigation/page_state'

class WebViewPageState extends PageState<{ url: string }> {}

export const WebViewPage = page(WebViewPageState, ({ state }) => (
  <AppBar title="" leadingWidth={60} leading={<BackArrow onTap={() => state.pop()} />} />
))

import { BackBar } from '../widget/back_arrow'
import { page, PageState } from '../navigation/page_state'

class WebViewPageState extends PageState<{ url: string }> {}

export const WebViewPage = page(WebViewPageState, ({ state }) => (
  <BackBar title="" onBack={() => state.pop()} />
))

import { page } from '../../../navigation/page_state'
import { SelectorScreen } from '../../../widget/pictures/picker_screens'
import { PhotoSelectorState } from './photo_selector_state'

/** Picks photos for a message or a post. */
export const PhotoSelector = page(PhotoSelectorState, ({ state }) => (
  <SelectorScreen
    title="选择图片"
    album={state.selectorView}
    isLoading={state.isLoading}
    onBack={() => state.pop()}
    confirmText={state.args.sendText}
    isReady={state.selectedPaths.length > 0}
    onConfirm={() => state.confirm()}
  />
))

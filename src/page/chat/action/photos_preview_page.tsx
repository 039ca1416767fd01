import { page } from '../../../navigation/page_state'
import { Glyph } from '../../../widget/icons/glyph'
import { CachedImage } from '../../../widget/pictures/cached_image'
import { PreviewScreen } from '../../../widget/pictures/picker_screens'
import styles from './photos_preview_page.module.css'
import { PhotosPreviewPageState } from './photos_preview_page_state'
import { PictureSpinner } from './viewer_parts'

/** One photo large, over a strip of those that are selected. */
export const PhotosPreviewPage = page(PhotosPreviewPageState, ({ state }) => (
  <PreviewScreen
    onBack={() => state.pop()}
    confirmText={state.args.sendText}
    isReady={state.selectedPaths.length > 0}
    onConfirm={() => state.confirm()}
  >
    <button
      class={styles.toggle}
      role="checkbox"
      aria-label="选择这张照片"
      aria-checked={state.isCurrentSelected}
      onClick={() => state.toggle()}
    >
      <span>{state.isCurrentSelected && <Glyph name="done" size={18} />}</span>
    </button>
    <main class={styles.photo}>
      <PictureSpinner />
      <CachedImage url={state.currentPath} fit="contain" alt="照片" />
    </main>
    <div class={styles.strip}>
      {state.selectedPaths.map((path, index) => (
        <button
          key={path}
          aria-label={`已选照片 ${index + 1}`}
          aria-current={path === state.currentPath}
          onClick={() => (state.currentPath = path)}
        >
          <CachedImage url={path} />
        </button>
      ))}
    </div>
  </PreviewScreen>
))

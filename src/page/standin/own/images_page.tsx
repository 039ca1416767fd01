import { page } from '../../../navigation/page_state'
import { AppBar, Next, TextButton } from '../../../widget/bars'
import { BusyBox } from '../../../widget/waiting/busy_box'
import { CustomIcon } from '../../../widget/icons/custom_icon'
import { Glyph } from '../../../widget/icons/glyph'
import { IconType } from '../../../widget/icons/icon_type'
import { LoadingView } from '../../../widget/waiting/loading_view'
import { CachedImage } from '../../../widget/pictures/cached_image'
import { ProgressRing } from '../../../widget/waiting/progress_ring'
import { useDownload } from '../../../widget/use_download'
import { GenerateButton, Pill } from '../parts'
import styles from './images_page.module.css'
import { AIStandInSettingImagesPageState } from './images_page_state'

interface Props {
  state: AIStandInSettingImagesPageState
}

export const AIStandInSettingImagesPage = page(AIStandInSettingImagesPageState, ({ state }) => (
  <main class={styles.page} aria-busy={state.isBusy}>
    <AppBar
      leading={<TextButton text="取消" onTap={() => state.cancel()} />}
      leadingWidth={66}
      title="编辑AI分身图片"
      actions={<Next text="修改" onTap={() => void state.setAIStandInSettingImage()} />}
    />
    <div class={styles.preview}>
      {state.settings ? state.selection.path && <Preview state={state} /> : <LoadingView color="#000" />}
    </div>
    <GenerateButton text="使用「设定」内容AI生成" onTap={() => void state.createAIStandInSettingImage()} />
    <section class={styles.panel}>
      <h2>选择AI分身图片</h2>
      {state.settings?.images.length === 0 ? (
        <div class={styles.none}>
          <Pill onTap={() => void state.createAIStandInSettingImage()}>
            <Glyph name="add" size={16} />
            创建
          </Pill>
        </div>
      ) : (
        <Thumbnails state={state} />
      )}
    </section>
    {state.isBusy && <BusyBox color="#000" />}
  </main>
))

/** Wears a ring while the picture is being fetched. */
function SaveButton({ state }: Props) {
  const share = useDownload(state.selection.large)
  const isFetching = share !== undefined
  return (
    <button aria-label={isFetching ? '取消保存' : '保存图片'} onClick={() => void state.startDownload()}>
      <Glyph name="download" size={24} />
      {isFetching && (
        <ProgressRing value={share} size={38} strokeWidth={2} label="下载进度" track="#ffffff4d" />
      )}
    </button>
  )
}

const Preview = ({ state }: Props) => (
  <>
    <span class={styles.picture}>
      <CachedImage url={state.selection.large} alt="AI分身图片" />
    </span>
    <span class={styles.tools}>
      <SaveButton state={state} />
      <button aria-label="删除图片" onClick={() => void state.removeAIStandInSettingImage()}>
        <CustomIcon iconType={IconType.Delete} iconWidth={18} iconColor="#fff" strokeWidth={2} />
      </button>
    </span>
  </>
)

const Thumbnails = ({ state }: Props) => (
  <div class={styles.thumbnails} role="radiogroup" aria-label="选择AI分身图片">
    {state.settings?.images.map((image, index) => (
      <button
        key={image.path}
        role="radio"
        aria-label={`图片${index + 1}`}
        aria-checked={image.path === state.selection.path}
        onClick={() => (state.selection = image)}
      >
        <span class={styles.thumbnail}>
          <CachedImage url={image.thumbnail} width={45} height={80} />
        </span>
        <Glyph name="checkCircle" size={20} />
      </button>
    ))}
  </div>
)

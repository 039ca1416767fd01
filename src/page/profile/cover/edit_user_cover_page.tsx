import { page } from '../../../navigation/page_state'
import { CachedImage } from '../../../widget/pictures/cached_image'
import { ProgressRing } from '../../../widget/waiting/progress_ring'
import { useDownload } from '../../../widget/use_download'
import { BlurredPicture } from '../../../widget/pictures/blurred_picture'
import { largeCover, smallCover } from './cover_look'
import styles from './edit_user_cover_page.module.css'
import { EditUserCoverPageState, growing } from './edit_user_cover_page_state'

function SaveCover({ state }: { state: EditUserCoverPageState }) {
  const share = useDownload(largeCover(state.user))
  return (
    <button onClick={() => void state.startDownload()}>
      {share === undefined ? (
        '保存封面'
      ) : (
        <>
          取消保存
          <ProgressRing
            value={share}
            size={18}
            strokeWidth={2}
            label="下载进度"
            color="currentColor"
            track="var(--shade)"
          />
        </>
      )}
    </button>
  )
}

/** Begins as the profile's cover, and grows out of it. */
export const EditUserCoverPage = page(EditUserCoverPageState, ({ state }) => {
  const { user, args } = state
  return (
    <main
      class={styles.page}
      style={{ '--start': `${args.height}px`, transitionDuration: `${growing}ms` }}
      data-closing={state.isClosing}
      inert={state.isClosing}
    >
      <button class={styles.cover} aria-label="收起封面" onClick={() => state.close()}>
        <BlurredPicture picture={smallCover(user)} blur={args.sigma}>
          <CachedImage url={largeCover(user)} />
        </BlurredPicture>
      </button>
      <div class={styles.actions} data-own={user.isLoginUser}>
        {user.isLoginUser && (
          <>
            <button onClick={() => void state.takePhoto()}>拍照更换封面</button>
            <button onClick={() => void state.choosePicture()}>选择图片更换封面</button>
          </>
        )}
        <SaveCover state={state} />
        <button onClick={() => state.close()}>返回</button>
      </div>
    </main>
  )
})

import type { PermissionKind } from '../model/enum/app_state'
import { RippleButton } from '../widget/buttons'
import { CustomIcon } from '../widget/icons/custom_icon'
import { IconType } from '../widget/icons/icon_type'
import { page, PageState, state } from '../navigation/page_state'
import styles from './permission_dialog.module.css'

const kinds: Record<PermissionKind, { iconType: IconType; tip: string }> = {
  storage: { iconType: IconType.Copy, tip: '请前往设置页面\n开启读取文件权限' },
  microphone: { iconType: IconType.Record, tip: '请前往设置页面\n开启麦克风权限' },
  photos: { iconType: IconType.Image, tip: '请前往设置页面\n允许该应用访问您的照片库' },
  videos: { iconType: IconType.Video, tip: '请前往设置页面\n允许该应用访问您的视频' },
  audio: { iconType: IconType.Music, tip: '请前往设置页面\n允许该应用访问您的音频' },
  camera: { iconType: IconType.Camera, tip: '请前往设置页面\n开启相机权限' },
}

class PermissionDialogState extends PageState<{ permission: PermissionKind }> {
  /**
   * No page can open the browser's settings: it says the way there. Of an installed app the phone's own page, "应用信息",
   * offers neither microphone nor camera.
   */
  @state accessor isWayShown = false
}

/** Says what is missing. A tap beside the card closes it. */
export const PermissionDialog = page(PermissionDialogState, ({ state: dialog }) => {
  const { iconType, tip } = kinds[dialog.args.permission]
  return (
    <div class={styles.page} role="alertdialog" aria-label={tip} onClick={() => dialog.pop()}>
      <div class={styles.card} onClick={event => event.stopPropagation()}>
        <CustomIcon
          iconType={iconType}
          iconWidth={35}
          iconColor="#000"
          color2="#000"
          color3="#fff"
          strokeWidth={2}
        />
        {dialog.isWayShown ? (
          <p>点按地址栏左侧的图标，或长按应用图标并选择“网站设置”，允许后回到这里重试</p>
        ) : (
          <p>{tip}</p>
        )}
        <RippleButton
          width={200}
          height={40}
          borderColor="var(--ground-black)"
          splashColor="var(--shade)"
          buttonText={dialog.isWayShown ? '知道了' : '前往设置页'}
          onTap={() => (dialog.isWayShown ? dialog.pop() : (dialog.isWayShown = true))}
        />
      </div>
    </div>
  )
})

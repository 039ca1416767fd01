import type { ComponentChildren } from 'preact'
import { PlatformView } from '../../platform_view/platform_view'
import { CustomIconButton } from '../icons/custom_icon_button'
import { Glyph } from '../icons/glyph'
import { IconType } from '../icons/icon_type'
import styles from './camera.module.css'
import { type CameraState, deviceNames } from './camera_state'

interface CameraScreenProps<Args, Result> {
  state: CameraState<Args, Result>
  /** Over the permissions that are still to be given, and what they are for. */
  heading: string
  reason: string
  onClose: () => void
  /** The button that takes the photo or clip. */
  children: ComponentChildren
}

/** What the camera sees under its controls; before that, what the user has yet to allow. */
export function CameraScreen<Args, Result>(props: CameraScreenProps<Args, Result>) {
  const { missing } = props.state
  return (
    <main class={styles.page}>
      {missing && (missing.length ? <PermissionView {...props} /> : <CameraView {...props} />)}
    </main>
  )
}

const PermissionView = <Args, Result>({
  state,
  heading,
  reason,
  onClose,
}: CameraScreenProps<Args, Result>) => (
  <div class={styles.permissions}>
    <button class={styles.close} aria-label="关闭" onClick={onClose}>
      <Glyph name="close" size={24} />
    </button>
    <h1>{heading}</h1>
    <p>{reason}</p>
    {state.devices.map(device => (
      <button
        key={device}
        class={styles.permission}
        disabled={!state.missing?.includes(device)}
        onClick={() => void state.requestPermission(device)}
      >
        启用{deviceNames[device]}权限
      </button>
    ))}
  </div>
)

const CameraView = <Args, Result>({ state, onClose, children }: CameraScreenProps<Args, Result>) => (
  <>
    <PlatformView view={state.view} />
    <div class={styles.shutterArea}>{children}</div>
    <div class={styles.tools}>
      <Tool icon={IconType.Close} label="关闭" onTap={onClose} />
      {state.cameraLensDirection === 'back' && (
        <Tool
          icon={state.isTorchOn ? IconType.FlashLightOn : IconType.FlashLightOff}
          label={state.isTorchOn ? '关闭闪光灯' : '打开闪光灯'}
          onTap={() => state.toggleTorch()}
        />
      )}
      <Tool icon={IconType.SwitchCamera} label="切换摄像头" onTap={() => state.switchCamera()} />
    </div>
  </>
)

const Tool = ({ icon, label, onTap }: { icon: IconType; label: string; onTap: () => void }) => (
  <CustomIconButton
    iconType={icon}
    size={50}
    iconColor="#fff"
    strokeWidth={1.8}
    overlayColor="#fff3"
    label={label}
    onPressed={onTap}
  />
)

export const ShutterButton = ({ isReady, onTap }: { isReady: boolean; onTap: () => void }) => (
  <button class={styles.shutter} aria-label="拍照" aria-disabled={!isReady} onClick={onTap} />
)

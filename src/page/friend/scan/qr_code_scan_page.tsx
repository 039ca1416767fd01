import { appNavigator } from '../../../navigation/navigator'
import { page } from '../../../navigation/page_state'
import { PlatformView } from '../../../platform_view/platform_view'
import { CustomIcon } from '../../../widget/icons/custom_icon'
import { Glyph } from '../../../widget/icons/glyph'
import { IconType } from '../../../widget/icons/icon_type'
import styles from './qr_code_scan_page.module.css'
import { QRCodeScanPageState } from './qr_code_scan_page_state'

const FlashLight = ({ isOn, onTap }: { isOn: boolean; onTap: () => void }) => (
  <button class={styles.torch} data-on={isOn} onClick={onTap}>
    <CustomIcon
      iconType={isOn ? IconType.TurnOffFlashLight : IconType.TurnOnFlashLight}
      iconWidth={22}
      iconColor="currentColor"
      strokeWidth={1.8}
    />
    {isOn ? '轻触关闭' : '轻触照亮'}
  </button>
)

export const QRCodeScanPage = page(QRCodeScanPageState, ({ state }) => (
  <main class={styles.page}>
    {state.isScanning && (
      <>
        <PlatformView view={state.scanner} />
        <div class={styles.scanLine} />
      </>
    )}
    <footer>
      <h1>扫描二维码</h1>
      <FlashLight isOn={state.isTorchOn} onTap={() => state.toggleTorch()} />
    </footer>
    <header>
      <button aria-label="关闭" onClick={() => state.pop()}>
        <Glyph name="close" size={22} />
      </button>
      <button aria-label="添加好友" onClick={() => void appNavigator.push('/addFriend')}>
        <CustomIcon iconType={IconType.AddPerson} iconWidth={17} iconColor="#fff" strokeWidth={1.5} />
      </button>
    </header>
  </main>
))

import { appNavigator } from '../../navigation/navigator'
import styles from './image_setting_item.module.css'

/** Stands over an album of which the app sees only a part. In a browser it sees all of its own. */
export const ImageSettingItem = () => (
  <div class={styles.bar}>
    <span>仅可访问部分照片，建议开启「所有照片」</span>
    <button onClick={() => void appNavigator.push('/permissionDialog', { permission: 'photos' })}>
      去设置
    </button>
  </div>
)

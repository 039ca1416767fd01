import { render } from 'preact'
import { installPhone } from './channel/phone'
import { openBrowserPhone } from './host/browser/browser_phone'
import { captureExceptions } from './manager/exception_manager'
import { toNextPageRouteName } from './manager/init_manager'
import { NotificationManager } from './manager/notification_manager'
import { installChatNotification } from './manager/pushed_chats'
import { superviseSession } from './manager/sign_in'
import { routes } from './page/routes'
import { StartNotice } from './page/start_notice'
import { followBackButton } from './widget/back_button'
import { MessageOverlay } from './widget/message_overlay'
import { appNavigator } from './widget/navigator'
import { NavigatorView } from './widget/navigator_view'
import { followPresses } from './widget/press_feedback'
import './widget/styles.css'

const app = document.getElementById('app')!

async function start() {
  appNavigator.install(routes, '/login')
  // One of them comes first. Which one shows when the phone's side is ready, and that takes longer.
  void appNavigator.prefetch('/home')
  void appNavigator.prefetch('/login')
  const phone = await openBrowserPhone()
  installPhone(phone)
  void phone.replaced.then(() => {
    render(<StartNotice text="zelmar 已在另一个窗口中打开" action="在这里使用" />, app)
    for (const { state } of appNavigator.open) state.end()
  })
  superviseSession(() => void appNavigator.pushAlone('/login'))
  installChatNotification(chat => void NotificationManager.showLocalChatNotification(chat))
  void appNavigator.pushAlone(await toNextPageRouteName())
  followBackButton(appNavigator)
  render(
    <>
      <NavigatorView navigator={appNavigator} />
      <MessageOverlay />
    </>,
    app,
  )
}

captureExceptions()
followPresses()
start().catch((error: unknown) => {
  render(<StartNotice text="启动失败，请重试" action="重试" />, app)
  throw error
})

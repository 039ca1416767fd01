// First, since it begins with what takes longest.
import { mayBeSignedIn } from './host/browser/database_start'
import { type JSX, render } from 'preact'
import { installPhone } from './channel/phone'
import { openBrowserPhone } from './host/browser/browser_phone'
import { followNewBuilds } from './host/browser/new_build'
import { CameraManager } from './channel/camera_manager'
import { captureExceptions } from './manager/account/exception_manager'
import { toNextPageRouteName } from './manager/account/init_manager'
import { NotificationManager } from './manager/messages/notification_manager'
import { PrefsAISpeakerSetting } from './manager/settings/prefs_ai_speaker_setting'
import { installChatNotification } from './manager/messages/chat_notification'
import { isSending } from './manager/messages/under_way'
import { superviseSession } from './manager/account/sign_in'
import { firstRoutes } from './page/first_routes'
import { StartNotice } from './page/start_notice'
import { isFull } from './utils/full_phone'
import { followBackButton } from './navigation/back_button'
import { MessageOverlay } from './widget/messages/message_overlay'
import { appNavigator } from './navigation/navigator'
import { NavigatorView } from './widget/shell/navigator_view'
import { loadEmojiFont } from './widget/text/emoji_font'
import { followEnlargement } from './widget/shell/enlarged_page'
import { followKeyboard, isField } from './widget/shell/keyboard'
import { keepBrowserMenuAway } from './widget/shell/browser_menu'
import { followPresses } from './widget/shell/press_feedback'
import { dropLeftCarets } from './widget/shell/left_caret'
import './widget/styles.css'

const app = document.getElementById('app')!
/** By another window of the app: from then on this one only says so, whatever it was about to do. */
let isReplaced = false
/** Left to the first screen and its data before anything else is fetched. In milliseconds. */
const firstScreenTime = 1500

function show(view: JSX.Element) {
  if (isReplaced) return
  // In the way until now.
  app.querySelector('.splash')?.remove()
  render(view, app)
}

async function start() {
  appNavigator.install(firstRoutes, '/login', async () => (await import('./page/routes')).routes)
  // The phone's side takes longer to be ready than its code to come.
  void appNavigator.prefetch(mayBeSignedIn() ? '/home' : '/login')
  const phone = await openBrowserPhone()
  installPhone(phone)
  void phone.replaced.then(() => {
    show(<StartNotice text="zelmar已在另一个窗口中打开" action="在这里使用" />)
    isReplaced = true
    for (const { state } of appNavigator.open) state.end()
  })
  superviseSession(() => void appNavigator.pushAlone('/login'))
  installChatNotification(chat => void NotificationManager.showLocalChatNotification(chat))
  PrefsAISpeakerSetting.openWakeUpDialog = speakerId => appNavigator.push('/robotWakeUpDialog', { speakerId })
  const first = await toNextPageRouteName()
  // Fails here when its code can't be had, where that can be told.
  await firstRoutes[first].load()
  void appNavigator.pushAlone(first)
  followBackButton(appNavigator)
  show(
    <>
      <NavigatorView navigator={appNavigator} />
      <MessageOverlay />
    </>,
  )
  // A phone that can't list its cameras has none.
  setTimeout(() => void CameraManager.init().catch(() => {}), firstScreenTime)
  const whenIdle = (work: () => void) => setTimeout(() => requestIdleCallback(work), firstScreenTime)
  // What comes after a sign-in, and what is opened most; the table of all screens comes with it.
  for (const name of ['/home', '/chat', '/friendList']) whenIdle(() => void appNavigator.prefetch(name))
  whenIdle(loadEmojiFont)
}

captureExceptions()
// On the sign-in page a reload would take away what is being written.
followNewBuilds(appNavigator, () => isSending() || isField(document.activeElement))
followPresses()
keepBrowserMenuAway()
followKeyboard()
followEnlargement()
dropLeftCarets()
start().catch((error: unknown) => {
  if (isReplaced) return
  const text = isFull(error) ? '手机存储空间不足，请清理后重试' : '启动失败，请重试'
  show(<StartNotice text={text} action="重试" />)
  throw error
})

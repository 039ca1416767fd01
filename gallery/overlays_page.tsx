/*
 * Opens each snack bar, toast, dialog and menu from a button of its own, since they are seen only
 * on demand, and shows a Picker directly on the page. The openers table maps a button's name to
 * the call that it makes, with sample texts from the constants above it. Wheel keeps the Picker's
 * index in its own state.
 */
import { useState } from 'preact/hooks'
import { Session } from '../src/model/session'
import { showErrorSnackBar, showInnerChatNotification, showSnackBar, showToast } from '../src/utils/message'
import { BottomMenuAction, showBottomMenu } from '../src/widget/dialogs/bottom_menu'
import { confirmDialog } from '../src/widget/dialogs/confirm_dialog'
import { LoadingDialog, showLoadingDialog } from '../src/widget/dialogs/loading_dialog'
import { appNavigator } from '../src/navigation/navigator'
import { Picker } from '../src/widget/picker'
import { TipDialog } from '../src/widget/dialogs/tip_dialog'
import { people } from './demo'
import { Openers } from './openers'
import { stage } from './stage'

/**
 * 17 characters six times over, 102 in all, to see how a long message wraps.
 */
const long = '服务器返回了一段特别长的错误说明，'.repeat(6)
const session = Session.of({
  sessionId: 'li',
  sessionType: 1,
  chatUser: people[0],
  latestMsg: '[哈哈]你好，今天晚上一起吃饭吗？我请客',
})
const tip = {
  imagePath: 'images/ic_create.png',
  description: '生成语音失败，请重新生成',
  buttonText: '知道了',
}

const openers: Record<string, () => unknown> = {
  snackBar: () => showSnackBar('已保存到相册'),
  errorSnackBar: () => showErrorSnackBar(long),
  toast: () => showToast('已复制到粘贴板'),
  longToast: () => showToast(long, { seconds: 5 }),
  banner: () => showInnerChatNotification(session),
  confirmDialog: () =>
    confirmDialog('确定要退出群聊吗？退出后将不再接收该群的任何消息。', { confirmText: '退出' }),
  confirmDialogWithAction: () => {
    // Lives inside the opener, so each opening of the dialog starts at 0 again.
    let tries = 0
    const action = async () => {
      await new Promise(resolve => setTimeout(resolve, 1000))
      // The first try waits a second, makes tries 1, shows the error and returns false; the second
      // makes it 2 and returns true.
      if (++tries === 1) showErrorSnackBar('第一次总是失败，请再试一次')
      return tries > 1
    }
    return confirmDialog('确定退出群聊？', { confirmText: '退出', action })
  },
  // showLoadingDialog runs at once; what it returns is the function that the timer calls two
  // seconds later.
  loadingDialog: () => setTimeout(showLoadingDialog('正在上传头像'), 2000),
  loadingDialogWithoutText: () => appNavigator.show(LoadingDialog, { description: '' }),
  tipDialog: () => appNavigator.show(TipDialog, tip),
  bottomMenu: () =>
    showBottomMenu([
      BottomMenuAction.TopSession,
      BottomMenuAction.DoNotDisturbSession,
      BottomMenuAction.DeleteSession,
    ]),
}

/**
 * Runs from 1950年 to 2029年; Wheel's starting index of 45 is 1995年.
 */
const years = Array.from({ length: 80 }, (_, index) => `${1950 + index}年`)

function Wheel() {
  const [index, setIndex] = useState(45)
  return (
    <>
      <p>Picker: {years[index]}</p>
      <div style="height: 260px; background: #fff">
        <Picker label="年" items={years} index={index} onChange={setIndex} />
      </div>
    </>
  )
}

export default stage(() => (
  <>
    <Openers openers={openers} />
    <Wheel />
  </>
))

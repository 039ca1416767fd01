import { routes } from '../src/page/routes'
import { appNavigator } from '../src/navigation/navigator'
import { NavigatorView } from '../src/widget/navigator_view'
import { page, PageState } from '../src/navigation/page_state'
import { routeKinds } from '../src/navigation/route_kinds'
import './demo'
import { Openers } from './openers'
import { Phone } from './phone'

const close = () => appNavigator.pop()
const black = { backgroundColor: 0xff000000, textColor: 0xffffffff }
const grey = { backgroundColor: 0xfff5f6f5, textColor: 0xff000000 }

const openers: Record<string, () => unknown> = {
  wakeUp: () => appNavigator.push('/robotWakeUpDialog', { speakerId: 'speaker' }),
  tryAudio: () => appNavigator.push('/tryAudioDialog'),
  checklist: () =>
    appNavigator.push('/checkStartGenAISpeakerDialog', {
      description: (
        <>
          已上传 <b style="color: #f82045">8</b> 段语音，共 62 秒。语音越多，生成的声音就越像你本人。
        </>
      ),
      errorTip: '第3段语音与文本不一致，请重新上传或者修改文本',
      warningTip: '第5段语音的背景声音有些大',
      buttonsData: [
        { ...black, buttonText: '开始生成', onTap: close },
        { ...grey, buttonText: '继续上传', onTap: close },
      ],
    }),
  standIn: () =>
    appNavigator.push('/aiStandInSettingTipDialog', {
      tip: '你还没有AI分身，创建之后，它可以替你和好友聊天',
    }),
}

class DialogsState extends PageState {}
const Dialogs = page(DialogsState, () => (
  <main style="padding: 20px">
    <Openers openers={openers} />
  </main>
))
appNavigator.install(routes, '/login')
if (!appNavigator.top) void appNavigator.show(Dialogs, undefined, routeKinds.instant)

export default () => (
  <Phone>
    <NavigatorView navigator={appNavigator} />
  </Phone>
)

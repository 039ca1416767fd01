import { appNavigator } from '../src/navigation/navigator'
import './demo'
import { Openers } from './openers'
import { stage } from './stage'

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

export default stage(() => <Openers openers={openers} />)

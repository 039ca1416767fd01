import { appNavigator } from '../../../navigation/navigator'
import { page, PageState } from '../../../navigation/page_state'
import { type RouteKind, routeKinds } from '../../../navigation/route_kinds'
import { DirectoryInfo } from '../../../utils/directory_info'
import { showToast } from '../../../utils/message'
import { clearActionButton } from '../../../widget/audio/audio_chat_button'
import { ActionPill } from '../../../widget/chat/action_pill'
import { IconType } from '../../../widget/icons/icon_type'
import { writeVoiceTo } from '../conversation_draft'
import styles from './chat_player_page.module.css'
import type { ChatPlayerPageState } from './chat_player_page_state'

const sheetRoute: RouteKind = { ...routeKinds.dialog, barrier: 0x40000000 }

class SendSheetState extends PageState<{ screen: ChatPlayerPageState }> {}

const SendSheet = page(SendSheetState, ({ state }) => {
  const { screen } = state.args
  return (
    <div class={styles.sheet}>
      <ActionPill
        left={{ icon: IconType.Image, label: '发送图片', onTap: () => void screen.toPhotoSelector() }}
        right={{
          icon: IconType.Keyboard,
          label: '输入文字生成AI语音',
          onTap: () => void writeVoiceTo(screen.session, voice => screen.sendVoice(voice)),
        }}
        path={`${DirectoryInfo.normalChatPath}/pcm`}
        onVoice={voice => {
          state.pop()
          void screen.sendVoice(voice)
        }}
      />
    </div>
  )
})

/** Lets the user answer without leaving the player, which stays paused afterwards. */
export async function showSendActionWidget(screen: ChatPlayerPageState) {
  if (screen.topicMode.isOn) showToast('当前对话已开启话题模式，不支持发送消息')
  else {
    screen.player.pause()
    await appNavigator.show(SendSheet, { screen }, sheetRoute)
  }
  clearActionButton()
}

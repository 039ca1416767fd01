import { appNavigator } from '../../../navigation/navigator'
import { page, PageState } from '../../../navigation/page_state'
import { toFeedbackChat } from '../../../widget/chat/open_chat'
import dialogs from '../../../widget/dialogs/dialogs.module.css'
import { Glyph } from '../../../widget/icons/glyph'
import { failureTexts } from '../../../widget/lists/refresh_state'
import { PagedFooter, TipView } from '../../../widget/state_views'
import { BarAction, Frame } from '../../../widget/frame'
import { OfficialGrid, PersonalGrid } from './speaker_grids'
import styles from './speaker_list.module.css'
import { AISpeakerListPageState } from './speaker_list_states'

const help = [
  'AI语音机器人在聊天、发布动态、发布状态等场景可用，点击「使用」按钮即可全局生效。',
  '文字转语音，单次转换支持200字内，转换语音支持分享至第三方应用。',
  '个性化和专属AI语音机器人需30-60秒左右唤醒时间即可开始为你工作。',
]

class HelpState extends PageState {}

const HelpDialog = page(HelpState, ({ state }) => (
  <div class={`${dialogs.page} ${dialogs.dimmed}`} role="alertdialog" aria-label="使用说明">
    <div class={styles.help}>
      {help.map((text, index) => (
        <p key={index}>
          <b>{index + 1}. </b>
          {text}
        </p>
      ))}
      <button class={dialogs.tipButton} onClick={() => state.pop()}>
        知道啦
      </button>
    </div>
  </div>
))

const showHelp = () => void appNavigator.show(HelpDialog, undefined)

const Heading = ({ title, link, onTap }: { title: string; link?: string; onTap: () => void }) => (
  <div class={styles.heading}>
    <h2>{title}</h2>
    {link && (
      <button onClick={onTap}>
        {link}
        <Glyph name="arrowForward" size={14} />
      </button>
    )}
  </div>
)

interface Props {
  state: AISpeakerListPageState
}

function Directory({ state }: Props) {
  const { official } = state
  const { isFromSelector } = state.args
  return (
    <>
      {!state.isHeadLoading && (
        <section>
          <Heading title="专属" link="全部" onTap={() => void state.showAllUserSpeakers()} />
          <PersonalGrid state={state} opensDetail={!isFromSelector} />
        </section>
      )}
      {official.items.length > 0 && (
        <section>
          <Heading
            title="个性化"
            link={isFromSelector ? undefined : '建议新音色'}
            onTap={() => void toFeedbackChat()}
          />
          <OfficialGrid state={state} opensDetail={!isFromSelector} speakers={official.items} />
        </section>
      )}
      <PagedFooter list={official} />
    </>
  )
}

/** The AI voices: a tab of the home screen, a screen of its own, and the selector of forms that need a voice. */
export const AISpeakerListPage = page(AISpeakerListPageState, ({ state }) => {
  const { isFromHome, isFromSelector } = state.args
  const failure = failureTexts[state.refreshState]
  return (
    <Frame
      title="AI语音机器人"
      onBack={isFromHome ? undefined : () => state.pop()}
      actions={!isFromSelector && <BarAction glyph="help" label="帮助" onTap={showHelp} />}
      onNearEnd={failure ? undefined : state.official.onNearEnd}
    >
      {failure ? (
        <TipView
          image="images/ic_no_network.png"
          text={failure}
          buttonText="刷新页面"
          onTap={() => void state.loadAISpeakers()}
        />
      ) : (
        <Directory state={state} />
      )}
    </Frame>
  )
})

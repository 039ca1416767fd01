import type { Status } from '../../model/status'
import { page, PageState } from '../../navigation/page_state'
import { AudioChatControl } from '../audio/audio_chat_control'
import { Header } from '../avatars/header'
import { DialogActionButton } from '../bars'
import { AgeLabel } from '../text/time_label'
import { AsrContentItem } from '../text/whole_texts'
import { ConditionCard } from './condition_card'
import styles from './user_status_dialog.module.css'

const white: [string, string] = ['#fff', '#fff']

class UserStatusDialogState extends PageState<{ avatar: string; status: Status }> {}

/** A status in large, with its age and its voice. */
export const UserStatusDialog = page(UserStatusDialogState, ({ state }) => {
  const { condition, createdAt, audio } = state.args.status
  return (
    <div class={styles.page} role="dialog" aria-label="状态" data-voice={Boolean(audio)}>
      <div class={styles.card}>
        <ConditionCard condition={condition} size="dialog">
          <header class={styles.head}>
            <Header avatar={state.args.avatar} size={30} borderColor="#fff" borderWidth={1} />
            <div>
              <p class={styles.age}>
                <AgeLabel at={createdAt} />
              </p>
              {audio && (
                <>
                  <AudioChatControl
                    audioId={audio.id}
                    audio={audio}
                    isSender
                    colors={white}
                    widthByDuration={false}
                  />
                  <AsrContentItem text={audio.asrContent} maxWidth={150} asrGradientColors={white} />
                </>
              )}
            </div>
          </header>
        </ConditionCard>
      </div>
      <DialogActionButton onTap={() => state.pop()} />
    </div>
  )
})

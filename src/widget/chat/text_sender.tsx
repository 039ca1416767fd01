import { EmojiUtil } from '../../model/emoji'
import { appNavigator } from '../../navigation/navigator'
import { page } from '../../navigation/page_state'
import { CustomIcon } from '../icons/custom_icon'
import { IconType } from '../icons/icon_type'
import { EmojiField } from '../text/emoji_field'
import composer from './composer.module.css'
import { composerRoute } from './composer_route'
import styles from './text_sender.module.css'
import { type TextSenderArgs, TextSenderState } from './text_sender_state'

const EmotionSelector = ({ onSelect }: { onSelect: (token: string) => void }) => (
  <div class={styles.panel} role="group" aria-label="表情列表">
    {[...EmojiUtil.emojiMap].map(([token, picture]) => (
      <button key={token} aria-label={token.slice(1, -1)} onClick={() => onSelect(token)}>
        <img src={`/${picture}`} alt="" draggable={false} />
      </button>
    ))}
  </div>
)

const EmotionButton = ({ isOn, onTap }: { isOn: boolean; onTap: () => void }) => (
  <button class={styles.emotion} aria-label="表情" aria-pressed={isOn} onClick={onTap}>
    <CustomIcon
      iconType={IconType.Emotion}
      iconWidth={25}
      iconColor="#000"
      color2={isOn ? '#ffde1533' : '#878c841a'}
      color3={isOn ? '#ffae00' : '#878c84'}
      strokeWidth={1.2}
    />
  </button>
)

const TextSender = page(TextSenderState, ({ state }) => (
  <div class={composer.sheet} role="dialog" aria-label="输入文字">
    <div class={styles.bar} data-panel={state.showEmotion}>
      {state.args.showEmotionSelector !== false && (
        <EmotionButton isOn={state.showEmotion} onTap={() => state.updateEmotionStatus(!state.showEmotion)} />
      )}
      <EmojiField
        class={styles.field}
        draft={state.draft}
        hint="请输入..."
        maxLines={3}
        wantsFocus={!state.showEmotion}
        onEdit={(text, caret) => state.edit(text, caret)}
        onTap={() => state.updateEmotionStatus(false)}
      />
      <button
        class={composer.send}
        data-ready={Boolean(state.draft.text)}
        // The keyboard stays up when there is nothing to send.
        onMouseDown={event => event.preventDefault()}
        onClick={() => state.send()}
      >
        发送
      </button>
    </div>
    {state.showEmotion && <EmotionSelector onSelect={token => state.insertEmoji(token)} />}
  </div>
))

/** Lets the user write a text message, and sends it untrimmed. `send` answers whether anybody has taken it. */
export async function writeText(args: TextSenderArgs, send: (text: string) => Promise<boolean>) {
  const text = await appNavigator.show(TextSender, args, composerRoute)
  if (text !== undefined) await args.draft.sendOrKeep(text, () => send(text))
}

import { page } from '../../../navigation/page_state'
import { TextButton } from '../../../widget/bars'
import { Glyph } from '../../../widget/icons/glyph'
import { CachedImage } from '../../../widget/pictures/cached_image'
import { CounterText } from '../../../widget/text/counter_text'
import { TipText } from '../../../widget/tip_text'
import styles from './feedback_page.module.css'
import { FeedbackPageState, longestDescription } from './feedback_page_state'
import { SettingFrame } from './setting_frame'

export const FeedbackPage = page(FeedbackPageState, ({ state }) => (
  <SettingFrame
    state={{ pop: () => state.leave() }}
    title="意见反馈"
    look="grey"
    actions={<TextButton text="发送" onTap={() => state.submit()} />}
  >
    <TipText text="问题与意见" />
    <div class={styles.description}>
      <textarea
        rows={5}
        aria-label="问题与意见"
        placeholder="请详细描述你的问题与意见，以便「zelmar」可以为你提供更好的使用体验"
        value={state.description}
        onInput={event => (state.description = event.currentTarget.value)}
      />
      <CounterText count={state.description.length} limit={longestDescription} />
    </div>
    <TipText text="图片(选填)" />
    <div class={styles.pictures}>
      {state.pictures.map((path, index) => (
        <div key={index} class={styles.picture}>
          <CachedImage url={path} fit="cover" alt={`图片${index + 1}`} />
          <button aria-label={`移除图片${index + 1}`} onClick={() => state.removePicture(index)}>
            <Glyph name="close" size={14} />
          </button>
        </div>
      ))}
      <button class={styles.add} aria-label="添加图片" onClick={() => void state.addPicture()}>
        <Glyph name="add" size={36} />
      </button>
    </div>
  </SettingFrame>
))

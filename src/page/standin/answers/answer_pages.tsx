import { page } from '../../../navigation/page_state'
import { BusyBox } from '../../../widget/waiting/busy_box'
import { EditorFrame, leaveField } from '../../../widget/editor/editor'
import { Frame } from '../../../widget/frame'
import { LoadingView } from '../../../widget/waiting/loading_view'
import { Loading } from '../parts'
import styles from './answer_pages.module.css'
import { AIStandInSettingPageState, AIStandInSettingSinglePageState } from './answer_states'
import type { CategoryAnswer } from './category_answer'

const accent = 'var(--purple-deep)'

function CategoryCard({ answer, onChange }: { answer: CategoryAnswer; onChange: () => void }) {
  const { question, option: options, manualInput, forceInput } = answer.category
  return (
    <section class={styles.card}>
      <h2>{forceInput ? question : `${question}（可选）`}</h2>
      {options.length > 0 && (
        <div class={styles.chips}>
          {options.map(option => (
            <button
              key={option}
              role="checkbox"
              aria-checked={answer.chosen.includes(option)}
              onClick={() => {
                answer.toggle(option)
                onChange()
              }}
            >
              {option}
            </button>
          ))}
        </div>
      )}
      {manualInput && (
        <textarea
          aria-label="自由填写"
          placeholder="自由填写..."
          value={answer.text}
          onInput={({ currentTarget }) => {
            answer.text = currentTarget.value
            onChange()
          }}
        />
      )}
    </section>
  )
}

const Creating = () => (
  <div class={styles.creating} role="alert">
    <img src="/images/ic_ai_standin_header.png" width={60} height={60} alt="" />
    <LoadingView color={accent} />
    <p>
      AI分身创建中，预计
      <br />
      30秒，请稍等片刻...
    </p>
  </div>
)

export const AIStandInSettingPage = page(AIStandInSettingPageState, ({ state }) => {
  const { answer, answers, step } = state
  const done = answer ? (step + 1) / answers.length : 0
  return (
    <div class={styles.page} onPointerDown={leaveField}>
      <Frame
        title="设置AI分身"
        isGrey
        onBack={() => state.pop()}
        header={
          <div class={styles.progress}>
            <i style={{ scale: `${done} 1` }} />
          </div>
        }
        overlay={state.isSubmitting ? <Creating /> : state.isChecking && <BusyBox color={accent} />}
      >
        {answer ? (
          <>
            <p class={styles.step}>
              类别{step + 1}
              <span>（共{answers.length}个类别）</span>
            </p>
            <CategoryCard key={step} answer={answer} onChange={() => state.redraw()} />
            <div class={styles.actions}>
              <button disabled={step === 0} onClick={() => state.previous()}>
                上一个
              </button>
              <button onClick={() => void state.checkStandInKeyContent()}>
                {state.isLastStep ? '创建AI分身' : '下一个'}
              </button>
            </div>
          </>
        ) : (
          <Loading color={accent} />
        )}
      </Frame>
    </div>
  )
})

export const AIStandInSettingSinglePage = page(AIStandInSettingSinglePageState, ({ state }) => (
  <EditorFrame state={state} title={`修改${state.args.settingKey}`} actionText="确定">
    {state.answer ? <CategoryCard answer={state.answer} onChange={() => state.redraw()} /> : <Loading />}
  </EditorFrame>
))

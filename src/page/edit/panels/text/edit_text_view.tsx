import { useEffect, useLayoutEffect, useMemo, useRef } from 'preact/hooks'
import { cssColor } from '../../../../model/color'
import { AppTextStyles, type CustomTextStyle, transparent } from '../../../../model/custom_text_style'
import { RenderElement } from '../../../../model/render_element'
import { PreferenceData } from '../../../../utils/preferences'
import { ShadowSplitLine } from '../../../../widget/bars'
import { Glyph } from '../../../../widget/icons/glyph'
import { blurWhenKeyboardCloses, isEnter } from '../../../../widget/shell/keyboard'
import { useOwnState } from '../../../../widget/use_own_state'
import { InnerTextView } from '../../element/element_content'
import type { EditTextViewProps } from '../../selector/panel_props'
import { AutoFitPill, BottomPanel, CloseButton, ConfirmButton } from '../panel_parts'
import { EditTextViewState } from './edit_text_state'
import styles from './edit_text_view.module.css'
import { styleTabs } from './style_tabs'

type Props = { state: EditTextViewState }

/** A letter on its style's ground, drawn as it would be on the video. */
function Letter({ text, style, fontSize }: { text: string; style: CustomTextStyle; fontSize: number }) {
  const element = useMemo(() => {
    const textStyle = style.copyWith({ fontSize, backgroundColor: transparent })
    return RenderElement.of({ text, textStyle, size: RenderElement.singleLineTextSize(text, textStyle) })
  }, [text, style, fontSize])
  const background = style.backgroundColor === transparent ? undefined : cssColor(style.backgroundColor)
  return (
    <span class={styles.letter} style={{ background }}>
      <span style={{ width: `${element.size.width}px`, height: `${element.size.height}px` }}>
        <InnerTextView element={element} />
      </span>
    </span>
  )
}

function StyleEditor({ state }: Props) {
  const open = styleTabs.find(tab => tab.type === state.openTab)
  return (
    <>
      <h2 class={styles.title}>{open?.title ?? '文字预览'}</h2>
      {open && (
        <div key={open.type} class={styles.strip} role="tabpanel" aria-label={open.title}>
          {open.choices(state)}
        </div>
      )}
      <div class={styles.preview}>
        <span role="img" aria-label={`预览 ${state.previewText}`}>
          <Letter text={state.previewText} style={state.textStyle} fontSize={36} />
        </span>
        <div class={styles.tabs} role="tablist">
          {styleTabs.map(tab => (
            <button
              key={tab.type}
              role="tab"
              aria-label={tab.label}
              aria-selected={tab === open}
              onClick={() => state.toggleTab(tab.type)}
            >
              {tab.label}
              <span class={styles.swatch}>{tab.swatch(state.textStyle)}</span>
            </button>
          ))}
        </div>
      </div>
    </>
  )
}

const Templates = ({ state }: Props) => (
  <div class={styles.strip} role="group" aria-label="样式">
    {AppTextStyles.templates.map((template, index) => (
      <button
        key={index}
        class={styles.template}
        aria-label={index ? `样式 ${index}` : '无样式'}
        onClick={() => state.chooseTemplate(template)}
      >
        {index ? <Letter text="T" style={template} fontSize={20} /> : <Glyph name="block" size={20} />}
      </button>
    ))}
  </div>
)

/** The panel over the keyboard in which a text is typed and styled. It is open while its field has the focus. */
export function EditTextView(props: EditTextViewProps) {
  const { request, onClose } = props
  const state = useOwnState(EditTextViewState, props)
  const field = useRef<HTMLInputElement>(null)
  useLayoutEffect(() => {
    if (request) request.confirm = () => state.onInputFinish()
    if (request?.element) state.setEditData(request.element)
    // Still within the user's tap, or a phone would raise no keyboard.
    field.current?.focus({ preventScroll: true })
  }, [request])
  const isOpen = request !== undefined
  // The panel goes with the keyboard, also by the phone's back button.
  useEffect(() => (isOpen ? blurWhenKeyboardCloses() : undefined), [isOpen])
  if (!isOpen) return null

  const header = (
    <>
      <CloseButton onTap={onClose} />
      <AutoFitPill
        isOn={state.isAutoFit}
        preference={PreferenceData.isAutoFitText}
        onChanged={isOn => (state.isAutoFit = isOn)}
      />
      <ConfirmButton isEnabled={state.text !== ''} onTap={() => state.onInputFinish()} />
    </>
  )
  const keepFocus = (event: Event) => event.target !== field.current && event.preventDefault()
  return (
    <div
      class={styles.editor}
      onPointerDown={keepFocus}
      onFocusOut={({ currentTarget, relatedTarget }) =>
        currentTarget.contains(relatedTarget as Node | null) || onClose()
      }
    >
      <ShadowSplitLine />
      <BottomPanel label="文字" header={header}>
        <StyleEditor state={state} />
        <Templates state={state} />
        <input
          ref={field}
          class={styles.field}
          aria-label="请输入文字"
          placeholder="请输入文字"
          enterKeyHint="done"
          value={state.text}
          onInput={({ currentTarget }) => (state.text = currentTarget.value)}
          onKeyDown={event => isEnter(event) && state.onInputFinish()}
        />
      </BottomPanel>
    </div>
  )
}

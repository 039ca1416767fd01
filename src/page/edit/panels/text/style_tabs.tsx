import type { ComponentChildren } from 'preact'
import { cssColor } from '../../../../model/color'
import { AppColors, type CustomTextStyle, TextAlign, transparent } from '../../../../model/custom_text_style'
import { ResourceState, TextActionType } from '../../../../model/enum/editor'
import { Glyph, type GlyphName } from '../../../../widget/icons/glyph'
import { Spinner } from '../../../../widget/waiting/spinner'
import type { EditTextViewState } from './edit_text_state'
import styles from './edit_text_view.module.css'

/** One thing about a text's look that the user can choose. */
interface StyleTab {
  type: TextActionType
  label: string
  title: string
  /** Shows what is chosen, below the label. */
  swatch(style: CustomTextStyle): ComponentChildren
  choices(state: EditTextViewState): ComponentChildren
}

type ColorField = 'color' | 'strokeColor' | 'backgroundColor' | 'shadowColor'

const white = 0xffffffff

/** No colour is shown as a chequerboard. */
const Paint = ({ color }: { color: number }) => (
  <i
    class={styles.paint}
    data-transparent={color === transparent}
    data-white={color === white}
    style={{ color: cssColor(color) }}
  />
)

const colorTab = (type: TextActionType, label: string, field: ColorField): StyleTab => ({
  type,
  label,
  title: `${label}颜色`,
  swatch: style => <Paint color={style[field]} />,
  choices: state =>
    AppColors.colors
      .filter(color => field !== 'color' || color !== transparent)
      .map(color => (
        <button
          key={color}
          class={styles.chip}
          aria-label={color === transparent ? '透明' : `颜色 ${cssColor(color).slice(0, 7)}`}
          onClick={() => state.changeStyle({ [field]: color })}
        >
          <Paint color={color} />
        </button>
      )),
})

const alignments: { textAlign: TextAlign; label: string; glyph: GlyphName }[] = [
  { textAlign: TextAlign.left, label: '左对齐', glyph: 'alignLeft' },
  { textAlign: TextAlign.right, label: '右对齐', glyph: 'alignRight' },
  { textAlign: TextAlign.center, label: '居中对齐', glyph: 'alignCenter' },
  { textAlign: TextAlign.justify, label: '两端对齐', glyph: 'alignJustify' },
]

const alignTab: StyleTab = {
  type: TextActionType.Align,
  label: '对齐',
  title: '对齐类型',
  swatch: style => (
    <Glyph
      name={alignments.find(each => each.textAlign === style.textAlign)?.glyph ?? 'alignLeft'}
      size={16}
    />
  ),
  choices: state =>
    alignments.map(({ textAlign, label, glyph }) => (
      <button
        key={label}
        class={styles.alignment}
        aria-label={label}
        aria-pressed={textAlign === state.textStyle.textAlign}
        onClick={() => state.changeStyle({ textAlign })}
      >
        <Glyph name={glyph} size={24} />
      </button>
    )),
}

const badges: Partial<Record<ResourceState, () => ComponentChildren>> = {
  [ResourceState.Cloud]: () => <Glyph name="cloudDownload" size={12} color="var(--unchosen)" />,
  [ResourceState.Downloading]: () => <Spinner size={12} color="var(--accent)" track="transparent" />,
}

const familyTab: StyleTab = {
  type: TextActionType.Family,
  label: '字体',
  title: '字体选择',
  swatch: style => style.familyName,
  choices: state =>
    state.fonts.map(font => (
      <button
        key={font.name}
        class={styles.font}
        aria-pressed={font.name === state.textStyle.familyName}
        onClick={() => void state.chooseFont(font)}
      >
        {font.name}
        {font.state in badges && <i>{badges[font.state]?.()}</i>}
      </button>
    )),
}

export const styleTabs = [
  colorTab(TextActionType.Text, '文字', 'color'),
  colorTab(TextActionType.Stroke, '描边', 'strokeColor'),
  colorTab(TextActionType.Background, '背景', 'backgroundColor'),
  colorTab(TextActionType.Shadow, '阴影', 'shadowColor'),
  alignTab,
  familyTab,
]

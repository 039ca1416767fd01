import { AppTextStyles, type CustomTextStyle, systemFontName } from '../../../../model/custom_text_style'
import { ResourceState, type TextActionType } from '../../../../model/enum/editor'
import type { RenderElement } from '../../../../model/render_element'
import { graphemesOf } from '../../../../model/graphemes'
import { PageState, state } from '../../../../navigation/page_state'
import { DirectoryInfo } from '../../../../utils/directory_info'
import { PreferenceData } from '../../../../utils/preferences'
import { EditConfig, type FontEntry } from '../../edit_config'
import type { EditTextViewProps } from '../../selector/panel_props'
import { type Font, registerFont } from './fonts'

const systemFont: Font = { name: systemFontName, url: '', state: ResourceState.Downloaded }

async function fontOf({ name, url }: FontEntry): Promise<Font> {
  const font = { name, url, state: ResourceState.Cloud }
  if ((await DirectoryInfo.objectCacheFileExists(url)) && (await registerFont(font)))
    font.state = ResourceState.Downloaded
  return font
}

/** Lives as long as the editor: text, style and tab are kept from one opening to the next. */
export class EditTextViewState extends PageState<EditTextViewProps> {
  @state accessor text = ''
  /** Replaced and never changed, since it may be a template's or an element's. */
  @state accessor textStyle = AppTextStyles.whiteBlack
  @state accessor isAutoFit = PreferenceData.isAutoFitText.getValue()
  @state accessor openTab: TextActionType | undefined
  @state accessor fonts = [systemFont]

  get previewText() {
    return graphemesOf(this.text)[0] ?? 'T'
  }

  override initState() {
    void this.#initFonts()
  }

  setEditData({ text, textStyle, isAutoFit }: RenderElement) {
    this.text = text
    this.textStyle = textStyle ?? this.textStyle
    this.isAutoFit = isAutoFit
  }

  toggleTab(tab: TextActionType) {
    this.openTab = tab === this.openTab ? undefined : tab
  }

  changeStyle(changes: Partial<CustomTextStyle>) {
    this.textStyle = this.textStyle.copyWith(changes)
  }

  chooseTemplate(template: CustomTextStyle) {
    this.textStyle = template.copyWith({ fontSize: this.textStyle.fontSize })
  }

  async chooseFont(font: Font) {
    if (font.state !== ResourceState.Downloaded) {
      font.state = ResourceState.Downloading
      this.redraw()
      font.state = (await registerFont(font)) ? ResourceState.Downloaded : ResourceState.Cloud
    }
    if (font.state === ResourceState.Downloaded) this.changeStyle({ fontFamily: font.name })
    else this.redraw()
  }

  onInputFinish() {
    const { text } = this
    this.text = ''
    if (text) this.args.onFinish(text, this.textStyle.copyWith(), this.isAutoFit)
    else this.args.onClose()
  }

  async #initFonts() {
    const entries = await EditConfig.readFontConfigFile()
    this.fonts = [systemFont, ...(await Promise.all(entries.map(fontOf)))]
  }
}

import { Language } from '../../../model/enum/named_enums'
import { appNavigator } from '../../../navigation/navigator'
import { page, PageState, state } from '../../../navigation/page_state'
import { routeKinds } from '../../../navigation/route_kinds'
import { TextButton } from '../../../widget/bars'
import { Sheet } from '../../../widget/dialogs/sheet'
import { Picker } from '../../../widget/picker'
import { Advice } from '../../../widget/frame'
import styles from './training.module.css'

export const languageNames: Record<Language, string> = {
  [Language.UnKnown]: '未知语言',
  [Language.ZH]: '中文',
  [Language.EN]: '英文',
  [Language.JA]: '日文',
}

class LanguageSheetState extends PageState<{ languages: Language[]; tip: string }, Language> {
  @state accessor index = 0
}

const LanguageSheet = page(LanguageSheetState, ({ state: sheet }) => {
  const { languages, tip } = sheet.args
  return (
    <Sheet class={styles.sheet} label="切换克隆语言" onClose={() => sheet.pop()}>
      <header>
        <TextButton text="取消" onTap={() => sheet.pop()} />
        <h2>切换克隆语言</h2>
        <TextButton text="确定" onTap={() => sheet.pop(languages[sheet.index])} />
      </header>
      <Advice text={tip} isPill />
      <Picker
        label="克隆语言"
        items={languages.map(language => languageNames[language])}
        index={sheet.index}
        onChange={index => (sheet.index = index)}
      />
    </Sheet>
  )
})

/** Gives the language that the user confirms, once the sheet has closed. */
export const chooseLanguage = (languages: Language[], tip: string) =>
  appNavigator.show(LanguageSheet, { languages, tip }, routeKinds.actionSheet)

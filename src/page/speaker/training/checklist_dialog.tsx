import { appNavigator } from '../../../navigation/navigator'
import type { DialogButton } from '../../../navigation/route_types'
import { showToast } from '../../../utils/message'
import type { Checklist, Choice } from './checklist'

export interface ChecklistTexts {
  tips: [string, string]
  /** On the only button, while clips are missing. */
  upload: string
}

const [black, white] = [0xff000000, 0xffffffff]

/** Shows what has to be right before a voice is made. Gives the user's choice, once the dialog has closed. */
export async function showChecklist(
  { errorTip, warningTip, choices, refusal }: Checklist,
  { tips, upload }: ChecklistTexts,
): Promise<Choice | undefined> {
  const looks: Record<Choice, Omit<DialogButton, 'onTap'>> = {
    upload: { buttonText: upload, backgroundColor: black, textColor: white },
    start: { buttonText: '开始生成AI语音机器人', backgroundColor: black, textColor: white },
    more: { buttonText: '再上传10条语音', backgroundColor: 0xffd7ff24, textColor: black },
    later: { buttonText: '等会儿，我再想想', backgroundColor: 0xffefefef, textColor: black },
  }
  let chosen: Choice | undefined
  const choose = (choice: Choice) => {
    if (choice === 'start' && refusal) return showToast(refusal, { seconds: 5 })
    if (chosen) return
    chosen = choice
    appNavigator.pop()
  }
  await appNavigator.push('/checkStartGenAISpeakerDialog', {
    description: (
      <>
        <b>Tip1:</b>
        {`${tips[0]}\n\n`}
        <b>Tip2:</b>
        {tips[1]}
      </>
    ),
    errorTip,
    warningTip,
    buttonsData: choices.map(choice => ({ ...looks[choice], onTap: () => choose(choice) })),
  })
  return chosen
}

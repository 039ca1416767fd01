import { installMessenger } from '../utils/message'

/** For tests: gives a list that grows with every toast and snack bar from now on. */
export function hearMessages(): string[] {
  const said: string[] = []
  const note = (text: string) => void said.push(text)
  installMessenger({ showSnackBar: note, showToast: note })
  return said
}

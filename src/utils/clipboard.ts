import { showToast } from './message'

export async function copyText(text: string) {
  await navigator.clipboard.writeText(text)
  showToast('已复制到粘贴板')
}

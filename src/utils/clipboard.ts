import { showToast } from './message'

export async function copyText(text: string) {
  try {
    await navigator.clipboard.writeText(text)
    showToast('已复制到粘贴板')
  } catch {
    // The browser may refuse the clipboard.
    showToast('复制失败')
  }
}

import { extensionOf } from '../../../utils/file_type'

/** Where a download arrives, in the user's words. Its name, with a number in it, would help nobody to find it. */
const downloads = '手机的“下载”文件夹'

/**
 * Puts a copy of a file among the user's downloads, where the phone's gallery finds it, and answers where that is. Its
 * name ends as the content says: whoever has sent it may have called it anything.
 */
export async function giveToUser(file: Blob, title = `zelmar_${Date.now()}`): Promise<string> {
  const extension = (await extensionOf(file)) || 'bin'
  const link = document.createElement('a')
  link.href = URL.createObjectURL(file)
  link.download = `${title}.${extension}`
  link.click()
  // The browser has its own copy by then.
  setTimeout(() => URL.revokeObjectURL(link.href), 60_000)
  return downloads
}

import { extensionOf } from './file_type'

/**
 * Puts a copy of a file among the user's downloads, where the phone's gallery finds it, and answers its name there. That
 * ends as the content says: whoever has sent it may have called it anything.
 */
export async function giveToUser(file: Blob, title = `zelmar_${Date.now()}`): Promise<string> {
  const name = `${title}.${(await extensionOf(file)) || 'bin'}`
  const link = document.createElement('a')
  link.href = URL.createObjectURL(file)
  link.download = name
  link.click()
  // The browser has its own copy by then.
  setTimeout(() => URL.revokeObjectURL(link.href), 60_000)
  return name
}

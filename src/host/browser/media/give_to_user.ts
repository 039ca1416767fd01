import { extensionOf } from './file_type'

/** Puts a copy of a file among the user's downloads, where the phone's gallery finds it. Answers its name there. */
export async function giveToUser(file: Blob, path: string): Promise<string> {
  const name = path.slice(path.lastIndexOf('/') + 1)
  // Stored files are called by what they are to us: "image", "audio".
  const given = name.includes('.') ? name : `zelmar_${Date.now()}.${await extensionOf(file)}`
  const link = document.createElement('a')
  link.href = URL.createObjectURL(file)
  link.download = given
  link.click()
  // The browser has its own copy by then.
  setTimeout(() => URL.revokeObjectURL(link.href), 60_000)
  return given
}

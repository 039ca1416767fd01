import type { Host } from '.'
import { extensionOf } from '../../../utils/file_type'
import { giveToUser } from './give_to_user'

/** The sheet refuses a file whose type isn't told. */
const types: Record<string, string> = {
  png: 'image/png',
  jpg: 'image/jpeg',
  webp: 'image/webp',
  mp3: 'audio/mpeg',
  wav: 'audio/wav',
  ogg: 'audio/ogg',
  m4a: 'audio/x-m4a',
  mp4: 'video/mp4',
}

/** In characters, which take up to four of the 255 bytes that a file's name may have. */
const longestName = 40

/** Any text as the name of a file. */
function nameOf(title: string) {
  const plain = title.replace(/[\p{Cc}\s/\\:*?"<>|.]+/gu, ' ').trim()
  return Array.from(plain).slice(0, longestName).join('') || 'zelmar'
}

export const open = ({ files }: Host) => ({
  async shareFile({ path, title }: { path: string; title: string }): Promise<string> {
    const content = await files.read(path)
    const extension = await extensionOf(content)
    const file = new File([content], `${nameOf(title)}.${extension || 'bin'}`, { type: types[extension] })
    return (await isOffered(file)) ? '' : giveToUser(content, nameOf(title))
  },
})

/** Whether the user has seen the sheet, whatever he did there. It opens only shortly after a tap. */
async function isOffered(file: File): Promise<boolean> {
  if (!navigator.canShare?.({ files: [file] })) return false
  return navigator.share({ files: [file] }).then(
    () => true,
    (error: DOMException) => error.name === 'AbortError',
  )
}

import { phone } from '../channel/phone'
import { DirectoryInfo } from './directory_info'

export const exists = (path: string): Promise<boolean> => phone().files.exists(path)

export async function deleteIfExists(path: string) {
  if (await exists(path)) await phone().files.delete(path)
}

let saved = 0

/** Keeps a picture for as long as the user works on it; gives its path. */
export async function saveBytesToFile(bytes: Uint8Array<ArrayBuffer>): Promise<string> {
  // Several pictures can come within one millisecond.
  const path = `${DirectoryInfo.tempPath}/${Date.now()}_${saved++}.png`
  await phone().files.write(path, bytes)
  return path
}

const units = ['B', 'KB', 'MB', 'GB']

/** In the largest unit of which there is a whole one. */
export function formatSize(bytes: number): string {
  let size = bytes
  let unit = 0
  for (; size >= 1024 && unit < units.length - 1; unit++) size /= 1024
  return Math.trunc(size) + units[unit]!
}

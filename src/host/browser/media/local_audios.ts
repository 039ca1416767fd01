import type { Files } from '../../../channel/phone'
import { formatSize } from '../../../utils/utils'
import { pickFiles } from '../pick_files'
import { durationOf } from './sounds'

/**
 * The sound files that the user has ever chosen, the newest first, after offering to choose more: a page can't look
 * for files by itself. They lie outside every cache that the app cleans.
 */
export async function localAudios(files: Files) {
  const folder = `${files.supportDirectory}/imported/audio`
  const chosen = await pickFiles('audio/*')
  // The time tells them apart, and leads their names.
  const now = Date.now()
  for (const [index, file] of chosen.entries())
    await files.write(`${folder}/${now + index}_${file.name}`, file)
  const entries = (await files.list(folder)).map(async ({ path, size }) => {
    const [, id = '', name = ''] = /(\d+)_([^/]*)$/.exec(path) ?? []
    const duration = await durationOf(await files.read(path)).catch(() => 0)
    const time = new Date(Number(id)).toLocaleDateString('zh-CN')
    return { id: Number(id), path, name, size: formatSize(size), duration, time }
  })
  return (await Promise.all(entries)).sort((one, other) => other.id - one.id)
}

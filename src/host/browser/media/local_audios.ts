import type { Files } from '../../../channel/phone'
import { DirectoryInfo } from '../../../utils/directory_info'
import { formatSize } from '../../../utils/files'
import { pickFiles } from '../pick_files'
import { durationOf } from './sounds'
import { tellUnreadable } from './unreadable'

/**
 * The sound files that the user has chosen, the newest first, after offering to choose more: a page can't look for
 * files by itself. The phone still has them, so these copies go when the user cleans the running cache.
 */
export async function localAudios(files: Files) {
  const folder = `${DirectoryInfo.tempPath}/chosen_audio`
  // Earlier ones lie where nothing is ever cleaned.
  for (const { path } of await files.list(`${files.supportDirectory}/imported/audio`))
    await files.move(path, `${folder}${path.slice(path.lastIndexOf('/'))}`)
  const chosen = await pickFiles('audio/*')
  // The time tells them apart, and leads their names.
  const now = Date.now()
  for (const [index, file] of chosen.entries())
    // One that lies in a cloud, say, can't be read without a network.
    await files
      .write(`${folder}/${now + index}_${file.name}`, file)
      .catch(error => tellUnreadable(file, error))
  const entries = (await files.list(folder)).map(async ({ path, size }) => {
    const [, id = '', name = ''] = /(\d+)_([^/]*)$/.exec(path) ?? []
    const duration = await durationOf(await files.read(path)).catch(() => 0)
    const time = new Date(Number(id)).toLocaleDateString('zh-CN')
    return { id: Number(id), path, name, size: formatSize(size), duration, time }
  })
  return (await Promise.all(entries)).sort((one, other) => other.id - one.id)
}

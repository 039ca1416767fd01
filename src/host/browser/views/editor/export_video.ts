import type { ViewHost } from '../../../views'
import type { Edit } from './edit'
import { mix, type SoundStore } from './sound'
import type { Studio } from './studio'

/** Writes the video and its cover, and tells the app how far it is. Answers whether both are there. */
export async function exportVideo(
  edit: Edit,
  paths: { video: string; cover: string },
  { studio, sounds, host: { files, emit } }: { studio: Studio; sounds: SoundStore; host: ViewHost },
): Promise<boolean> {
  let told = -1
  const report = (done: number) => {
    const progress = Math.floor(done * 100)
    if (progress !== told) emit({ progress, isDone: false })
    told = progress
  }
  try {
    const { video, cover } = await studio.run('encode', edit, await mix(edit, sounds), report)
    await files.write(paths.video, video)
    await files.write(paths.cover, cover)
  } catch (error) {
    console.warn('The export failed:', error)
    emit({ tip: '视频导出失败' })
    return false
  }
  emit({ progress: 100, isDone: true })
  return true
}

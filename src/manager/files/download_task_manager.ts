import { CommonPlugin } from '../../channel/common_plugin'
import { eventBus } from '../../eventbus/event_bus'
import { DownloadProgressUpdateEvent } from '../../eventbus/events'
import { showToast } from '../../utils/message'
import { fetchFile } from './source_url'

export interface DownloadTask {
  taskId: string
  /** In bytes. */
  received: number
  total: number
}

let ids = 0
const changed = () => eventBus.fire(new DownloadProgressUpdateEvent())

/**
 * Pictures and videos on their way to the phone's cache, and from there to the user's own files. Screens draw the
 * progress of an address from `tasks`, at each `DownloadProgressUpdateEvent`.
 */
export const DownloadTaskManager = {
  tasks: new Map<string, DownloadTask>(),

  /** False for a file that couldn't be had. One that was removed meanwhile isn't given to the user, nor missed by him. */
  async addDownloadTask(url: string, { isImage = false, isVideo = false } = {}): Promise<boolean> {
    const { tasks } = DownloadTaskManager
    // Shows a little from the start.
    const task = { taskId: DownloadTaskManager.genTaskId(), received: 2, total: 100 }
    const isCurrent = () => tasks.get(url) === task
    tasks.set(url, task)
    changed()
    const { code, path } = await fetchFile(url, (part, bytes) => {
      if (!isCurrent() || part <= task.received / task.total) return
      Object.assign(task, bytes)
      changed()
    })
    if (!isCurrent()) return true
    tasks.delete(url)
    try {
      if (code === 0 && isVideo) {
        await CommonPlugin.saveVideoToGallery(path)
        showToast('视频已保存到相册')
      }
      if (code === 0 && isImage) {
        await CommonPlugin.saveImageToGallery(path)
        showToast('图片已保存到相册')
      }
    } finally {
      changed()
    }
    return code === 0
  },

  /** The transfer goes on, but nobody hears of it any more. */
  removeDownloadTask(url: string) {
    DownloadTaskManager.tasks.delete(url)
    changed()
  },

  /** Digits, and never the same twice. The video editor's elements take their ids here, too. */
  genTaskId: () => `${Date.now()}${ids++}`,
}

import { CommonPlugin } from '../channel/common_plugin'
import { eventBus } from '../eventbus/event_bus'
import { DownloadProgressUpdateEvent } from '../eventbus/events'
import { showToast } from '../utils/message'
import { cachePath, download } from './source_url'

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

  /** Answers whether the file is in the cache. One that was removed meanwhile isn't given to the user. */
  async addDownloadTask(url: string, { isImage = false, isVideo = false } = {}): Promise<boolean> {
    const { tasks } = DownloadTaskManager
    // Shows a little from the start.
    const task = { taskId: DownloadTaskManager.genTaskId(), received: 2, total: 100 }
    const isCurrent = () => tasks.get(url) === task
    tasks.set(url, task)
    changed()
    const { code } = await download(url, (received, total) => {
      // An unknown total is negative.
      if (!isCurrent() || received / total <= task.received / task.total) return
      Object.assign(task, { received, total })
      changed()
    })
    if (!isCurrent()) return code === 0
    tasks.delete(url)
    const path = cachePath(url)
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

import { DownloadProgressUpdateEvent } from '../eventbus/events'
import { DownloadTaskManager } from '../manager/files/download_task_manager'
import { useEvent, useRedraw } from './use_event'

/**
 * How much of a file has come, from 0 to 1, while it is being fetched in order to be saved; otherwise nothing. Saving it
 * again meanwhile calls that off, so its button must tell.
 */
export function useDownload(url: string): number | undefined {
  useEvent(DownloadProgressUpdateEvent, useRedraw())
  const task = DownloadTaskManager.tasks.get(url)
  return task && task.total && task.received / task.total
}

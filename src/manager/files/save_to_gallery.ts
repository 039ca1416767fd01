import { CommonPlugin } from '../../channel/common_plugin'
import { HttpErrorResponse } from '../../net/network'
import { showErrorSnackBar, showToast } from '../../utils/message'
import { DownloadTaskManager } from './download_task_manager'
import { localPath } from './source_url'

// What is on this phone is saved at once. Anything else is fetched first, and saving it again meanwhile calls that off.

export const pictureSavedAs = (place: string) => `已保存图片到${place}`

/** `toast` words what the user reads when the picture was there already. */
export const savePicture = (value: string, toast = pictureSavedAs) =>
  save(value, { isImage: true }, async path => toast(await CommonPlugin.saveImageToGallery(path)))

export const saveVideo = (value: string) =>
  save(value, { isVideo: true }, async path => {
    await CommonPlugin.saveVideoToGallery(path)
    return '视频已保存到相册'
  })

type Kind = Parameters<typeof DownloadTaskManager.addDownloadTask>[1]

async function save(value: string, kind: Kind, give: (path: string) => Promise<string>) {
  if (!value) return
  if (DownloadTaskManager.tasks.has(value)) return DownloadTaskManager.removeDownloadTask(value)
  try {
    const path = await localPath(value)
    if (path) showToast(await give(path))
    else if (!(await DownloadTaskManager.addDownloadTask(value, kind)))
      showErrorSnackBar(HttpErrorResponse.downloadError.msg)
  } catch (error) {
    showErrorSnackBar('保存失败，请重试')
    throw error
  }
}

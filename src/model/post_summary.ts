import type { Media } from './chat'

/** What a post is made of, in words that follow its author's name: "发布了1段文字和2张图片". */
export function postContents({ content, audio, video, albumPaths }: Media): string {
  const said = `${content ? '1段文字' : ''}${audio ? '1条语音' : ''}`
  const shown = `${video ? '1条视频' : ''}${albumPaths.length ? `${albumPaths.length}张图片` : ''}`
  return `发布了${said}${said && shown && '和'}${shown}`
}

export const postSummary = (media: Media): string => media.user.formatDisplayName + postContents(media)

import { HttpErrorResponse } from '../../net/network'
import type { BaseResponse } from '../../net/response/base_response'
import { Glyph } from '../icons/glyph'
import styles from './error_tips.module.css'

type ErrorTexts = Partial<Record<number, string>>

const { ossFileExpired, ossFileNotFound, ossUnexpectedError, videoPlayUnexpectedError } = HttpErrorResponse

const imageErrors: ErrorTexts = {
  [ossFileExpired.code]: '图片过期或被清理',
  [ossFileNotFound.code]: '图片走丢了',
  [ossUnexpectedError.code]: '图片访问出错',
}
const videoErrors: ErrorTexts = {
  [ossFileExpired.code]: '视频过期或被清理',
  [ossFileNotFound.code]: '视频走丢了',
  [ossUnexpectedError.code]: '视频访问出错',
  [videoPlayUnexpectedError.code]: '视频播放出错',
}

interface ErrorTipProps {
  response: BaseResponse
  /** As in CSS. */
  borderRadius?: string
}

const errorTip =
  (texts: ErrorTexts) =>
  ({ response, borderRadius }: ErrorTipProps) => (
    <div
      class={styles.error}
      style={{ borderRadius }}
      role="img"
      aria-label={texts[response.code] ?? response.msg}
    >
      <Glyph name="errorOutline" size={30} />
      {texts[response.code] ?? response.msg}
    </div>
  )

/** Lies over the place of a picture that can't be shown. */
export const ImageErrorTip = errorTip(imageErrors)
export const VideoPlayErrorTip = errorTip(videoErrors)

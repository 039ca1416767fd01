import { MediaPermissionType } from '../model/enum/enums'
import { HttpErrorResponse } from '../net/network'
import type { BaseResponse } from '../net/response/base_response'
import { CustomIcon } from './icons/custom_icon'
import { Glyph } from './icons/glyph'
import { IconType } from './icons/icon_type'
import { appNavigator } from '../navigation/navigator'
import { permissionOptions } from './post_visibility'
import styles from './tips.module.css'

/** A grey bar over a part of a list. */
export const TipText = ({ text }: { text: string }) => <p class={styles.bar}>{text}</p>

/** Stands in for a comment that was deleted. */
export const TipChat = ({ isSender }: { isSender: boolean }) => (
  <div class={styles.deleted} data-sender={isSender}>
    已删除
  </div>
)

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

/** Stands over an album of which the app sees only a part. In a browser it sees all of its own. */
export const ImageSettingItem = () => (
  <div class={styles.partOfPhotos}>
    <span>仅可访问部分照片，建议开启「所有照片」</span>
    <button onClick={() => void appNavigator.push('/permissionDialog', { permission: 'photos' })}>
      去设置
    </button>
  </div>
)

const unknownPermission = { icon: IconType.Warning, title: '请升级' }

/** Who may see a post. */
export function MediaPermissionItem({ value, onTap }: { value: number; onTap: () => void }) {
  const known: MediaPermissionType = Math.min(
    Math.max(value, MediaPermissionType.UnKnown),
    MediaPermissionType.SomeFriendsUnReadable,
  )
  const { icon, title } = permissionOptions.find(option => option.value === known) ?? unknownPermission
  return (
    <button class={styles.permission} onClick={onTap}>
      <CustomIcon iconType={icon} iconWidth={12} iconColor="#000" strokeWidth={1} />
      {title}
    </button>
  )
}

export const CounterText = ({ count, limit }: { count: number; limit: number }) => (
  <span class={styles.counter}>
    {count}/{limit}
  </span>
)

/** Leads from a message that was found to its place in the conversation. */
export const LocateToChatRecord = ({ onTap }: { onTap: () => void }) => (
  <button class={styles.locate} onClick={onTap}>
    定位到聊天记录
  </button>
)

/**
 * The round corners of one picture in a row of `count`, as in CSS: the row as a whole is round outside. The upper left
 * corner has a radius of its own.
 */
export function imageBorderRadius(index: number, count: number, first: number, others: number): string {
  const isAlone = count === 1
  // Rows are never longer than three; a longer one isn't a row.
  const isFirst = isAlone || index === 0 || count > 3
  const isLast = isAlone || (!isFirst && index >= count - 1)
  const corners = [isFirst && first, isLast && others, isLast && others, isFirst && others]
  return corners.map(radius => `${radius || 0}px`).join(' ')
}

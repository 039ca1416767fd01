// Labels of points in time, given in seconds since the epoch, as people here read them.

/** Two digits. */
export const formatTime = (number: number): string => String(number).padStart(2, '0')

const weekdays = ['周日', '周一', '周二', '周三', '周四', '周五', '周六']

interface Moment {
  date: Date
  now: Date
  /** Whole hours since then; negative for a time to come. */
  hours: number
  clock: string
}

function momentOf(timeStamp: number): Moment {
  const date = new Date(timeStamp * 1000)
  const now = new Date()
  const hours = Math.trunc((now.getTime() - date.getTime()) / 3_600_000)
  return { date, now, hours, clock: `${formatTime(date.getHours())}:${formatTime(date.getMinutes())}` }
}

const monthAndDay = (date: Date) => `${date.getMonth() + 1}月${date.getDate()}日`

/** Within the last day; nothing for what is older. */
function recentLabel({ date, now, hours, clock }: Moment): string | undefined {
  if (hours >= 24) return undefined
  return date.getDate() === now.getDate() ? clock : `昨天 ${clock}`
}

const weekdayLabel = ({ date, hours, clock }: Moment) =>
  hours < 7 * 24 ? `${weekdays[date.getDay()]} ${clock}` : undefined

/** For conversations: a date comes with the time of day, unless the tail is hidden. */
export function formatChatTimeStamp(timeStamp: number, { hideTailWhenShowDate = false } = {}): string {
  const moment = momentOf(timeStamp)
  const { date, now, clock } = moment
  const year = date.getFullYear() === now.getFullYear() ? '' : `${date.getFullYear()}年`
  const tail = hideTailWhenShowDate ? '' : ` ${clock}`
  return recentLabel(moment) ?? weekdayLabel(moment) ?? year + monthAndDay(date) + tail
}

export function formatTimeStampIgnoreYear(timeStamp: number): string {
  const moment = momentOf(timeStamp)
  const beforeYesterday = moment.hours < 48 ? `前天 ${moment.clock}` : undefined
  return recentLabel(moment) ?? beforeYesterday ?? weekdayLabel(moment) ?? monthAndDay(moment.date)
}

/** How long ago: for posts, collections and statuses. */
export function formatTimeStamp(timeStamp: number): string {
  const seconds = Math.trunc(Date.now() / 1000 - timeStamp)
  if (seconds < 60) return '刚刚'
  if (seconds < 3600) return `${Math.trunc(seconds / 60)}分钟前`
  if (seconds < 86_400) return `${Math.trunc(seconds / 3600)}小时前`
  return `${Math.trunc(seconds / 86_400)}天前`
}

const dateParts = (date: Date) => [
  String(date.getFullYear()),
  formatTime(date.getMonth() + 1),
  formatTime(date.getDate()),
]

export const formatDateTimeString = (timeStamp: number): string =>
  dateParts(new Date(timeStamp * 1000)).join('.')

/** Now, for the names of pictures and clips. */
export function formatDate(): string {
  const now = new Date()
  return `${dateParts(now).join('')}_${now.getHours()}${now.getMinutes()}${now.getSeconds()}`
}

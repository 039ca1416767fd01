// Labels of points in time, given in seconds since the epoch, as people here read them.
import { nowInSeconds } from '../model/time'

/** Two digits. */
export const formatTime = (number: number): string => String(number).padStart(2, '0')

const weekdays = ['周日', '周一', '周二', '周三', '周四', '周五', '周六']

const [minute, hour, day] = [60, 3600, 86_400]

interface Moment {
  date: Date
  now: Date
  /** How often midnight has passed since then. */
  days: number
  clock: string
}

/** Counts the days of the calendar, of which some have 23 or 25 hours. */
const dayNumber = (date: Date) => Date.UTC(date.getFullYear(), date.getMonth(), date.getDate()) / (day * 1000)

function momentOf(timeStamp: number): Moment {
  const date = new Date(timeStamp * 1000)
  const now = new Date(nowInSeconds() * 1000)
  return {
    date,
    now,
    days: dayNumber(now) - dayNumber(date),
    clock: `${formatTime(date.getHours())}:${formatTime(date.getMinutes())}`,
  }
}

const monthAndDay = (date: Date) => `${date.getMonth() + 1}月${date.getDate()}日`

/** Of today and yesterday; nothing for what is older. */
function recentLabel({ days, clock }: Moment): string | undefined {
  if (days > 1) return undefined
  return days === 1 ? `昨天 ${clock}` : clock
}

/** Today's name stands for no day of last week. */
const weekdayLabel = ({ date, days, clock }: Moment) =>
  days < 7 ? `${weekdays[date.getDay()]} ${clock}` : undefined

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
  const beforeYesterday = moment.days === 2 ? `前天 ${moment.clock}` : undefined
  return recentLabel(moment) ?? beforeYesterday ?? weekdayLabel(moment) ?? monthAndDay(moment.date)
}

/** How long ago: for posts, collections and statuses. */
export function formatTimeStamp(timeStamp: number): string {
  const seconds = nowInSeconds() - timeStamp
  if (seconds < minute) return '刚刚'
  if (seconds < hour) return `${Math.trunc(seconds / minute)}分钟前`
  if (seconds < day) return `${Math.trunc(seconds / hour)}小时前`
  return `${Math.trunc(seconds / day)}天前`
}

/** When `formatTimeStamp` will say something else. For a time to come, soon: the clock may be put right by then. */
export function nextAge(timeStamp: number): number {
  const now = nowInSeconds()
  const seconds = Math.max(0, now - timeStamp)
  const unit = seconds < hour ? minute : seconds < day ? hour : day
  return now - seconds + (Math.trunc(seconds / unit) + 1) * unit
}

/** When the other labels will. */
export function nextMidnight(): number {
  const now = new Date(nowInSeconds() * 1000)
  return new Date(now.getFullYear(), now.getMonth(), now.getDate() + 1).getTime() / 1000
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

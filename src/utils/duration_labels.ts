// Labels of durations, given in microseconds.
import { formatTime } from './time_labels'

/** Whole seconds, for voices at least one: nothing that can be heard takes no time. */
export const audioTime = (duration: number): number => Math.max(1, Math.trunc(duration / 1_000_000))

function split(seconds: number) {
  const minutes = Math.trunc(seconds / 60)
  return { hours: Math.trunc(minutes / 60), minutes: minutes % 60, seconds: seconds % 60 }
}

const withHours = ({ hours, minutes, seconds }: ReturnType<typeof split>) =>
  [hours, minutes, seconds].map(formatTime).join(':')

/** 1:05, or 01:02:05 from an hour on. Positions may be 0:00 (`zeroToOne` false). */
export function formatDuration(duration: number, { maxSecond = 60, zeroToOne = true } = {}): string {
  const parts = split(zeroToOne ? audioTime(duration) : Math.trunc(duration / 1_000_000))
  if (parts.hours > 0) return withHours(parts)
  return `${parts.minutes}:${formatTime(Math.min(parts.seconds, maxSecond))}`
}

/** For a position in a voice or a video. */
export const formatWaveDuration = (duration: number): string => formatDuration(duration, { zeroToOne: false })

export const formatTopicDuration = (duration: number): string => withHours(split(audioTime(duration)))

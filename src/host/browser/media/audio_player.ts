import type { Host } from '.'
import { playable } from './sounds'

/** In milliseconds, between two reports of how far it is. */
const reportPause = 100

/** One player of sound: what it starts ends what it played before. Times are in microseconds. */
export function open({ files, emit }: Host) {
  const audio = new Audio()
  const report = (event: object) => emit('audio player/event', event)
  let fileUrl = ''
  let clock: ReturnType<typeof setInterval> | undefined
  let starts = 0
  let isWanted = false

  const tellPosition = () => report({ position: Math.round(audio.currentTime * 1e6) })
  const rest = () => clearInterval(clock)
  audio.onplaying = () => {
    rest()
    clock = setInterval(tellPosition, reportPause)
  }
  audio.onpause = () => {
    rest()
    // The phone has paused it, since the earphones were unplugged or somebody calls.
    if (isWanted && audio.paused && !audio.ended) report({ isInterrupted: true })
  }
  // After a call the browser goes on with what that has paused, though the app has long stopped it.
  audio.onplay = () => isWanted || audio.pause()
  audio.onended = () => {
    rest()
    report({ isCompleted: true })
  }

  function stop() {
    starts++
    isWanted = false
    audio.pause()
    rest()
    URL.revokeObjectURL(fileUrl)
  }

  return {
    /** `source` is a private file or an address. */
    async play({ source, position }: { source: string; position: number }) {
      stop()
      const start = starts
      const isFile = source.startsWith(`${files.supportDirectory}/`)
      const url = isFile ? URL.createObjectURL(await playable(await files.read(source))) : source
      if (start !== starts) return URL.revokeObjectURL(url)
      if (isFile) fileUrl = url
      audio.src = url
      audio.currentTime = position / 1e6
      isWanted = true
      try {
        await audio.play()
      } catch (error) {
        // Stopped, or replaced, before it began.
        if (start === starts) throw error
      }
    },
    seek({ position }: { position: number }) {
      audio.currentTime = position / 1e6
    },
    stop,
  }
}

import type { ViewHost } from '../../views'

interface Params {
  url: string
  isLocal: boolean
  isRepeat: boolean
  volume: number
  /** In milliseconds. */
  position: number
}

/** In milliseconds, between two reports of how far it is. */
const reportPause = 100
/** In milliseconds: while a video plays in view, the browser keeps the phone's screen lit, and its battery is used up. */
const longestRepeat = 300_000
/** The app looks at a bad address first, and then hears that nothing can be played. */
const errorPause = 2000

enum PlaybackState {
  Idle = 1,
  Buffering,
  Ready,
  Ended,
}

const microseconds = (seconds: number) => (Number.isFinite(seconds) ? Math.round(seconds * 1e6) : 0)

export function show(place: HTMLElement, params: Params, { emit, files }: ViewHost) {
  const video = document.createElement('video')
  video.playsInline = true
  video.muted = params.volume === 0
  video.volume = params.volume || 1
  Object.assign(video.style, { display: 'block', width: '100%', height: '100%', pointerEvents: 'none' })
  place.append(video)

  const state = () => {
    if (video.ended) return PlaybackState.Ended
    if (video.readyState >= video.HAVE_FUTURE_DATA) return PlaybackState.Ready
    return video.networkState === video.NETWORK_LOADING ? PlaybackState.Buffering : PlaybackState.Idle
  }
  const tell = () => {
    emit({
      eventType: 'info',
      data: {
        isPlaying: !video.paused && !video.ended,
        isVolumeOff: video.muted,
        playbackState: state(),
        // The app shows the picture when this is true.
        isBuffering: video.readyState >= video.HAVE_CURRENT_DATA,
        currentPosition: microseconds(video.currentTime),
        duration: microseconds(video.duration),
      },
    })
  }
  // Its end is told once: the app would otherwise go on to the next video, and the next.
  const tellUnlessEnded = () => video.ended || tell()
  for (const event of ['loadeddata', 'playing', 'pause', 'waiting', 'seeked', 'volumechange'])
    video.addEventListener(event, tellUnlessEnded)
  const clock = setInterval(() => video.paused || tellUnlessEnded(), reportPause)
  video.onended = () => {
    tell()
    emit({ eventType: 'playEnd' })
  }
  let errorClock: ReturnType<typeof setTimeout> | undefined
  const fail = () => {
    if (!params.isLocal) emit({ eventType: 'playUrlError', url: params.url })
    errorClock = setTimeout(() => emit({ eventType: 'playError' }), params.isLocal ? 0 : errorPause)
  }
  video.onerror = fail
  video.onloadeddata = () => {
    // Of some formats a phone knows the sound alone. Without a source the player fails.
    if (!video.videoWidth) video.src = ''
  }

  let fileUrl = ''
  const opened = (async () => {
    if (params.isLocal) fileUrl = URL.createObjectURL(await files.read(params.url))
    video.src = fileUrl || params.url
    video.currentTime = params.position / 1000
  })()
  opened.catch(fail)

  let isWanted = false
  let repeatClock: ReturnType<typeof setTimeout> | undefined
  const repeat = () => {
    video.loop = params.isRepeat
    clearTimeout(repeatClock)
    repeatClock = setTimeout(() => (video.loop = false), longestRepeat)
  }
  // The phone has paused what is heard, since the earphones were unplugged or somebody calls. A video that can't be
  // played pauses, too.
  video.onpause = () => {
    if (isWanted && !video.ended && !video.muted && !video.error) emit({ eventType: 'interrupted' })
  }
  // After a call the browser goes on with what that has paused, whether or not the app has stopped it meanwhile.
  video.onplay = () => isWanted || video.pause()
  return {
    methods: {
      async play() {
        isWanted = true
        repeat()
        await opened
        if (!isWanted) return false
        return video.play().then(
          () => true,
          async (error: DOMException) => {
            // Before the first tap a page may show videos, and not be heard.
            if (error.name !== 'NotAllowedError' || video.muted) return false
            video.muted = true
            return video.play().then(
              () => true,
              () => false,
            )
          },
        )
      },
      pause() {
        isWanted = false
        video.pause()
        return true
      },
      seekTo({ positionMs }: { positionMs: number }) {
        video.currentTime = positionMs / 1000
        return true
      },
      volumeOff({ volumeOff }: { volumeOff: boolean }) {
        video.muted = volumeOff
        return true
      },
    },
    remove() {
      isWanted = false
      clearInterval(clock)
      clearTimeout(errorClock)
      clearTimeout(repeatClock)
      video.onerror = null
      video.pause()
      video.remove()
      const close = () => {
        // Ends the transfer.
        video.removeAttribute('src')
        video.load()
        URL.revokeObjectURL(fileUrl)
      }
      // Its file may only just be being opened.
      opened.then(close, close)
    },
  }
}

import { isInFront } from '../../../utils/lifecycle'
import { barsPerSecond, sampleAudio, spectra } from '../media/spectrum'
import type { ViewHost } from '../../views'
import { second } from './editor/edit'
import { shortestPart } from './editor/placing'

interface Params {
  elementId: string
  path: string
}

/** In units: a bar with the gap after it. */
const barWidth = 3
/** So much of a sound is always left to play. */
const shortestRest = (shortestPart / second) * barsPerSecond
const colors = { rest: '#d0d3cc', played: '#353e35' }

/**
 * The loudness of a music clip over time. What stands at the left edge is where the chosen part begins; the strip is
 * moved along it.
 */
export function show(place: HTMLElement, { elementId, path }: Params, { files }: ViewHost) {
  const strip = document.createElement('div')
  strip.tabIndex = 0
  strip.role = 'slider'
  strip.ariaLabel = '音乐开始的位置'
  Object.assign(strip.style, {
    height: '100%',
    overflowX: 'auto',
    overscrollBehavior: 'contain',
    // A finger on it must not move the list that it stands in.
    touchAction: 'pan-x',
    scrollbarWidth: 'none',
  })
  const length = document.createElement('div')
  length.style.height = '100%'
  const canvas = document.createElement('canvas')
  Object.assign(canvas.style, { position: 'sticky', left: '0', display: 'block', height: '100%' })
  length.append(canvas)
  strip.append(length)
  place.append(strip)

  const spectrum = () => spectra.get(elementId) ?? { bars: [], duration: 0 }
  const lastStart = () => Math.max(0, spectrum().bars.length - shortestRest)
  const cutStart = () => {
    const { bars, duration } = spectrum()
    const bar = Math.min(lastStart(), strip.scrollLeft / barWidth)
    return bars.length ? Math.round((bar / bars.length) * duration) : 0
  }

  let fileUrl = ''
  const isMine = () => fileUrl !== '' && sampleAudio.src === fileUrl

  function draw() {
    const { bars, duration } = spectrum()
    const { clientWidth: width, clientHeight: height } = strip
    canvas.width = width * devicePixelRatio
    canvas.height = height * devicePixelRatio
    canvas.style.width = `${width}px`
    const context = canvas.getContext('2d')!
    context.scale(devicePixelRatio, devicePixelRatio)
    const played = isMine() ? (sampleAudio.currentTime * 1e6 * bars.length) / duration : 0
    const first = Math.floor(strip.scrollLeft / barWidth)
    for (let index = first; index * barWidth < strip.scrollLeft + width && index < bars.length; index++) {
      const barHeight = Math.max(2, bars[index]! * height * 0.9)
      context.fillStyle = index < played ? colors.played : colors.rest
      context.fillRect(index * barWidth - strip.scrollLeft, (height - barHeight) / 2, barWidth - 1, barHeight)
    }
    strip.ariaValueNow = `${Math.round(cutStart() / 1e6)}`
    strip.ariaValueMax = `${Math.round(duration / 1e6)}`
  }

  let frame = 0
  const follow = () => {
    draw()
    if (isMine() && !sampleAudio.paused) frame = requestAnimationFrame(follow)
  }
  let isRemoved = false
  async function play() {
    const file = await files.read(path)
    // A page that isn't seen would still be heard.
    if (isRemoved || !isInFront()) return
    fileUrl ||= URL.createObjectURL(file)
    sampleAudio.src = fileUrl
    sampleAudio.currentTime = cutStart() / 1e6
    await sampleAudio.play()
    cancelAnimationFrame(frame)
    follow()
  }
  strip.onscroll = draw
  strip.onscrollend = () => isMine() && void play().catch(() => {})

  return {
    methods: {
      initData() {
        length.style.width = `calc(100% + ${lastStart() * barWidth}px)`
        draw()
      },
      play,
      cutStart,
    },
    remove() {
      isRemoved = true
      cancelAnimationFrame(frame)
      if (isMine()) sampleAudio.pause()
      URL.revokeObjectURL(fileUrl)
      strip.remove()
    },
  }
}

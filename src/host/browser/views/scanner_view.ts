import type { ViewHost } from '../../views'
import { Camera } from '../media/camera'

/** In milliseconds: the pause after a frame, and how long a code that was told isn't told again. */
const betweenFrames = 80
const sameCodeAgain = 1000

/** What the back camera sees. Tells `{ code }` for each QR code in it, and `{ isFailed }` when there is no picture. */
export function show(place: HTMLElement, _: object, { emit }: ViewHost) {
  const camera = new Camera(place)
  // A frame takes up to a fifth of a second, which the screen must not feel.
  const decoder = new Worker(new URL('./scanner_worker.ts', import.meta.url), { type: 'module' })
  let isRemoved = false
  let last = { code: '', time: 0 }

  const fail = () => emit({ isFailed: true })
  const scanSoon = () => setTimeout(() => void scan(), betweenFrames)
  async function scan() {
    if (isRemoved) return
    // A camera that has just opened may have no frame yet.
    const frame = await camera.frame().catch(() => undefined)
    if (frame) decoder.postMessage(frame, [frame])
    else scanSoon()
  }

  decoder.onerror = fail
  decoder.onmessage = ({ data: code }: MessageEvent<string>) => {
    const time = performance.now()
    if (code && (code !== last.code || time - last.time >= sameCodeAgain)) {
      last = { code, time }
      emit({ code })
    }
    scanSoon()
  }
  camera.open('back').then(scan, fail)

  return {
    methods: { setTorch: ({ isOn }: { isOn: boolean }) => camera.setTorch(isOn) },
    remove() {
      isRemoved = true
      decoder.terminate()
      camera.remove()
    },
  }
}

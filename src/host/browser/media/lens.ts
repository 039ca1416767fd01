import { directionOf } from './cameras'

export type Lens = 'front' | 'back'

/** What phones tell beyond the browser's types. */
type Capabilities = MediaTrackCapabilities & { torch?: boolean; focusMode?: string[] }

export const capabilitiesOf = (track: MediaStreamTrack): Capabilities => track.getCapabilities()

export function stop(stream: MediaStream) {
  for (const track of stream.getTracks()) track.stop()
}

/** Where the camera is noted that was chosen from several on the back. */
const chosenKey = 'backCamera'

const videoOf = (stream: MediaStream) => stream.getVideoTracks()[0]!
const idOf = (stream: MediaStream) => videoOf(stream).getSettings().deviceId!
const canFocus = (stream: MediaStream) =>
  capabilitiesOf(videoOf(stream)).focusMode?.includes('continuous') ?? false

async function backCameras(): Promise<string[]> {
  const devices = await navigator.mediaDevices.enumerateDevices()
  const onBack = devices.filter(({ kind, label }) => kind === 'videoinput' && directionOf(label) === 'back')
  return onBack.map(({ deviceId }) => deviceId)
}

/**
 * The lens is a wish: a device with another camera gives that. Of several on a phone's back the browser may open the
 * one for wide views, which can't focus on what is near. The others are then tried, once for all times.
 */
export async function openLens(
  lens: Lens,
  { withSound, isWanted }: { withSound: boolean; isWanted: () => boolean },
): Promise<MediaStream> {
  const ask = (camera: MediaTrackConstraints, audio = withSound) =>
    navigator.mediaDevices.getUserMedia({ video: { ...camera, width: 1920, height: 1080 }, audio })
  if (lens === 'front') return ask({ facingMode: 'user' })

  const chosen = localStorage.getItem(chosenKey) ?? undefined
  const first = await ask({ facingMode: 'environment', deviceId: chosen })
  if (canFocus(first) || idOf(first) === chosen) return first
  const others = (await backCameras()).filter(id => id !== idOf(first))
  if (!others.length) return first

  // Phones can't have two cameras open.
  stop(first)
  let best = idOf(first)
  for (const id of others) {
    if (!isWanted()) return first
    // One that only measures distances may refuse.
    const stream = await ask({ deviceId: { exact: id } }, false).catch(() => undefined)
    const isGood = stream && canFocus(stream)
    if (stream) stop(stream)
    if (isGood) {
      best = id
      break
    }
  }
  localStorage.setItem(chosenKey, best)
  return ask({ deviceId: { exact: best } })
}

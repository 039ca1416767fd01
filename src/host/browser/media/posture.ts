import { changeContents, partsOf } from './video_parts'

// The browser turns a camera's picture by how the display is turned. The app's stays upright when the phone is held
// sideways, and so would the picture: the world would lie on its side in it.

/** Quarter turns to the right that set a picture upright. */
export type Turn = -1 | 0 | 1

/** How much of the earth's pull has to go along the display. Of a phone that lies flat nobody can tell how it is held. */
const leastTilt = 0.5

/** For a camera on the phone's back, from its angles to the ground in degrees. Nothing for a phone that lies flat. */
export function turnOf(beta: number, gamma: number): Turn | undefined {
  const [front, side] = [beta, gamma].map(angle => (angle * Math.PI) / 180) as [number, number]
  // How far the display's right and its upper edge point to the sky.
  const [right, up] = [-Math.cos(front) * Math.sin(side), Math.sin(front)]
  if (Math.hypot(right, up) < leastTilt) return undefined
  if (Math.abs(right) < Math.abs(up)) return 0
  return right > 0 ? -1 : 1
}

/** Follows how the phone is held, until `end`. */
export function followPosture() {
  let turn: Turn = 0
  const hear = ({ beta, gamma }: DeviceOrientationEvent) => {
    // A computer doesn't know.
    if (beta !== null && gamma !== null) turn = turnOf(beta, gamma) ?? turn
  }
  addEventListener('deviceorientation', hear)
  return {
    /** For what the camera sees now. Where the display has turned with the phone, the browser has done so already. */
    get turn(): Turn {
      return screen.orientation.angle === 0 ? turn : 0
    },
    end: () => removeEventListener('deviceorientation', hear),
  }
}

/** A clip whose pictures are shown turned. Only a video that phones film has room for that note. */
export async function turnedClip(clip: Blob, turn: Turn): Promise<Blob> {
  if (!turn) return clip
  return changeContents(clip, function note(bytes) {
    for (const { name, content } of partsOf(bytes)) {
      if (name === 'moov' || name === 'trak') note(content)
      if (name !== 'tkhd') continue
      // It ends with a matrix of three by three, the width and the height.
      const view = new DataView(content.buffer, content.byteOffset + content.length - 44, 44)
      const [width, height] = [view.getUint32(36), view.getUint32(40)]
      // That of the sound has no size.
      if (!width) continue
      const unit = 0x10000 * turn
      for (const [index, value] of [0, unit, 0, -unit, 0, 0].entries()) view.setInt32(index * 4, value)
      // Turned about its corner, it has to be moved back.
      view.setUint32(24, turn > 0 ? height : 0)
      view.setUint32(28, turn < 0 ? width : 0)
    }
  })
}

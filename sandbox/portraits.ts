import { crc32, deflateSync } from 'node:zlib'

/** Distances and lengths are parts of the picture's width; the middle is 0, down and right are positive. */
type Shape = (x: number, y: number) => number
type Colour = readonly [red: number, green: number, blue: number]

/** In pixels: enough for an avatar. */
const usualSize = 240
const colour = (hex: string): Colour =>
  [0, 2, 4].map(at => parseInt(hex.slice(at, at + 2), 16)) as unknown as Colour

const ellipse =
  (centreX: number, centreY: number, width: number, height = width): Shape =>
  (x, y) =>
    (Math.sqrt(((x - centreX) / width) ** 2 + ((y - centreY) / height) ** 2) - 1) * Math.min(width, height)
const both =
  (one: Shape, other: Shape): Shape =>
  (x, y) =>
    Math.max(one(x, y), other(x, y))
const outline =
  (shape: Shape, width: number): Shape =>
  (x, y) =>
    Math.abs(shape(x, y)) - width
const above =
  (limit: number): Shape =>
  (_x, y) =>
    y - limit
const below =
  (limit: number): Shape =>
  (_x, y) =>
    limit - y

export interface Look {
  background: string
  clothes: string
  hair: string
  hairstyle: 'short' | 'long' | 'bun'
  glasses?: boolean
  /** The width, in pixels. */
  size?: number
  /** Shaped like a phone's screen, and not square. */
  isUpright?: boolean
}

/** Drawn once: tests go back to the beginning often. */
const drawn = new Map<Look, Buffer>()

/** A face in the plain style of a cut-out, as a PNG file. */
export function portrait(look: Look): Buffer {
  const file = drawn.get(look) ?? draw(look)
  drawn.set(look, file)
  return file
}

function draw({ background, clothes, hair, hairstyle, glasses, size = usualSize, isUpright }: Look): Buffer {
  const face = ellipse(0, -0.04, 0.185, 0.215)
  const isLong = hairstyle === 'long'
  const layers: [Shape, string][] = [
    ...(isLong ? [[ellipse(0, 0.02, 0.25, 0.36), hair] as [Shape, string]] : []),
    [isUpright ? ellipse(0, 0.95, 0.47, 0.7) : ellipse(0, 0.52, 0.36, 0.27), clothes],
    [ellipse(0, 0.22, 0.075, 0.12), 'E9B995'],
    [ellipse(0, hairstyle === 'bun' ? -0.31 : -0.2, 0.09), hair],
    [ellipse(0, -0.1, 0.215, 0.2), hair],
    [face, 'F7D0B0'],
    [both(ellipse(0, -0.12, 0.2, 0.17), above(isLong ? -0.13 : -0.15)), hair],
    [ellipse(-0.11, 0.045, 0.035, 0.022), 'F2AE9A'],
    [ellipse(0.11, 0.045, 0.035, 0.022), 'F2AE9A'],
    [ellipse(-0.075, -0.02, 0.016, 0.021), '33261F'],
    [ellipse(0.075, -0.02, 0.016, 0.021), '33261F'],
    [both(outline(ellipse(0, 0.045, 0.055, 0.05), 0.007), below(0.06)), 'A8503F'],
  ]
  if (glasses) {
    const rims = [-0.075, 0.075].map(x => outline(ellipse(x, -0.02, 0.055), 0.006))
    layers.push(...rims.map(rim => [rim, '33261F'] as [Shape, string]))
  }
  return paint(colour(background), layers, size, isUpright ? Math.round((size * 16) / 9) : size)
}

function paint(background: Colour, layers: [Shape, string][], size: number, height: number): Buffer {
  // The face lies above the middle of an upright picture, since texts cover its lower part.
  const middle = size / 2 + (height - size) / 4
  // Each row begins with its filter: none.
  const rowLength = 1 + size * 3
  const pixels = Buffer.alloc(height * rowLength)
  const paints = layers.map(([shape, hex]) => [shape, Buffer.from(colour(hex))] as const)
  for (let row = 0; row < height; row++) {
    const line = pixels.subarray(row * rowLength + 1, (row + 1) * rowLength)
    const y = (row + 0.5 - middle) / size
    // A little lighter towards the top.
    line.fill(Buffer.from(background.map(part => Math.max(0, part + (255 - part) * (0.12 - y / 4)))))
    for (const [shape, parts] of paints)
      for (let column = 0; column < size;) {
        const distance = shape((column + 0.5) / size - 0.5, y) * size
        // No edge is nearer than the distance, so all pixels up to there are alike.
        const end = Math.min(size, column + Math.max(1, Math.floor(Math.abs(distance) - 0.5)))
        if (distance <= -0.5) line.fill(parts, column * 3, end * 3)
        else if (distance < 0.5)
          for (const [part, value] of parts.entries())
            line[column * 3 + part]! += (value - line[column * 3 + part]!) * (0.5 - distance)
        column = end
      }
  }
  return pngFile(pixels, size, height)
}

function pngFile(pixels: Buffer, width: number, height: number): Buffer {
  const header = Buffer.alloc(13)
  header.writeUInt32BE(width, 0)
  header.writeUInt32BE(height, 4)
  // 8 bits, red, green and blue.
  header.set([8, 2], 8)
  const signature = Buffer.from([0x89, 0x50, 0x4e, 0x47, 0x0d, 0x0a, 0x1a, 0x0a])
  return Buffer.concat([signature, chunk('IHDR', header), chunk('IDAT', deflateSync(pixels)), chunk('IEND')])
}

function chunk(type: string, content = Buffer.alloc(0)): Buffer {
  const body = Buffer.concat([Buffer.from(type), content])
  const [length, checksum] = [Buffer.alloc(4), Buffer.alloc(4)]
  length.writeUInt32BE(content.length)
  checksum.writeUInt32BE(crc32(body))
  return Buffer.concat([length, body, checksum])
}

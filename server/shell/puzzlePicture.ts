import { crc32, deflateSync } from 'node:zlib'

export const width = 340
export const height = 170
/** The piece is drawn in a square of this size. */
export const pieceSize = 50

type Colour = readonly [red: number, green: number, blue: number]
type Pixel = readonly [...Colour, alpha: number]

/** A PNG file in Base64. */
function png(width: number, height: number, pixelAt: (x: number, y: number) => Pixel) {
  const rows = Buffer.alloc(height * (width * 4 + 1))
  let at = 0
  for (let y = 0; y < height; y++) {
    at++ // each row begins with 0: no filter
    for (let x = 0; x < width; x++) for (const value of pixelAt(x, y)) rows[at++] = Math.round(value)
  }
  const chunk = (name: string, data: Buffer) => {
    const body = Buffer.concat([Buffer.from(name), data])
    const frame = Buffer.alloc(body.length + 8)
    frame.writeUInt32BE(data.length)
    body.copy(frame, 4)
    frame.writeUInt32BE(crc32(body), body.length + 4)
    return frame
  }
  const header = Buffer.alloc(13)
  header.writeUInt32BE(width)
  header.writeUInt32BE(height, 4)
  header.set([8, 6], 8) // 8 bits for each of red, green, blue and alpha
  const signature = Buffer.from('89504e470d0a1a0a', 'hex')
  const chunks = [chunk('IHDR', header), chunk('IDAT', deflateSync(rows)), chunk('IEND', Buffer.alloc(0))]
  return Buffer.concat([signature, ...chunks]).toString('base64')
}

function mix(one: Colour, other: Colour, share: number): Colour {
  if (!share) return one
  const [red, green, blue] = one
  const [otherRed, otherGreen, otherBlue] = other
  return [
    red + (otherRed - red) * share,
    green + (otherGreen - green) * share,
    blue + (otherBlue - blue) * share,
  ]
}

/** How much of a pixel lies inside an edge at this distance, which is negative inside. */
const coverage = (distance: number) => Math.min(Math.max(0.5 - distance, 0), 1)

const sky: [Colour, Colour] = [
  [150, 200, 250],
  [255, 236, 214],
]
const sun: Colour = [255, 214, 140]
const white: Colour = [255, 255, 255]
const shade: Colour = [20, 35, 60]
const hills: { colour: Colour; top: number; swing: number; length: number }[] = [
  { colour: [150, 182, 214], top: 78, swing: 16, length: 46 },
  { colour: [104, 156, 176], top: 100, swing: 13, length: 34 },
  { colour: [72, 134, 126], top: 124, swing: 11, length: 27 },
  { colour: [44, 100, 92], top: 148, swing: 8, length: 21 },
]

/** A picture of hills below the sun, a new one each time. */
function landscape() {
  const turn = Math.random() * 100
  const sunAt = 60 + Math.random() * (width - 120)
  const ridge = (x: number, { top, swing, length }: (typeof hills)[number]) =>
    top + swing * (Math.sin(x / length + turn * length) + 0.4 * Math.sin((x * 2.7) / length + turn))

  return (x: number, y: number) => {
    const ground = mix(sky[0], sky[1], Math.min(y / 100, 1))
    const withSun = mix(ground, sun, coverage(Math.hypot(x - sunAt, y - 42) - 17))
    return hills.reduce((colour, hill) => mix(colour, hill.colour, coverage(ridge(x, hill) - y)), withSun)
  }
}

/** The distance to the piece's edge: a square with a knob at the top and the right, and a bay at the left. */
function edgeOfPiece(x: number, y: number) {
  const circle = (centreX: number, centreY: number) => Math.hypot(x - centreX, y - centreY) - 8
  const square = Math.max(Math.abs(x - 20.5), Math.abs(y - 28.5)) - 20.5
  return Math.max(Math.min(square, circle(20.5, 9), circle(41, 28.5)), -circle(1, 28.5))
}

/** Two pictures: one with a gap whose box begins at `left` and `top`, and the piece that fills it. */
export function drawPuzzle(left: number, top: number) {
  const colourAt = landscape()
  return {
    parentImage: png(width, height, (x, y) => {
      const edge = edgeOfPiece(x - left, y - top)
      const gap = mix(colourAt(x, y), shade, 0.5 * coverage(edge))
      return [...mix(gap, white, 0.6 * coverage(Math.abs(edge) - 0.5)), 255]
    }),
    subImage: png(pieceSize, pieceSize, (x, y) => {
      const edge = edgeOfPiece(x, y)
      const rim = coverage(-1.5 - edge)
      return [...mix(colourAt(left + x, top + y), white, 0.85 * rim), 255 * coverage(edge)]
    }),
  }
}

import { route } from '@server/core/serve'

/** The map of an invented town without end. A place always looks the same, at each zoom. */

const size = 256

/** A number from 0 to 1, always the same for the same numbers. */
function noise(...numbers: number[]) {
  const value =
    Math.sin(numbers.reduce((sum, one, index) => sum + one * (12.9898 + index * 65.233), 7)) * 43758.5453
  return value - Math.floor(value)
}

/** Streets run where the world is cut into 2^level parts, a little shifted. */
const streets = [
  { level: 16, from: 15, width: 4, colour: '#fff' },
  { level: 14, from: 13, width: 5, colour: '#fff' },
  { level: 12, from: 10, width: 7, colour: '#fdf1c8' },
  { level: 9, from: 6, width: 6, colour: '#f9d98c' },
]

function tile(zoom: number, column: number, row: number) {
  /** The parts of a level that this tile touches, each with its start in the tile's own pixels. */
  const parts = (level: number, position: number) => {
    const length = 2 ** (zoom - level) * size
    const first = Math.floor((position * size) / length) - 1
    return Array.from({ length: Math.ceil(size / length) + 3 }, (_, index) => ({
      number: first + index,
      start: (first + index) * length - position * size,
      length,
    }))
  }

  /** Parks and lakes. */
  const blocks = zoom < 10 ? [] : parts(13, column)
  const areas = blocks.flatMap(across =>
    parts(13, row).map(down => {
      const kind = noise(across.number, down.number)
      const colour = kind < 0.14 ? '#cfe8c8' : kind > 0.94 ? '#b9d9f5' : ''
      return colour
        ? `<rect x="${across.start}" y="${down.start}" width="${across.length}" height="${down.length}" fill="${colour}"/>`
        : ''
    }),
  )
  const lines = streets
    .filter(({ from }) => zoom >= from)
    .map(({ level, width, colour }) => {
      const streetIn = ({ number, start, length }: { number: number; start: number; length: number }) =>
        start + noise(number, level) * length * 0.5
      const path = [
        ...parts(level, column).map(part => `M${streetIn(part)} -9V${size + 9}`),
        ...parts(level, row).map(part => `M-9 ${streetIn(part)}H${size + 9}`),
      ].join('')
      return `<path d="${path}" stroke="#dcdfe3" stroke-width="${width + 1.5}"/><path d="${path}" stroke="${colour}" stroke-width="${width}"/>`
    })
  return `<svg xmlns="http://www.w3.org/2000/svg" width="${size}" height="${size}"><rect width="100%" height="100%" fill="#f2f1ec"/>${areas.join('')}${lines.join('')}</svg>`
}

/** Plays the server of the map's pictures. */
route('get', 'mapTiles/{z}/{x}/{y}', http => {
  const [zoom, column, row] = ['z', 'x', 'y'].map(name => Number(http.req.param(name)) || 0)
  return http.body(tile(zoom, column, row), 200, {
    'Content-Type': 'image/svg+xml',
    'Cache-Control': 'max-age=86400',
  })
})

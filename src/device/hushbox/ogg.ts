const text = (letters: string) => [...new TextEncoder().encode(letters)]
/** The bytes of a number, the lowest first. */
const number = (value: number, bytes: number) =>
  Array.from({ length: bytes }, (_, place) => Math.floor(value / 256 ** place) % 256)

/** The CRC-32 of Ogg. */
function checksum(bytes: number[]) {
  let sum = 0
  for (const byte of bytes) {
    sum ^= byte << 24
    for (let bit = 0; bit < 8; bit++) sum = (sum << 1) ^ (sum < 0 ? 0x04c11db7 : 0)
  }
  return sum >>> 0
}

function oggPage(place: number, flags: number, samples: number, packets: number[][]) {
  const head = [...text('OggS'), 0, flags, ...number(samples, 8), ...number(1, 4), ...number(place, 4)]
  const body = [packets.length, ...packets.map(packet => packet.length), ...packets.flat()]
  return [...head, ...number(checksum([...head, 0, 0, 0, 0, ...body]), 4), ...body]
}

const samplesPerSecond = 48_000
/** The flags of the first and the last page. */
const first = 2
const last = 4
/** Fifty packets of 20 ms. */
const oneSecond = Array.from({ length: 50 }, () => [0xf8, 0xff, 0xfe])

/** The recording of a simulated card: a silent Ogg Opus file. */
export function silentOgg(seconds: number) {
  const pages = [
    oggPage(0, first, 0, [[...text('OpusHead'), 1, 1, 0, 0, ...number(samplesPerSecond, 4), 0, 0, 0]]),
    oggPage(1, 0, 0, [[...text('OpusTags'), ...number(0, 8)]]),
  ]
  for (let second = 1; second <= seconds; second++)
    pages.push(oggPage(second + 1, second === seconds ? last : 0, second * samplesPerSecond, oneSecond))
  return new Blob([new Uint8Array(pages.flat())], { type: 'audio/ogg' })
}

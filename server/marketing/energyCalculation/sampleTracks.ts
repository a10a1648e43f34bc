/*
 * Makes GPX files from calculated roads, so that the samples need no recorded data. A road becomes
 * points, and the points become tags with times. The way back reverses the points before times are
 * given, so climbs turn into descents while time still runs forward.
 */
import { range } from 'es-toolkit'

type Place = [longitude: number, latitude: number]

/** A winding road over hills, in 240 steps. */
function road([west, south]: Place, [east, north]: Place, hills: number) {
  return range(241).map(index => {
    const share = index / 240
    // Both waves are 0 at shares 0 and 1, so the road bends sideways in between but starts and
    // ends exactly at the two places.
    const bend = 0.04 * Math.sin(share * 3 * Math.PI) + 0.008 * Math.sin(share * 14 * Math.PI)
    return {
      lon: west + (east - west) * share + bend * (north - south),
      lat: south + (north - south) * share - bend * (east - west),
      ele: 30 + hills * (share + 0.5 * Math.sin(share * 5 * Math.PI) ** 2),
    }
  })
}

function gpx(points: ReturnType<typeof road>, hours: number) {
  const tags = points.map(({ lon, lat, ele }, index) => {
    // The wave varies the speed by up to about a sixth. Its slope stays below 1, so times never
    // run backwards.
    const share = (index + 1.5 * Math.sin(index / 9)) / (points.length - 1)
    const time = new Date(Date.UTC(2026, 0, 5) + share * hours * 3_600_000).toISOString()
    return `<trkpt lat="${lat.toFixed(6)}" lon="${lon.toFixed(6)}"><ele>${ele.toFixed(1)}</ele><time>${time}</time></trkpt>`
  })
  return `<?xml version="1.0" encoding="UTF-8"?>\n<gpx version="1.1" creator="Korvel"><trk><trkseg>\n${tags.join('\n')}\n</trkseg></trk></gpx>\n`
}

const short = road([120.12, 30.32], [120.376, 30.438], 80)
const long = road([120.2, 30.25], [118.2, 28.6], 420)

/** GPX files by their names: a route of 30 km, and one that no battery lasts for. */
export const sampleTracks = {
  '短途去程.gpx': gpx(short, 0.6),
  '短途返程.gpx': gpx(short.toReversed(), 0.55),
  '长途去程.gpx': gpx(long, 4.4),
  '长途返程.gpx': gpx(long.toReversed(), 4.1),
}

import { mapValues, range, round } from 'es-toolkit'
import { salesForce } from '@/api/audience'
import { getGpxInfo, uploadGpxFileBase64, type GpxRouteInfo } from '@/api/marketing/energyCalculation'
import { distance, toGcj02 } from '@/utils/coordinates'
import { contentOf, demoFile, saveUpload, storedFile } from '@server/core/files'
import { refuseUnless } from '@server/core/refusal'
import { demoDownloads } from '@server/core/samples'
import { serve } from '@server/core/serve'
import { sampleTracks } from './sampleTracks'

/** A point of a track in GCJ-02, with the distance and the time since the start. */
export type TrackPoint = Record<'longitude' | 'latitude' | 'altitude' | 'km' | 'hours', number>
export type Track = TrackPoint[]

/** The speed for tracks without times, in km/h. */
const usualSpeed = 60

/** Reads a GPX file, and refuses one with neither a track nor a route. */
function parse(gpx: string): Track {
  const track: Track = []
  let timeBefore = NaN
  // A file may hold the planned route beside the recorded track. Only the track counts then.
  const pointTag = /<trkpt\b/.test(gpx) ? /<trkpt\b/ : /<rtept\b/
  for (const tag of gpx.split(pointTag).slice(1)) {
    const [longitude, latitude, altitude] = [/\blon=["']([^"']*)/, /\blat=["']([^"']*)/, /<ele>([^<]*)/].map(
      pattern => parseFloat(pattern.exec(tag)?.[1] ?? ''),
    )
    if (!(Math.abs(longitude) <= 180 && Math.abs(latitude) <= 90)) continue
    const point = toGcj02({ longitude, latitude })
    const time = Date.parse(/<time>([^<]*)/.exec(tag)?.[1] ?? '')
    const before = track.at(-1) ?? { ...point, altitude: 0, km: 0, hours: 0 }
    const km = distance(before, point) / 1000
    const hours = time > timeBefore ? (time - timeBefore) / 3_600_000 : km / usualSpeed
    track.push({
      ...point,
      altitude: Number.isFinite(altitude) ? altitude : before.altitude,
      km: before.km + km,
      hours: before.hours + hours,
    })
    timeBefore = time
  }
  refuseUnless(track.length > 1 && lengthOf(track) >= 0.1, '文件中没有可读取的轨迹')
  return track
}

const lengthOf = (track: Track) => track.at(-1)!.km

export const samples = mapValues(sampleTracks, (text, name) => demoFile(name, () => text))
demoDownloads('路线文件', samples)

/** The track in a sample file, or in an upload of this organisation. */
export function trackOf(named: string | null, orgId: number) {
  const file = storedFile(named ?? '')
  if (Object.values(samples).includes(file?.address ?? ''))
    return parse(sampleTracks[file!.name as keyof typeof samples])
  refuseUnless(file?.orgId === orgId && file.address.endsWith('.gpx'), '路线文件不存在，请重新上传')
  return parse(contentOf(file).toString())
}

/** The point at this kilometre of a track, between two recorded ones. */
function pointAt(track: Track, km: number): TrackPoint {
  const next = track.findIndex(point => point.km >= km)
  if (next === 0) return track[0]
  if (next < 0) return track.at(-1)!
  const from = track[next - 1]
  const to = track[next]
  const share = (km - from.km) / (to.km - from.km)
  return mapValues(from, (value, name) => value + (to[name] - value) * share)
}

/** A track in 60 equal legs, cut once more at each of the given kilometres. */
export function legsOf(track: Track, cuts: number[] = []) {
  const length = lengthOf(track)
  const legEnds = new Set([
    ...range(61).map(index => (length * index) / 60),
    ...cuts.filter(km => km > 0 && km < length),
  ])
  const points = [...legEnds].sort((a, b) => a - b).map(km => ({ ...pointAt(track, km), km }))
  return points.slice(1).map((to, index) => {
    const from = points[index]
    return {
      from,
      to,
      km: to.km - from.km,
      speed: Math.min(120, (to.km - from.km) / (to.hours - from.hours) || usualSpeed),
    }
  })
}

export function summaryOf(track: Track): GpxRouteInfo {
  const start = track[0]
  const end = track.at(-1)!
  return {
    startAltitude: start.altitude,
    destAltitude: end.altitude,
    totalDistance: round(end.km, 2),
    return_time: round(end.hours, 2),
    inflections: legsOf(track).map(({ from, to, speed }) => ({
      mileage: round(to.km, 2),
      avgSpeed: round(speed, 1),
      avgAltitude: round((from.altitude + to.altitude) / 2, 1),
    })),
    point: track.map(({ longitude, latitude }) => ({ longitude, latitude })),
  }
}

serve(uploadGpxFileBase64, salesForce, async ({ data, name }, { org }) => {
  const content = Buffer.from(data, 'base64')
  parse(content.toString())
  return (await saveUpload(new File([content], name.replace(/(\.gpx)?$/i, '.gpx')), { orgId: org.id }))
    .address
})

serve(getGpxInfo, salesForce, ({ gpxFilePath }, { org }) => summaryOf(trackOf(gpxFilePath, org.id)))

import { getPositionRegeo, type Poi, type RegeoAnswer, type Regeocode } from '@/api/mapService'
import { env } from '@/config'
import type { Point } from '@/device/location'
import { onPhone, simulation } from '@/device/platform'
import { loading } from '@/runtime/feedback'
import { capital } from '@/utils/coordinates'
import { placeWithNames, type Place } from '@/utils/regions'

const isInDevelopment = !onPhone && (import.meta.env.MODE === 'development' || env === 'uat')

/**
 * In development, replaces the developer's position, which is far from any customer. A simulated position is used as it is.
 */
export const testPoint = (): Point | undefined =>
  isInDevelopment && !simulation().position ? capital : undefined

/** Reads the map service's answer, which may be JSON text. Any other text counts as a refusal. */
export function readAnswer(answer: RegeoAnswer | string | undefined): Partial<RegeoAnswer> | undefined {
  if (typeof answer !== 'string') return answer
  try {
    return answer ? JSON.parse(answer) : undefined
  } catch {
    return {}
  }
}

/** Looks up the address of a point in GCJ-02. */
export const lookUp = async ({ longitude, latitude }: Point) =>
  readAnswer(await getPositionRegeo({ location: `${longitude},${latitude}` }))

/** Returns a part of the map service's address, or "" for an unknown one, which it sends as an empty list. */
export const text = (part: unknown) => (typeof part === 'string' ? part : '')

/**
 * Splits an address in China into its regions and the rest. Some cities have towns in place of districts. `names` are those
 * of the regions that the map service knows.
 */
export async function readAddress({ formatted_address, addressComponent }: Regeocode) {
  const parts = addressComponent ?? {}
  const names = [parts.province, parts.city, text(parts.district) || parts.township].map(text)
  const [province, city, district] = names
  const { place, isExact } = await placeWithNames(province, city, district)
  const full = text(formatted_address)
  const regions = names.join('')
  const address = full.includes(regions) ? full.slice(full.indexOf(regions) + regions.length) : ''
  return {
    place: { ...place, country: text(parts.country), address },
    isExact,
    names: names.filter(Boolean),
  }
}

/** Leaves the district empty if the table lacks it. The user then chooses one. */
const withKnownDistrict = <Found extends Place>({
  place,
  isExact,
}: {
  place: Found
  isExact: boolean
}): Found => (isExact ? place : { ...place, area: '', areaName: '' })

/** Returns the regions of a point that the user has chosen. */
export const placeAt = async (found: Regeocode) => withKnownDistrict(await readAddress(found))

/** Returns the address with its regions. */
export const addressOfPoi = ({ pname, cityname, adname, address }: Poi) =>
  [...new Set([pname, cityname, adname, address])].join('')

/**
 * Returns the regions of a found place. Some cities have towns in place of districts, which only a look-up by the point
 * tells. Meanwhile a loading indicator covers the page, so that the answer overwrites nothing that the user types.
 */
export async function placeOfPoi({ pname, cityname, adname, location }: Poi) {
  const found = await placeWithNames(pname, cityname, adname)
  if (found.isExact) return found.place
  const answer = await loading('加载中', () => getPositionRegeo({ location })).then(
    readAnswer,
    () => undefined,
  )
  const town = await placeWithNames(pname, cityname, text(answer?.regeocode?.addressComponent.township))
  return withKnownDistrict(town.isExact ? town : found)
}

/*
 * Measures the phone's position, looks up its address and sorts the result into China, abroad or
 * failure. `getLocation` limits the measurement and turns what is thrown into a 400, while
 * `addressAt` checks the map service's answer step by step and refuses at the first gap. Usage
 * events mark the start and end of measuring and don't hold it up.
 */
import { withTimeout } from 'es-toolkit'
import { getPositionRegeo } from '@/api/gcustomer/crm'
import { mapCodes, type Regeocode } from '@/api/mapService'
import type { ServerError } from '@/api/operation'
import { uploadUsageEvents } from '@/api/usageEvents'
import { MAP_KEY } from '@/config'
import { currentPosition, type Point } from '@/device/location'
import { kept } from '@/store/stored'
import { loadCountries } from '@/utils/countries'
import { usageEvent } from './usageEvent'
import { failureOf, roughAfter, type OnPosition, type LocationRecord } from './location'
import { readAnswer, readAddress, testPoint, text } from './regeo'

export const abroad = 300

/** The code is 200 for a place in China, `abroad` for a place elsewhere, and 400 for a failure. */
export type WorldLocationResult = (
  | { code: 200; data: LocationRecord; message: string }
  | { code: typeof abroad; data: Regeocode & Point }
  | { code: 400; message?: string; errMsg?: string }
) & {
  /** The point whose address was looked up. */
  locationInfo?: Point
  /** The map service's answer. */
  regeo?: unknown
}

/**
 * Does nothing without an event or a token, and swallows upload failures so that they can't spoil
 * the location.
 */
function tellUse(eventType: string) {
  const event = usageEvent(eventType)
  if (event && kept.token.get()) uploadUsageEvents([event]).catch(() => {})
}

/** Returns the phone's position in WGS-84, anywhere in the world, with its address. Never rejects. */
export async function getLocation(onPosition?: OnPosition): Promise<WorldLocationResult> {
  tellUse('global_get_location_start')
  const measure = () =>
    currentPosition(onPosition && roughAfter).finally(() => tellUse('global_get_location_end'))
  try {
    // The 60 s cover the measurement only, not the address lookup that follows.
    const position = await withTimeout(measure, 60_000)
    onPosition?.(position)
    return await addressAt(testPoint() ?? position)
  } catch (error) {
    return { ...failureOf(error), code: 400 }
  }
}

async function addressAt(locationInfo: Point): Promise<WorldLocationResult> {
  let regeo: ReturnType<typeof readAnswer>
  // Reads `regeo` when called, so refusals before the answer carry `undefined` and later ones
  // carry the answer.
  const refuse = (message?: string) => ({ code: 400 as const, message, locationInfo, regeo })
  const { longitude, latitude } = locationInfo
  // Only both being zero counts as unmeasured: 0,51.5 passes.
  if (!longitude && !latitude) return refuse('获取位置失败，请稍候再试')
  try {
    const location = `${longitude},${latitude}`
    regeo = readAnswer(await getPositionRegeo({ key: MAP_KEY, language: 'zh_cn', location }))
  } catch (error) {
    return refuse((error as ServerError).message || '逆地理转码失败了')
  }
  if (!regeo) return refuse('位置接口获取数据失败')
  // Has to come before the `infocode` check, which would refuse without a message.
  if (regeo.errmessage === 'USER_ABROAD_DAILY_QUERY_OVER_LIMIT') return refuse('高德地图次数超出限制')
  if (regeo.infocode !== mapCodes.ok || !regeo.regeocode) return refuse()

  const { formatted_address, addressComponent, pois = [] } = regeo.regeocode
  // Takes the last nearby place that has an address, to stand in when the point has none of its
  // own.
  const nearby = text(pois.findLast(poi => text(poi.address))?.address)
  const place = { ...regeo.regeocode, formatted_address: text(formatted_address) || nearby }
  const country = text(addressComponent?.country)
  if (!country) return refuse('获取地址编码失败')
  if (country.includes('中国')) {
    const { place: data } = await readAddress(place)
    const message = `解析地址编码${data.area ? '成功' : '失败'}`
    // `locationInfo` is spread last, so the coordinates are those of the point looked up.
    return { code: 200, data: { ...data, ...locationInfo }, message, locationInfo, regeo }
  }
  // An address of three characters or fewer is refused, but only outside China.
  if (place.formatted_address.length <= 3) return refuse('解析地址编码失败')
  await loadCountries() // the pages need the countries to read the address
  return { code: abroad, data: { ...place, ...locationInfo }, locationInfo, regeo }
}

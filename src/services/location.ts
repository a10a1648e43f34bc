import { withTimeout } from 'es-toolkit'
import { mapCodes } from '@/api/mapService'
import { currentPosition, mayLocate, type Point } from '@/device/location'
import { PermissionRefused } from '@/device/permissions'
import { toast } from '@/runtime/feedback'
import { wgs84ToGcj02 } from '@/utils/coordinates'
import { emptyRegion, type Place } from '@/utils/regions'
import { lookUp, readAddress, testPoint } from './regeo'

export interface LocationRecord extends Place {
  country: string
  longitude: number | ''
  latitude: number | ''
  /** The address without the names of the regions. */
  address: string
}

/** The phone's position and address, or a failure. The promise never rejects. */
export type LocationResult =
  | { code: 200; data: LocationRecord; message?: string }
  | { code?: 404; data?: LocationRecord | string; message?: string; errMsg?: string }

/** Gets the position as soon as it is measured, since its address may come late or never. */
export type OnPosition = (point: Point) => void

/**
 * Steps with an `onPosition` wait for 8 seconds at most. So after this time in milliseconds, a rough position will do for
 * them.
 */
export const roughAfter = 6_000

/** Finds the phone's position: `getLocation`, `getGcj02Location`, or `locateAnywhere` for places abroad. */
export type PlaceSource = (
  onPosition?: OnPosition,
) => Promise<{ code: 200; data: LocationRecord } | { code?: 300 | 400 | 404; message?: string }>

const emptyRecord = (): LocationRecord => ({
  country: '',
  longitude: '',
  latitude: '',
  ...emptyRegion,
  address: '',
  cityValue: '',
})

/** Returns the answer for a failed measurement. Pages show its `message`, or else a text of their own. */
export const failureOf = (error: unknown) => {
  const { message } = error as Error
  return { errMsg: message, ...(error instanceof PermissionRefused && { message }) }
}

/** Returns the phone's position in WGS-84, with its address. */
export const getLocation = (onPosition?: OnPosition) =>
  locate(onPosition).catch((error): LocationResult => ({ ...failureOf(error), code: 404, data: '定位失败' }))

async function locate(onPosition?: OnPosition): Promise<LocationResult> {
  const position = await currentPosition(onPosition && roughAfter)
  onPosition?.(position)
  const point = testPoint() ?? wgs84ToGcj02(position.longitude, position.latitude)
  const answer = await lookUp(point).catch(() => undefined)
  if (!answer) return { code: 404, data: { ...emptyRecord(), ...position }, message: '位置接口获取数据失败' }

  if (answer.infocode === mapCodes.ok && answer.regeocode) {
    const { place, isExact } = await readAddress(answer.regeocode)
    return { code: 200, data: { ...place, ...position }, message: `解析地址编码${isExact ? '成功' : '失败'}` }
  }
  if (answer.infocode === mapCodes.overLimit && answer.status === '0') {
    const message = '高德逆地理编码次数超限，请手动选择地址'
    toast(message, { duration: 3000 })
    return { code: 404, data: '高德次数超限，请手动选择', message }
  }
  return { code: 404, data: '定位失败' }
}

/** Returns the phone's position in GCJ-02, for Chinese maps, with its address. Takes 20 seconds at most. */
export const getGcj02Location = (onPosition?: OnPosition) =>
  withTimeout(() => locateOnMap(onPosition), 20_000).catch((): LocationResult => ({
    code: 404,
    data: emptyRecord(),
    errMsg: '网络请求超时',
  }))

async function locateOnMap(onPosition?: OnPosition): Promise<LocationResult> {
  let position: Point
  try {
    position = await currentPosition(onPosition && roughAfter)
  } catch (error) {
    return failureOf(error)
  }
  const point = wgs84ToGcj02(position.longitude, position.latitude)
  onPosition?.(point)
  const answer = await lookUp(point).catch(() => undefined)
  if (!answer?.regeocode) return { code: 404, data: emptyRecord(), message: '位置获取失败，请联系管理员' }
  const { place, names } = await readAddress(answer.regeocode)
  if (names.length < 2) {
    toast('地址获取失败')
    return new Promise(() => {}) // ends by the time limit
  }
  return { code: 200, data: { ...place, ...point } }
}

/**
 * Finds the phone's position for a step that doesn't depend on it. `take` gets the position, at first without its address.
 * Resolves after `limit` milliseconds at the latest, and returns whether the address has come. With `lateCounts`, `take`
 * also gets a place that comes later.
 *
 *     await locateWithin(8000, place => Object.assign(visit.departAddress, place), { lateCounts: true })
 *     await depart()
 */
export async function locateWithin(
  limit: number,
  take: (place: LocationRecord) => void,
  { lateCounts = false, source = getLocation }: { lateCounts?: boolean; source?: PlaceSource },
) {
  let stillCounts = true
  const takeInTime = (place: LocationRecord) => void (stillCounts && take(place))
  async function locate() {
    const answer = await source(point => takeInTime({ ...emptyRecord(), ...point }))
    if (answer.code === 200) takeInTime(answer.data)
    return answer.code === 200
  }
  const isFound = await withTimeout(locate, limit).catch(() => false)
  stillCounts = lateCounts
  return isFound
}

let hasAsked = false
/** Returns the phone's address for a photo, or "" if unknown. A user who has refused the permission isn't asked again. */
export async function currentAddress() {
  if (hasAsked && !(await mayLocate())) return ''
  hasAsked = true
  const { code, data } = await getLocation()
  if (code !== 200) return ''
  return data.provinceName + data.cityName + data.areaName + data.address
}

import { Geolocation } from '@capacitor/geolocation'
import { delay, TimeoutError, withTimeout } from 'es-toolkit'
import { isLocationOn } from './locationSwitch'
import { announceUse, askPermission, hasPermission, notAllowed, PermissionRefused } from './permissions'
import { onPhone, platform, simulation, type Simulation } from './platform'

/** A point in degrees. Phones measure in WGS-84, and `utils/coordinates` converts that. */
export interface Point {
  longitude: number
  latitude: number
}

/** The error for a refused permission, or a phone with location switched off. */
export const noPermission = () => notAllowed('定位', 'your location')

/** Whether the position, exact or rough, is available without asking the user. */
export const mayLocate = () => hasPermission('ACCESS_COARSE_LOCATION')

/** The message for a missing position: the page's own, unless the permission is missing. */
export const whyNoPosition = async (otherwise: string) =>
  (await mayLocate()) ? otherwise : noPermission().message

/**
 * Measures the position once for a page, and again if the user has allowed it meanwhile in the settings. A failure is
 * reported once, and returns undefined.
 */
export function locateOnce(measure: () => Promise<Point>, tell: (error: unknown) => unknown) {
  let place: Promise<Point | undefined> | undefined
  let isRefused = false
  return async () => {
    if (isRefused && (await mayLocate())) {
      isRefused = false
      place = undefined
    }
    return (place ??= measure().catch(error => {
      isRefused = error instanceof PermissionRefused
      tell(error)
      return undefined
    }))
  }
}

const measureInPage = (options: PositionOptions) =>
  new Promise<GeolocationPosition>((resolve, reject) =>
    navigator.geolocation.getCurrentPosition(
      resolve,
      error => reject(error.code === error.PERMISSION_DENIED ? noPermission() : error),
      options,
    ),
  )

/** The plugin has no time limit, and after a failure it needs `clearWatch` before it answers again. */
async function measureOnIphone({ timeout, ...options }: PositionOptions & { timeout: number }) {
  if (!(await askPermission('ACCESS_FINE_LOCATION'))) throw noPermission()
  try {
    return await withTimeout(() => Geolocation.getCurrentPosition(options), timeout)
  } catch (error) {
    await Geolocation.clearWatch({ id: 'none' })
    throw error
  }
}

/**
 * On Android, the web view measures: the plugin needs services that phones sold in China lack. On iOS, the web view would
 * ask for the permission a second time.
 */
const measure = onPhone && platform() === 'ios' ? measureOnIphone : measureInPage

async function simulatePosition(answer: NonNullable<Simulation['position']>): Promise<Point> {
  if (answer === 'refused') throw noPermission()
  if (answer === 'lost') return new Promise(() => {})
  const { after, ...point } = answer
  if (after) await delay(after)
  return point
}

async function measurePosition(patience: number): Promise<Point> {
  if (!(await isLocationOn())) throw noPermission() // the web view would try until the time is over
  const { coords } = await measure({ enableHighAccuracy: true, timeout: patience }).catch(error => {
    if (error instanceof PermissionRefused) throw error // Android would ask once more
    // In a building, there may be only a rough position.
    return measure({ timeout: 8_000, maximumAge: 60_000 })
  })
  return { longitude: coords.longitude, latitude: coords.latitude }
}

/**
 * The phone's position in WGS-84. Asks for the permission if needed, and rejects if it is refused. After `patience`
 * milliseconds, a rough position will do.
 */
export async function currentPosition(patience = 8_000): Promise<Point> {
  await announceUse('ACCESS_FINE_LOCATION')
  const { position } = simulation()
  try {
    return await (position && !onPhone ? simulatePosition(position) : measurePosition(patience))
  } catch (cause) {
    // Pages show this message, since the phone's own is English.
    throw cause instanceof PermissionRefused ? cause : new Error('定位获取失败', { cause })
  }
}

/** The position within `limit` milliseconds. Rejects after that. */
export const positionWithin = (limit: number) =>
  withTimeout(currentPosition, limit).catch(cause => {
    throw cause instanceof TimeoutError ? new Error('定位超时，请检查定位权限或网络环境', { cause }) : cause
  })

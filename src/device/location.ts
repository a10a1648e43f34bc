import { Geolocation } from '@capacitor/geolocation'
import { delay, TimeoutError, withTimeout } from 'es-toolkit'
import { isLocationOn } from './locationSwitch'
import { aboutToUse, askPermission, hasPermission, notAllowed, PermissionRefused } from './permissions'
import { onPhone, platform, simulation, type Simulation } from './platform'

/** A point in degrees. What a phone measures is in WGS-84; `utils/coordinates` turns it into other datums. */
export interface Point {
  longitude: number
  latitude: number
}

/** The user has refused it, or has switched off the phone's location. */
export const noPermission = () => notAllowed('定位', 'your location')

/** Whether there can be a position, exact or rough, without a question to the user. */
export const mayLocate = () => hasPermission('ACCESS_COARSE_LOCATION')

/** Why there is no position: in the page's own words, unless the permission is missing. */
export const whyNoPosition = async (otherwise: string) =>
  (await mayLocate()) ? otherwise : noPermission().message

/**
 * For a page that asks once where the phone is. Whoever had refused, and is back from the settings, counts anew. A
 * failure is told once, and answers nothing.
 */
export function locatedOnce(measure: () => Promise<Point>, tell: (error: unknown) => unknown) {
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

/** The plugin has no time limit of its own. And once it has failed, it answers nothing until a watch ends. */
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
 * On Android the web view measures by itself: the plugin needs services there that phones sold in China lack.
 * On iOS the web view would ask the user a second time.
 */
const measure = onPhone && platform() === 'ios' ? measureOnIphone : measureInPage

async function simulated(answer: NonNullable<Simulation['position']>): Promise<Point> {
  if (answer === 'refused') throw noPermission()
  if (answer === 'lost') return new Promise(() => {})
  const { after, ...point } = answer
  if (after) await delay(after)
  return point
}

async function measured(patience: number): Promise<Point> {
  if (!(await isLocationOn())) throw noPermission() // or the web view would look for it until its time is over
  const { coords } = await measure({ enableHighAccuracy: true, timeout: patience }).catch(error => {
    if (error instanceof PermissionRefused) throw error // or Android would ask the user once more
    // Under a roof there may be no exact answer, but still a rough one.
    return measure({ timeout: 8_000, maximumAge: 60_000 })
  })
  return { longitude: coords.longitude, latitude: coords.latitude }
}

/**
 * Where the phone is, in WGS-84. Asks for the permission when it is missing, and rejects when it is refused. After
 * `patience` milliseconds a rough answer will do.
 */
export async function currentPosition(patience = 8_000): Promise<Point> {
  await aboutToUse('ACCESS_FINE_LOCATION')
  const { position } = simulation()
  try {
    return await (position && !onPhone ? simulated(position) : measured(patience))
  } catch (cause) {
    // Pages show it; the phone's own words are English.
    throw cause instanceof PermissionRefused ? cause : new Error('定位获取失败', { cause })
  }
}

/** The same within some milliseconds. It rejects after them, and a late position counts for nothing. */
export const positionWithin = (limit: number) =>
  withTimeout(currentPosition, limit).catch(cause => {
    throw cause instanceof TimeoutError ? new Error('定位超时，请检查定位权限或网络环境', { cause }) : cause
  })

import { Geolocation } from '@capacitor/geolocation'
import { onPhone, platform, simulation } from './platform'

/** A point in degrees. What a phone measures is in WGS-84; `utils/coordinates` turns it into other datums. */
export interface Point {
  longitude: number
  latitude: number
}

/**
 * On Android the web view measures by itself: the plugin needs services there that phones sold in China lack.
 * On iOS the web view would ask the user a second time.
 */
const measure = (options: PositionOptions) =>
  onPhone && platform() === 'ios'
    ? Geolocation.getCurrentPosition(options)
    : new Promise<GeolocationPosition>((resolve, reject) =>
        navigator.geolocation.getCurrentPosition(resolve, reject, options),
      )

async function simulated(answer: NonNullable<ReturnType<typeof simulation>['position']>): Promise<Point> {
  if (answer === 'refused') throw new Error('User denied Geolocation')
  await new Promise(resolve => answer === 'lost' || setTimeout(resolve, answer.delay ?? 0))
  const { longitude, latitude } = answer as Point
  return { longitude, latitude }
}

/** Where the phone is, in WGS-84. Asks for the permission when it is missing, and rejects when it is refused. */
export async function currentPosition(): Promise<Point> {
  const { position } = simulation()
  if (position && !onPhone) return simulated(position)
  // Under a roof there may be no exact answer, but still a rough one.
  const { coords } = await measure({ enableHighAccuracy: true, timeout: 8_000 }).catch(() =>
    measure({ timeout: 8_000, maximumAge: 60_000 }),
  )
  return { longitude: coords.longitude, latitude: coords.latitude }
}

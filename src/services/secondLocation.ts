// Positions for the staff of service stations, at a clock-in or on the way to a repair. Where the phone's usual source finds
// none, the plugin for positions in the background is asked.
import { TimeoutError, withTimeout } from 'es-toolkit'
import { nextPosition } from '@/device/backgroundPosition'
import { currentPosition, type Point } from '@/device/location'
import { PermissionRefused } from '@/device/permissions'
import { wgs84ToGcj02 } from '@/utils/coordinates'
import { lookUp, text } from './regeo'

/** An address in China. Unknown parts are "". */
interface Address {
  address: string
  province: string
  city: string
  district: string
  town: string
}

type Failure = { success: false; message: string }
type Found<Extra = unknown> = { success: true; source: 'device' | 'plugin' } & Point & Extra

async function measure(timeOut: number): Promise<Point & Address> {
  const point = await nextPosition(timeOut)
  const { longitude, latitude } = wgs84ToGcj02(point.longitude, point.latitude)
  const answer = await lookUp({ longitude, latitude }).catch(() => undefined)
  const { formatted_address, addressComponent } = answer?.regeocode ?? {}
  return {
    ...point,
    address: text(formatted_address),
    province: text(addressComponent?.province),
    city: text(addressComponent?.city),
    district: text(addressComponent?.district),
    town: text(addressComponent?.township),
  }
}

/** Returns the message of a failure. An installed app may have no plugin, or an old one. */
function failureOf(error: unknown) {
  if (error instanceof TimeoutError) return '原生定位超时，请重试'
  const { code, message } = error as { code?: string; message?: string }
  if (error instanceof PermissionRefused) return message
  if (code !== 'UNIMPLEMENTED') return
  return message?.includes('plugin is not') ? '原生插件加载失败' : '插件不支持 getCurrentLocation 方法'
}

/** Returns the position in WGS-84 with its address, from the plugin that also works in the background. */
export async function getCurrentLocation(timeOut = 10_000, failure = '获取位置失败') {
  try {
    return { status: 'SUCCESS' as const, ...(await withTimeout(() => measure(timeOut), timeOut)) }
  } catch (error) {
    return { status: 'ERROR' as const, message: failureOf(error) ?? failure }
  }
}

/** Returns the position of `getCurrentLocation` in GCJ-02. */
export async function getNativeLocationInfo(timeOut?: number): Promise<Found<Address> | Failure> {
  const answer = await getCurrentLocation(timeOut, '原生定位信息获取失败')
  if (answer.status === 'ERROR') return { success: false, message: answer.message }
  return { ...answer, ...wgs84ToGcj02(answer.longitude, answer.latitude), success: true, source: 'plugin' }
}

/** Returns the position in WGS-84, from the first source that has it. */
export async function getLocation(): Promise<Found | Failure> {
  try {
    return { ...(await currentPosition()), success: true, source: 'device' }
  } catch (error) {
    if (error instanceof PermissionRefused) return { success: false, message: error.message }
    console.warn('positions: the second source is asked', error)
    const answer = await getCurrentLocation()
    if (answer.status === 'ERROR') return { success: false, message: answer.message }
    return { ...answer, success: true, source: 'plugin' }
  }
}

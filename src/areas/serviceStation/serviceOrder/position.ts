import { messageOf } from '@/api/operation'
import { currentPosition, type Point } from '@/device/location'
import { PermissionRefused } from '@/device/permissions'
import { lookUp, text } from '@/services/regeo'
import { getNativeLocationInfo } from '@/services/secondLocation'
import { toGcj02 } from '@/utils/coordinates'
import { log } from '@/utils/logger'

/** A place in GCJ-02. */
export type Spot = Point & { address: string }

export const noPosition = '获取当前位置失败'
export const unknownAddress = '未知地址'

async function measure(): Promise<Spot> {
  const point = toGcj02(await currentPosition())
  const answer = await lookUp(point).catch(error => void log(`逆地理编码异常: ${messageOf(error)}`))
  return { ...point, address: text(answer?.regeocode?.formatted_address) }
}

/** The crew's place. The second source is asked where the first finds no position or no address. */
export async function locate(): Promise<Spot | undefined> {
  let first: Spot | undefined
  try {
    first = await measure()
  } catch (error) {
    if (error instanceof PermissionRefused) return // the second source would ask the user again
  }
  if (first?.address) return first
  if (first) log('定位成功但无地址信息，尝试降级定位')
  const second = await getNativeLocationInfo(10_000)
  if (second.success)
    return {
      longitude: second.longitude,
      latitude: second.latitude,
      address: second.address || unknownAddress,
    }
  log(`请打开手机定位功能 ${second.message}`)
  return first
}

export const asDeparture = ({ longitude, latitude, address }: Spot) => ({
  workerDepartLongitude: longitude,
  workerDepartLatitude: latitude,
  workerDepartAddress: address,
})
export const asArrival = ({ longitude, latitude, address }: Spot) => ({
  workerArriveLongitude: longitude,
  workerArriveLatitude: latitude,
  workerArriveAddress: address,
})

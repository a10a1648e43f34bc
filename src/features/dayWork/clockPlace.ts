import { mapCodes } from '@/api/mapService'
import { messageOf } from '@/api/operation'
import type { Point } from '@/device/location'
import { toast } from '@/runtime/feedback'
import { usePage } from '@/runtime/usePage'
import { lookUp, readAddress, text } from '@/services/regeo'
import { wgs84ToGcj02 } from '@/utils/coordinates'

/** Where a clock-in is made, in GCJ-02. */
export interface ClockPlace extends Point {
  /** The district's code. */
  area: string
  /** The whole address. */
  location: string
  /** The address without its regions. */
  address: string
  /** The measured position in WGS-84, as JSON. */
  addressJson: string
}

/** Shows a message long enough to be read. */
const tell = (message: string) => void toast(message, { duration: 4000 })

/** Returns the address of a measured position. */
async function placeAt(fix: Point): Promise<ClockPlace | undefined> {
  const point = wgs84ToGcj02(fix.longitude, fix.latitude)
  const answer = await lookUp(point)
  if (!answer) throw new Error() // the caller adds the message
  const { infocode, info, regeocode } = answer
  if (String(infocode) !== mapCodes.ok || !regeocode) return tell(`${infocode}: ${info}`)
  const location = text(regeocode.formatted_address)
  const { district, township, adcode } = regeocode.addressComponent
  const street = (await readAddress(regeocode)).place.address
  // A city without districts, such as 东莞, has towns, which `area` doesn't tell.
  const address = (text(district) ? '' : text(township)) + street
  return {
    ...point,
    area: text(adcode),
    location,
    address: address || location,
    addressJson: JSON.stringify(fix),
  }
}

interface Settings {
  /** Returns the phone's position, in WGS-84. */
  measure: () => Promise<Point>
  /** The text while the place is being found. */
  waiting?: string
  /** The toast for an error without a message. */
  failed?: string
}

/** Returns a function that finds the place of a clock-in. Where that fails, it tells the user why and returns nothing. */
export function useClockPlace({ measure, waiting = '获取定位信息...', failed = '定位失败!' }: Settings) {
  const { loading } = usePage()
  const tellFailure = (error: unknown) => tell(messageOf(error, failed))
  return () =>
    loading(waiting, async () => {
      const fix = await measure().catch(tellFailure)
      return fix && placeAt(fix).catch(tellFailure)
    })
}

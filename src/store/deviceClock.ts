import { TIME_URL } from '@/config'
import { http } from '@/device/http'
import { EventBus } from '@/runtime/emitter'
import { getCommonTime } from '@/utils/getCommonTime'
import { console_tag } from '@/utils/logger'

declare module '@/runtime/emitter' {
  interface AppEvents {
    sysTimeError: { userId: number; netTime: string; sysTime: string }
  }
}

const tolerance = 5 * 60_000

/** Reports a phone with a wrong clock, since visits and clock-ins are stored with its time. */
export async function checkDeviceClock(userId: number) {
  try {
    const answer = await http(TIME_URL, { method: 'GET', headers: {}, timeOut: 10_000 })
    const { dateTime } = (await answer.json()) as { dateTime: string }
    const net = Date.parse(dateTime.endsWith('Z') ? dateTime : `${dateTime}Z`)
    const device = Date.now()
    if (Number.isNaN(net)) throw new Error(`no time in ${dateTime}`)
    if (Math.abs(net - device) <= tolerance) return
    EventBus.emit('sysTimeError', { userId, netTime: getCommonTime(net), sysTime: getCommonTime(device) })
  } catch (error) {
    console_tag(`[clock] ${error}`)
  }
}

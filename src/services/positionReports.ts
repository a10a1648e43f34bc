import dayjs from 'dayjs'
import { shallowRef } from 'vue'
import { isRefusal, messageOf, type ServerError } from '@/api/operation'
import { uploadLocation, uploadVisitPosition, type PositionReport } from '@/api/positionReports'
import { followPosition } from '@/device/backgroundPosition'
import { mayLocate } from '@/device/location'
import { nativePlugin } from '@/device/nativePlugin'
import { askPermission } from '@/device/permissions'
import { stored } from '@/device/storage'
import { EventBus } from '@/runtime/emitter'
import { toast } from '@/runtime/feedback'
import { onAppShow } from '@/runtime/lifecycle'
import { kept } from '@/store/stored'
import { log } from '@/utils/logger'

interface Reporting {
  /** Under which the positions are reported. */
  key: string
  /** Milliseconds. */
  until: number
}

interface Settings {
  name: 'visit' | 'staff'
  seconds: number
  upload: typeof uploadLocation
  endOfReporting: () => number
  /** Said when it was stopped, unless the session ended. */
  farewell?: string
  started?: () => void
  stopped?: () => void
}

/** Kept, so that reporting goes on when the phone has ended the app and the user opens it again. */
const running = stored<{ [Name in Settings['name']]?: Reporting }>('positionReports', { of: 'phone' })

/** How many positions wait for a line at most. */
const workingDay = 1500

/** Sends positions. Those that find no line wait: each that arrives takes one of them along, so that the track has no hole. */
function lastingUpload(
  name: string,
  upload: typeof uploadLocation,
  refused: (error: unknown, key: string) => void,
) {
  const lost = stored<PositionReport[]>(`lostPositions/${name}`)
  function sendLost() {
    const [first, ...others] = (kept.token.get() && lost.get()) || []
    if (!first) return
    lost.set(others)
    void report(first)
  }
  onAppShow(sendLost) // the track may have ended without a line
  async function report(position: PositionReport) {
    try {
      await upload(position)
    } catch (error) {
      if (!isRefusal(error)) {
        if (!(error as ServerError).hasSignedOut)
          lost.set([...(lost.get() ?? []), position].slice(-workingDay))
        return
      }
      refused(error, position.key)
    }
    sendLost()
  }
  return { report, sendLost }
}

/** Reports the phone's position until it is stopped, also while another app covers this one. */
function createReports({ name, seconds, upload, endOfReporting, farewell, started, stopped }: Settings) {
  const current = shallowRef<Reporting>()
  let leave: (() => void) | undefined
  let clock: ReturnType<typeof setInterval> | undefined
  let starting: Promise<boolean> | undefined
  /** Why the server has ended them. */
  let refusal: string | undefined
  const { report, sendLost } = lastingUpload(name, upload, refuse)

  function keep(reporting?: Reporting) {
    current.value = reporting
    running.set({ ...running.get(), [name]: reporting })
  }

  function end() {
    leave?.()
    clearInterval(clock)
    keep()
  }

  async function begin({ key, until }: Reporting) {
    const isOver = () => Date.now() >= until
    end()
    refusal = undefined
    leave = await followPosition({
      seconds,
      hear(point) {
        if (!isOver()) void report({ key, ...point, time: Date.now() })
      },
      fail() {
        end()
        toast('定位失败')
      },
    })
    // The phone may sleep past the moment: the first tick after it counts.
    clock = setInterval(() => isOver() && stopService(), 1000)
    keep({ key, until })
    started?.()
  }

  /** The server takes no more positions under this key. */
  function refuse(error: unknown, key: string) {
    if (current.value?.key !== key) return
    refusal = messageOf(error)
    end()
    toast(refusal)
  }

  async function start(key: string) {
    if (current.value?.key === key) return true
    if (!(await askPermission('ACCESS_FINE_LOCATION'))) {
      toast((await mayLocate()) ? '请到系统设置中允许使用精确位置' : '获取权限失败')
      return false
    }
    try {
      await begin({ key, until: endOfReporting() })
    } catch (error) {
      const isMissing = (error as { code?: string }).code === 'UNIMPLEMENTED'
      toast(isMissing ? '无法加载原生插件：BackgroundGeolocation' : '定位失败')
      return false
    }
    toast('定位开始')
    return true
  }

  /** A stop waits for it: the session may end while the phone still starts. */
  function oneStart(begins: () => Promise<boolean>) {
    starting ??= begins().finally(() => (starting = undefined))
    return starting
  }

  /** Answers whether positions are reported now. Without a key, they go under the user's id. */
  const startService = (key = String(kept.userData.get()?.userId)) => oneStart(() => start(key))

  async function stop() {
    await starting
    if (!current.value) return false
    end()
    stopped?.()
    return true
  }

  async function stopService() {
    if ((await stop()) && farewell) toast(farewell)
  }

  /** Reactive, for the switches that show it. */
  const checkService = () => ({ status: current.value ? 'ON' : 'OFF', refusal })

  /** Says nothing: the server may know by now that it is over. */
  const goOn = (reporting: Reporting) =>
    oneStart(async () => {
      await begin(reporting).catch(end)
      return Boolean(current.value)
    })

  async function resume() {
    const reporting = running.get()?.[name]
    if (reporting) await goOn(reporting)
    else sendLost()
  }

  /** A session that ends by itself ends the reports, too. Its user finds them as they were. */
  let interrupted: Reporting | undefined
  EventBus.on('quitLogin', () => {
    interrupted = current.value ?? interrupted
    void stop()
  })
  EventBus.on('memberLeft', () => (interrupted = undefined))
  EventBus.on('memberBack', () => {
    if (interrupted && Date.now() < interrupted.until) void goOn(interrupted)
    interrupted = undefined
  })

  return { startService, stopService, checkService, resume }
}

/** The track of a sales representative's visits. It ends with the day. */
export const visitLocationInstance = createReports({
  name: 'visit',
  seconds: 30,
  upload: uploadVisitPosition,
  endOfReporting: () => dayjs().endOf('day').startOf('second').valueOf(),
  farewell: '关闭成功！',
})

/** Watches whether the staff stay within their area. Only some installed apps can. */
const GeoFenceService = {
  startFenceMonitor: (user: { userId: string }) =>
    nativePlugin('GeoFenceService').call('startFenceMonitor', JSON.stringify(user)),
  stopFenceMonitor: () => nativePlugin('GeoFenceService').call('stopFenceMonitor'),
}

/** Where the staff of a service station are while they work. */
export const LocationService = createReports({
  name: 'staff',
  seconds: 20,
  upload: uploadLocation,
  // Many forget to clock out: until five in the morning it still counts for the day before.
  endOfReporting: () => dayjs().subtract(5, 'hour').endOf('day').add(5, 'hour').valueOf(),
  started() {
    const userId = String(kept.userData.get()?.userId)
    GeoFenceService.startFenceMonitor({ userId }).catch(() => {})
  },
  stopped() {
    const tell = (answer: unknown) => log(`[LocationService] stopFenceMonitor callback: ${answer}`)
    GeoFenceService.stopFenceMonitor().then(tell, tell)
  },
})

/** At the start of the app. */
export async function resumeReports() {
  if (kept.token.get()) await Promise.all([visitLocationInstance.resume(), LocationService.resume()])
  else running.remove()
}

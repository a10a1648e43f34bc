import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { enterApp, leaveApp, refusal } from '@/testing/phone'

const here = { latitude: 31, longitude: 121 }

beforeEach(() => void vi.useFakeTimers())
afterEach(() => {
  vi.useRealTimers()
  leaveApp()
})

/**
 * The plugin's background service on Android. The app ends if it starts the service in the background, or if the service
 * doesn't show its notice soon.
 */
function androidService({ isRunning = false } = {}) {
  /** The listeners for positions. A stop ends only the last one. */
  const callbacks = new Set<() => void>()
  let last: (() => void) | undefined
  const phone = {
    position: here as object,
    isOn: true,
    isAllowed: true,
    question: Promise.resolve(),
    isOwedNotice: false,
    hasEndedApp: false,
    isMeasuring: () => callbacks.size > 0,
  }
  let service: { isThere: boolean; waiting: (() => void)[] } | undefined
  if (isRunning) {
    service = { isThere: true, waiting: [] }
    callbacks.add((last = () => {}))
  }

  function startService() {
    const started: NonNullable<typeof service> = { isThere: false, waiting: [] }
    phone.isOwedNotice = true
    phone.hasEndedApp ||= document.hidden
    setTimeout(() => {
      started.isThere = true
      started.waiting.toReversed().forEach(reach => reach())
    }, 50)
    return started
  }

  /** Calls that wait for the service reach it in reverse order. */
  const withService = (act: () => void) =>
    new Promise<void>((resolve, reject) => {
      const { isThere, waiting } = (service ??= startService())
      function reach() {
        try {
          resolve(act())
        } catch (error) {
          reject(error)
        }
      }
      if (isThere) reach()
      else waiting.push(reach)
    })

  const permissions = async () => {
    if (!phone.isOn) throw refusal('OS-PLUG-GLOC-0007')
    await phone.question
    return { location: phone.isAllowed ? 'granted' : 'denied' }
  }
  enterApp('android', {
    '@capacitor/geolocation': { Geolocation: { requestPermissions: permissions } },
    '@capgo/background-geolocation': {
      BackgroundGeolocation: {
        async start(_: object, tell: (position?: object, error?: object) => void) {
          if (service) return tell(undefined, refusal('ALREADY_STARTED'))
          if (!phone.isAllowed || !phone.isOn) return tell(undefined, refusal('NOT_AUTHORIZED'))
          void withService(() => {
            phone.isOwedNotice = false
            callbacks.add((last = () => tell(phone.position)))
          })
        },
        stop: () =>
          withService(() => {
            if (!last) throw refusal('', 'Service connection failed')
            callbacks.delete(last)
            service = undefined
          }),
        async setPlannedRoute() {
          if (!service) throw refusal('NOT_STARTED')
          await withService(() => {})
        },
      },
    },
  })
  setInterval(() => callbacks.forEach(tell => tell()), 1000)
  return phone
}

function expectRest({ isOwedNotice, hasEndedApp, isMeasuring }: ReturnType<typeof androidService>) {
  expect([isOwedNotice, hasEndedApp, isMeasuring()]).toEqual([false, false, false])
}

it.each([{ isOn: false }, { isAllowed: false }])(
  'leaves the service alone while the phone has %o, and finds it afterwards',
  async state => {
    const phone = androidService()
    const { nextPosition } = await import('./backgroundPosition')
    Object.assign(phone, state)
    await expect(nextPosition(10_000)).rejects.toThrow('请到系统设置中开启')
    await vi.advanceTimersByTimeAsync(1000)
    expectRest(phone)

    Object.assign(phone, { isOn: true, isAllowed: true })
    const position = nextPosition(10_000)
    await vi.advanceTimersByTimeAsync(2000)
    expect(await position).toEqual(here)
    expectRest(phone)
  },
)

it('ends what begins after its time, when the user has thought long about the permission', async () => {
  const phone = androidService()
  const { nextPosition } = await import('./backgroundPosition')
  phone.question = new Promise(resolve => setTimeout(resolve, 15_000))
  const position = expect(nextPosition(10_000)).rejects.toThrow('timed out')
  await vi.advanceTimersByTimeAsync(20_000)
  await position
  expectRest(phone)
})

it('leaves nothing running behind a page that goes at once, however often', async () => {
  const phone = androidService()
  const { followPosition } = await import('./backgroundPosition')
  for (const onFailure of [vi.fn(), vi.fn()]) {
    const leave = await followPosition({ seconds: 5, onPosition() {}, onFailure })
    leave()
    await vi.advanceTimersByTimeAsync(1000)
    expectRest(phone)
    expect(onFailure).not.toHaveBeenCalled()
  }
})

it('begins when the user is back from another app', async () => {
  const phone = androidService()
  const { followPosition } = await import('./backgroundPosition')
  const hidden = vi.spyOn(document, 'hidden', 'get').mockReturnValue(true)
  const onPosition = vi.fn()
  const following = followPosition({ seconds: 5, onPosition, onFailure() {} })
  await vi.advanceTimersByTimeAsync(5000)
  hidden.mockRestore()
  document.dispatchEvent(new Event('visibilitychange'))
  const leave = await following
  await vi.advanceTimersByTimeAsync(2000)
  expect(onPosition).toHaveBeenCalledWith(here)
  leave()
  await vi.advanceTimersByTimeAsync(1000)
  expectRest(phone)
})

it('takes over the service on an iPhone that has loaded the page anew behind its locked screen', async () => {
  vi.spyOn(document, 'hidden', 'get').mockReturnValue(true)
  let isRunning = true
  enterApp('ios', {
    '@capacitor/geolocation': {
      Geolocation: {
        checkPermissions: async () => ({}),
        requestPermissions: async () => ({ location: 'granted' }),
      },
    },
    '@capgo/background-geolocation': {
      BackgroundGeolocation: {
        async start(_: object, tell: (position?: object, error?: object) => void) {
          if (isRunning) return tell(undefined, refusal('ALREADY_STARTED'))
          tell(here)
        },
        stop: async () => void (isRunning = false),
      },
    },
  })
  const { followPosition } = await import('./backgroundPosition')
  const onPosition = vi.fn()
  await followPosition({ seconds: 5, onPosition, onFailure() {} })
  await vi.advanceTimersByTimeAsync(1000)
  expect(onPosition).toHaveBeenCalledWith(here)
})

it('goes on telling positions when the clock of the phone is put back', async () => {
  const phone = androidService()
  const { followPosition } = await import('./backgroundPosition')
  const onPosition = vi.fn()
  const leave = await followPosition({ seconds: 5, onPosition, onFailure() {} })
  await vi.advanceTimersByTimeAsync(2000)
  vi.setSystemTime(Date.now() - 600_000)
  onPosition.mockClear()
  await vi.advanceTimersByTimeAsync(10_000)
  expect(onPosition).toHaveBeenCalled()
  leave()
  await vi.advanceTimersByTimeAsync(1000)
  expectRest(phone)
})

it('tells a rough position only where GPS has found nothing in time', async () => {
  const phone = androidService()
  const { followPosition } = await import('./backgroundPosition')
  const told: unknown[] = []
  const leave = await followPosition({
    seconds: 30,
    onPosition: ({ accuracy }) => told.push(accuracy),
    onFailure() {},
  })
  for (const [accuracy, seconds] of [
    [800, 4],
    [10, 1],
    [800, 28],
    [10, 3],
    [800, 62],
  ]) {
    phone.position = { ...here, accuracy }
    await vi.advanceTimersByTimeAsync(seconds * 1000)
  }
  expect(told).toEqual([10, 10, 800, 800])
  leave()
})

it.each([
  ['under the sky', 10],
  ['inside a hall', 800],
])('waits for GPS before it settles for the rough position of the network: %s', async (_, accuracy) => {
  const phone = androidService()
  const { nextPosition } = await import('./backgroundPosition')
  phone.position = { ...here, accuracy: 800 }
  const position = nextPosition(10_000)
  await vi.advanceTimersByTimeAsync(2000)
  phone.position = { ...here, accuracy }
  await vi.advanceTimersByTimeAsync(3000)
  expect(await position).toMatchObject({ accuracy })
})

it('takes over the service that has outlived a live update', async () => {
  const phone = androidService({ isRunning: true })
  const { followPosition } = await import('./backgroundPosition')
  const [onPosition, onFailure] = [vi.fn(), vi.fn()]
  const leave = await followPosition({ seconds: 5, onPosition, onFailure })
  await vi.advanceTimersByTimeAsync(11_000)
  expect(onPosition).toHaveBeenLastCalledWith(here)
  expect(onFailure).not.toHaveBeenCalled()
  leave()
  await vi.advanceTimersByTimeAsync(1000)
  expectRest(phone)
})

it('measures again on an iPhone after a measurement that failed, and one that never ended', async () => {
  const answers = ['error', 'silence', 'position', 'position']
  let hasFailed = false
  enterApp('ios', {
    '@capacitor/geolocation': {
      Geolocation: {
        checkPermissions: async () => ({}),
        requestPermissions: async () => ({ location: 'granted' }),
        async getCurrentPosition() {
          const answer = hasFailed ? 'silence' : answers.shift()
          if (answer === 'position') return { coords: here }
          hasFailed = true
          if (answer === 'silence') await new Promise(() => {})
          throw refusal('OS-PLUG-GLOC-0002')
        },
        clearWatch: async () => void (hasFailed = false),
      },
    },
  })
  const { currentPosition } = await import('./location')
  const failed = expect(currentPosition()).rejects.toThrow('定位获取失败')
  await vi.advanceTimersByTimeAsync(16_000)
  await failed
  expect(await currentPosition()).toEqual({ longitude: 121, latitude: 31 })
})

it('tells who has refused the position where to allow it', async () => {
  const refused = { code: 1, PERMISSION_DENIED: 1 }
  const getCurrentPosition = (_: unknown, onFailure: (error: object) => void) => onFailure(refused)
  vi.spyOn(navigator, 'geolocation', 'get').mockReturnValue({ getCurrentPosition } as never)
  const { currentPosition } = await import('./location')
  await expect(currentPosition()).rejects.toThrow('请到系统设置中开启')
})

it('asks an Android user once, and searches for no position while the phone’s location is off', async () => {
  const refused = { code: 1, PERMISSION_DENIED: 1 }
  const getCurrentPosition = vi.fn((_: unknown, onFailure: (error: object) => void) => onFailure(refused))
  vi.spyOn(navigator, 'geolocation', 'get').mockReturnValue({ getCurrentPosition } as never)
  let isOn = true
  const Geolocation = {
    async checkPermissions() {
      if (!isOn) throw refusal('OS-PLUG-GLOC-0007')
      return { location: 'denied', coarseLocation: 'denied' }
    },
  }
  enterApp('android', { '@capacitor/geolocation': { Geolocation } })
  const { currentPosition } = await import('./location')
  await expect(currentPosition()).rejects.toThrow('请到系统设置中开启')
  expect(getCurrentPosition).toHaveBeenCalledOnce()
  isOn = false
  await expect(currentPosition()).rejects.toThrow('请到系统设置中开启')
  expect(getCurrentPosition).toHaveBeenCalledOnce()
})

it.each([
  ['denied', '未获得定位权限，请到系统设置中开启'],
  ['granted', '获取当前位置失败'],
])('says why there is no position while even a rough one is %s', async (coarseLocation, reason) => {
  const Geolocation = { checkPermissions: async () => ({ location: 'denied', coarseLocation }) }
  enterApp('android', { '@capacitor/geolocation': { Geolocation } })
  const { whyNoPosition } = await import('./location')
  expect(await whyNoPosition('获取当前位置失败')).toBe(reason)
})

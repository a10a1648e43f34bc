import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { enterApp, leaveApp, refusal } from '@/testing/phone'

const here = { latitude: 31, longitude: 121 }

beforeEach(() => void vi.useFakeTimers())
afterEach(() => {
  vi.useRealTimers()
  leaveApp()
})

/**
 * The service that measures in the background, as its plugin treats it on Android. Whoever has Android start one must
 * show its notice soon, or the app ends.
 */
function androidService({ isRunning = false } = {}) {
  const phone = {
    isOn: true,
    isAllowed: true,
    question: Promise.resolve(),
    isOwedNotice: false,
    isMeasuring: isRunning,
  }
  let service = isRunning ? { isThere: true, waiting: [] as (() => void)[] } : undefined
  let tellPosition = () => {}

  function startService() {
    const started: NonNullable<typeof service> = { isThere: false, waiting: [] }
    phone.isOwedNotice = true
    setTimeout(() => {
      started.isThere = true
      started.waiting.toReversed().forEach(reach => reach())
    }, 50)
    return started
  }

  /** Those who wait for the service reach it in reverse. */
  async function withService(act: () => void) {
    const { isThere, waiting } = (service ??= startService())
    if (!isThere) await new Promise<void>(reach => waiting.push(reach))
    act()
  }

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
            phone.isMeasuring = true
            phone.isOwedNotice = false
            tellPosition = () => tell(here)
          })
        },
        stop: () =>
          withService(() => {
            if (!phone.isMeasuring) throw refusal('', 'Service connection failed')
            phone.isMeasuring = false
            service = undefined
          }),
      },
    },
  })
  setInterval(() => phone.isMeasuring && tellPosition(), 1000)
  return phone
}

const rest = { isOwedNotice: false, isMeasuring: false }

it.each([{ isOn: false }, { isAllowed: false }])(
  'leaves the service alone while the phone has %o, and finds it afterwards',
  async state => {
    const phone = androidService()
    const { nextPosition } = await import('./backgroundPosition')
    Object.assign(phone, state)
    await expect(nextPosition(10_000)).rejects.toThrow('定位获取失败')
    await vi.advanceTimersByTimeAsync(1000)
    expect(phone).toMatchObject(rest)

    Object.assign(phone, { isOn: true, isAllowed: true })
    const position = nextPosition(10_000)
    await vi.advanceTimersByTimeAsync(2000)
    expect(await position).toEqual(here)
    expect(phone).toMatchObject(rest)
  },
)

it('ends what begins after its time, when the user has thought long about the permission', async () => {
  const phone = androidService()
  const { nextPosition } = await import('./backgroundPosition')
  phone.question = new Promise(resolve => setTimeout(resolve, 15_000))
  const position = expect(nextPosition(10_000)).rejects.toThrow('timed out')
  await vi.advanceTimersByTimeAsync(20_000)
  await position
  expect(phone).toMatchObject(rest)
})

it('takes over the service that has outlived a live update', async () => {
  const phone = androidService({ isRunning: true })
  const { followPosition } = await import('./backgroundPosition')
  const [hear, fail] = [vi.fn(), vi.fn()]
  const leave = await followPosition({ seconds: 5, hear, fail })
  await vi.advanceTimersByTimeAsync(11_000)
  expect(hear).toHaveBeenLastCalledWith(here)
  expect(fail).not.toHaveBeenCalled()
  leave()
  await vi.advanceTimersByTimeAsync(1000)
  expect(phone).toMatchObject(rest)
})

it('measures again on an iPhone after a measurement that failed, and one that never ended', async () => {
  const answers = ['error', 'silence', 'position', 'position']
  let hasFailed = false
  enterApp('ios', {
    '@capacitor/geolocation': {
      Geolocation: {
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

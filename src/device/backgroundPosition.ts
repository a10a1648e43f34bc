import { withTimeout } from 'es-toolkit'
import { BackgroundGeolocation } from '@capgo/background-geolocation'
import { untilSeen } from '@/runtime/lifecycle'
import { currentPosition, noPermission, type Point } from './location'
import { askPermission } from './permissions'
import { onPhone, platform } from './platform'

interface Follower {
  /** How often it wants to hear. */
  seconds: number
  /** In WGS-84. */
  hear: (point: Point) => void
  /** The phone stopped measuring, as when the user withdraws the permission. */
  fail: (error: unknown) => void
}

const followers = new Map<Follower, { heardAt: number }>()

function tell(point: Point) {
  for (const [{ seconds, hear }, state] of followers) {
    if (Math.abs(Date.now() - state.heardAt) < seconds * 1000) continue // or a clock was put back
    state.heardAt = Date.now()
    hear(point)
  }
}

function giveUp(error: unknown) {
  const left = [...followers.keys()]
  followers.clear()
  void inTurn(stop)
  for (const { fail } of left) fail(error)
}

let timer: ReturnType<typeof setInterval> | undefined

async function start() {
  if (onPhone) {
    await untilSeen() // Android ends an app that starts the service while another one covers it
    // Android shows this for as long as the app measures in the background.
    const notice = { backgroundTitle: '定位服务', backgroundMessage: '正在上报您的位置' }
    await BackgroundGeolocation.start(notice, (position, error) => {
      if (position) tell(position)
      else if (error?.code === 'ALREADY_STARTED') inTurn(restart).catch(giveUp)
      else giveUp(error)
    })
  } else {
    const measure = () => currentPosition().then(tell, () => {})
    timer = setInterval(measure, 5_000)
    void measure()
  }
}

/**
 * On Android a stop can overtake the start before it. It then starts the service itself, which ends the app. This call
 * has no other use here: it answers once the service is there, and fails where none was started.
 */
const serviceIsThere = () =>
  BackgroundGeolocation.setPlannedRoute({ soundFile: 'none', route: [], distance: 0 }).then(
    () => true,
    () => false,
  )

async function stop() {
  clearInterval(timer)
  if (onPhone && (platform() === 'ios' || (await serviceIsThere()))) await BackgroundGeolocation.stop()
}

/** The phone's service outlives the page that has started it, as after a live update. */
async function restart() {
  if (!followers.size) return
  await stop()
  await start()
}

let last: Promise<unknown> = Promise.resolve()

/** The service mixes up what reaches it at once. */
function inTurn(change: () => Promise<void>) {
  const turn = last.then(change)
  last = turn.catch(() => {})
  return turn
}

/**
 * Tells the phone's position again and again, also while another app covers this one. Rejects without the permission
 * or with the phone's location off, and answers with the function that ends it.
 */
export async function followPosition(follower: Follower) {
  if (onPhone && !(await askPermission('ACCESS_FINE_LOCATION'))) throw noPermission()
  followers.set(follower, { heardAt: 0 })
  if (followers.size === 1) {
    await inTurn(start).catch(error => {
      followers.delete(follower)
      throw error
    })
  }
  return () => {
    if (followers.delete(follower) && !followers.size) void inTurn(stop)
  }
}

/** One position from the same source: a second way where `currentPosition` fails. Milliseconds to wait. */
export function nextPosition(timeOut: number): Promise<Point> {
  let following: Promise<() => void>
  const position = new Promise<Point>((resolve, reject) => {
    following = followPosition({ seconds: 0, hear: resolve, fail: reject })
    following.catch(reject)
  })
  // The time may run out while the user still thinks about the permission.
  const leave = () => void following.then(end => end()).catch(() => {})
  return withTimeout(() => position, timeOut).finally(leave)
}

import { withTimeout } from 'es-toolkit'
import { BackgroundGeolocation } from '@capgo/background-geolocation'
import { untilSeen } from '@/runtime/lifecycle'
import { currentPosition, noPermission, type Point } from './location'
import { askPermission } from './permissions'
import { onPhone, platform } from './platform'

/** A position in WGS-84, and by how many metres it may be wrong, where that is known. */
interface Position extends Point {
  accuracy?: number | null
}

interface Follower {
  /** The shortest time between two positions. */
  seconds: number
  onPosition: (position: Position) => void
  /** Called when the phone stops measuring, such as after the user has withdrawn the permission. */
  onFailure: (error: unknown) => void
}

const followers = new Map<Follower, { heardAt: number }>()

/** When the last exact position came, or GPS began to look for one, in milliseconds. */
let exactAt = 0

const isExact = ({ accuracy }: Position) => (accuracy ?? 0) < 50

/**
 * Passes a position on to each follower whose time has come. Beside those of GPS, Android tells rough ones of the network,
 * which are faster. A follower gets them only where GPS has found nothing in his time.
 */
function passOn(position: Position) {
  if (isExact(position)) exactAt = Date.now()
  for (const [{ seconds, onPosition }, state] of followers) {
    const isRecent = (time: number) => Math.abs(Date.now() - time) < seconds * 1000 // not if the phone's clock was set back
    if (isRecent(state.heardAt) || (!isExact(position) && isRecent(exactAt))) continue
    state.heardAt = Date.now()
    onPosition(position)
  }
}

/** Ends the service after a failure, and tells all followers. */
function failAll(error: unknown) {
  const former = [...followers.keys()]
  followers.clear()
  void inTurn(stop)
  for (const { onFailure } of former) onFailure(error)
}

let timer: ReturnType<typeof setInterval> | undefined

async function start() {
  if (onPhone) {
    if (platform() === 'android') {
      await untilSeen() // it ends an app that starts this service in the background
      exactAt = Date.now()
    }
    // Android shows this notice while the app measures in the background.
    const notice = { backgroundTitle: '定位服务', backgroundMessage: '正在上报您的位置' }
    await BackgroundGeolocation.start(notice, (position, error) => {
      if (position) passOn(position)
      else if (error?.code === 'ALREADY_STARTED') inTurn(restart).catch(failAll)
      else failAll(error)
    })
  } else {
    const measure = () => currentPosition().then(passOn, () => {})
    timer = setInterval(measure, 5_000)
    void measure()
  }
}

/**
 * Whether the service is running. On Android, stopping it too early would start it, and end the app. This method of the
 * plugin waits for the service, and fails if none was started.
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

/** After a live update, the service of the former page is still running, and has to be started again. */
async function restart() {
  if (!followers.size) return
  await stop()
  await start()
}

let last: Promise<unknown> = Promise.resolve()

/** Changes the service one step after another, since it can't handle two at once. */
function inTurn(change: () => Promise<void>) {
  const turn = last.then(change)
  last = turn.catch(() => {})
  return turn
}

/**
 * Reports the phone's position repeatedly, also while the user is in another app. Rejects without the permission, or if
 * location is off. Returns a function that ends it.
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

/** A single position from the background service, where `currentPosition` fails. Waits `timeOut` milliseconds. */
export function nextPosition(timeOut: number): Promise<Point> {
  const deadline = Date.now() + timeOut
  /** How long GPS may still look for an exact position. In the rest of the time, the caller looks up the address. */
  const patience = () => Math.min(3_000, (deadline - Date.now()) / 2)
  let following: Promise<() => void>
  const position = new Promise<Point>((resolve, reject) => {
    const onPosition = (found: Position) =>
      isExact(found) ? resolve(found) : setTimeout(resolve, patience(), found)
    following = followPosition({ seconds: 0, onPosition, onFailure: reject })
    following.catch(reject)
  })
  // The time may be over while the question for the permission is still open.
  const leave = () => void following.then(end => end()).catch(() => {})
  return withTimeout(() => position, timeOut).finally(leave)
}

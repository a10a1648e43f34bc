import { withTimeout } from 'es-toolkit'
import { BackgroundGeolocation } from '@capgo/background-geolocation'
import { currentPosition, type Point } from './location'
import { onPhone } from './platform'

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
    if (Date.now() - state.heardAt < seconds * 1000) continue
    state.heardAt = Date.now()
    hear(point)
  }
}

function giveUp(error: unknown) {
  const left = [...followers.keys()]
  followers.clear()
  void stop()
  for (const { fail } of left) fail(error)
}

let timer: ReturnType<typeof setInterval> | undefined

async function start() {
  if (onPhone) {
    // Android shows this for as long as the app measures in the background.
    const notice = { backgroundTitle: '定位服务', backgroundMessage: '正在上报您的位置' }
    await BackgroundGeolocation.start(notice, (position, error) =>
      position ? tell(position) : giveUp(error),
    )
  } else {
    const measure = () => currentPosition().then(tell, () => {})
    timer = setInterval(measure, 5_000)
    void measure()
  }
}

async function stop() {
  clearInterval(timer)
  if (onPhone) await BackgroundGeolocation.stop()
}

/**
 * Tells the phone's position again and again, also while another app covers this one. Needs the permission, and
 * answers with the function that ends it.
 */
export async function followPosition(follower: Follower) {
  followers.set(follower, { heardAt: 0 })
  if (followers.size === 1) {
    await start().catch(error => {
      followers.delete(follower)
      throw error
    })
  }
  return () => {
    if (followers.delete(follower) && !followers.size) void stop()
  }
}

/** One position from the same source: a second way where `currentPosition` fails. Milliseconds to wait. */
export function nextPosition(timeOut: number): Promise<Point> {
  let leave = () => {}
  const position = new Promise<Point>((resolve, reject) => {
    followPosition({ seconds: 0, hear: resolve, fail: reject }).then(way => (leave = way), reject)
  })
  return withTimeout(() => position, timeOut).finally(() => leave())
}

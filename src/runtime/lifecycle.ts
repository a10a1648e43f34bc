import {
  computed,
  onActivated,
  onDeactivated,
  onMounted,
  onUnmounted,
  shallowReactive,
  shallowRef,
  watch,
} from 'vue'
import { perPage } from './perPage'
import { topPage, useStackPage } from './stack'

/** False while the user is in another app. */
export const inForeground = shallowRef(true)
const lastMidnight = () => new Date().setHours(0, 0, 0, 0)
/** The beginning of today. */
export const day = shallowRef(lastMidnight())
export const readDay = () => (day.value = lastMidnight())
watch(topPage, readDay, { flush: 'sync' })
if (typeof document !== 'undefined') {
  document.addEventListener('visibilitychange', () => {
    readDay()
    inForeground.value = !document.hidden
  })
}

/** Resolves when the app is visible. */
export async function untilSeen() {
  if (document.hidden)
    await new Promise(resolve => document.addEventListener('visibilitychange', resolve, { once: true }))
}

/** Checks every minute whether a new day has begun. `onShow` follows that. */
export const watchMidnight = () => setInterval(readDay, 60_000)

/** Counts how often the connection has come back. Visible data may be missing or out of date then. */
const linesBack = shallowRef(0)
export const noteLineBack = () => void linesBack.value++

/** Runs when the app comes to the foreground again, or the connection is back. */
export const onAppShow = (handler: () => void) =>
  watch([inForeground, linesBack], ([isShown]) => isShown && handler())

/**
 * Runs each time the user sees the page: when it opens, when the page above closes, and when the app comes to the
 * foreground. Also at midnight, when the connection is back, and whenever `onStale` does.
 */
export function onShow(handler: () => void) {
  whileShown(handler, () => {})
  onStale(handler)
}

/** Runs when the user returns from another page, but not from another app. For forms, which a reload would empty. */
export function onReturn(handler: () => void) {
  const page = useStackPage()
  watch(topPage, top => top === page && handler(), { flush: 'post' })
}

/** Runs when the user no longer sees the page, though it stays open. */
export function onHide(handler: () => void) {
  whileShown(() => {}, handler)
}

function useShown() {
  const page = useStackPage()
  const active = shallowRef(true) // false in a hidden tab that is kept alive
  onActivated(() => (active.value = true))
  onDeactivated(() => (active.value = false))
  return computed(() => inForeground.value && topPage.value?.id === page.id && active.value)
}

function whileShown(show: () => void, hide: () => void) {
  const shown = useShown()
  onMounted(() => {
    if (shown.value) show()
    watch(
      [shown, day, linesBack],
      ([isShown], [wasShown]) => {
        if (isShown) show()
        else if (wasShown) hide()
      },
      { flush: 'post' },
    )
  })
}

/**
 * Repeats `round` from `start` until `stop` or the end of the page, with a pause after each round, also a failed one. While
 * nobody sees the page, the next round waits.
 */
export function usePolling(round: () => unknown, pause: number) {
  const shown = useShown()
  let timer: ReturnType<typeof setTimeout> | undefined
  let isDue = false
  let hasEnded = false

  function stop() {
    clearTimeout(timer)
    timer = undefined
    isDue = false
  }
  function start() {
    if (hasEnded) return
    stop()
    timer = setTimeout(turn, pause)
  }
  async function turn() {
    isDue = !shown.value
    if (isDue) return
    const mine = timer
    await Promise.allSettled([round()])
    if (timer === mine) start()
  }
  watch(shown, () => isDue && turn())
  onUnmounted(() => {
    hasEnded = true
    stop()
  })
  return { start, stop }
}

function register<T>(handlers: Set<T>, handler: T) {
  const add = () => void handlers.add(handler)
  const remove = () => void handlers.delete(handler)
  add()
  onActivated(add)
  onDeactivated(remove)
  onUnmounted(remove)
}

export const pullHandlersOf = perPage(() => shallowReactive(new Set<() => unknown>()))
/** Runs when the user pulls the page down. The refresh sign shows until the handler has ended. */
export const onPullDownRefresh = (handler: () => unknown) => register(pullHandlersOf(useStackPage()), handler)

/**
 * Runs when the page may be out of date: after a server has refused what it sent, since a colleague may have changed the
 * record, when something that a former page was still sending has ended, and when a notification leads to the open page.
 */
export const onStale = (handler: () => unknown) => register(useStackPage().refreshers, handler)

export const bottomHandlersOf = perPage(() => new Set<() => void>())
export const onReachBottom = (handler: () => void) => register(bottomHandlersOf(useStackPage()), handler)

/**
 * Runs before a back button or the back key leaves the page. A handler that returns true keeps it open. The last one runs
 * first.
 */
export const onBackPress = (handler: () => boolean | void) => register(useStackPage().backHandlers, handler)

/**
 * Replaces what the back button does on this page, after the question about unsaved text. If `act` returns false, the user
 * goes back as usual.
 *
 *     insteadOfBack(() => backTo('/marketing/crm/workLog/index'))
 */
export const insteadOfBack = (act: () => unknown) =>
  register(useStackPage().backActions, () => act() !== false)

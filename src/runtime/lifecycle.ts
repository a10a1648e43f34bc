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

/** False while another app covers this one. */
export const inForeground = shallowRef(true)
const lastMidnight = () => new Date().setHours(0, 0, 0, 0)
/** When the present day began. */
export const day = shallowRef(lastMidnight())
export const readDay = () => (day.value = lastMidnight())
watch(topPage, readDay, { flush: 'sync' })
if (typeof document !== 'undefined') {
  document.addEventListener('visibilitychange', () => {
    readDay()
    inForeground.value = !document.hidden
  })
}

/** Resolves once the user sees the app. */
export async function untilSeen() {
  if (document.hidden)
    await new Promise(resolve => document.addEventListener('visibilitychange', resolve, { once: true }))
}

/** From now on, a page that the user sees at midnight counts as shown anew. */
export const watchMidnight = () => setInterval(readDay, 60_000)

/** How often the phone has got its line back. What is in sight then hasn't loaded, or may be old. */
const linesBack = shallowRef(0)
export const noteLineBack = () => void linesBack.value++

/** How often a page has sent something to the end after its user had left it. What is in sight then may not know of it. */
const lateChanges = shallowRef(0)
export const noteLateChange = () => void lateChanges.value++

/** Runs for the app as a whole when it comes to the foreground again, or its line is back. */
export const onAppShow = (handler: () => void) =>
  watch([inForeground, linesBack], ([isShown]) => isShown && handler())

/**
 * Each time the user sees the page: opened, uncovered, or the app back in the foreground. At midnight, after a refusal (which
 * the handler gets), when the line is back, and when the page that he has come from has sent its changes, too.
 */
export function onShow(handler: (refusal?: unknown) => void) {
  whileShown(handler, () => {})
  onRefusal(handler)
}

/** Each time the user is back from another page, but not from another app: for a form that a reload would empty. */
export function onReturn(handler: () => void) {
  const page = useStackPage()
  watch(topPage, top => top === page && handler(), { flush: 'post' })
}

/** Each time the user no longer sees the page, though it lives on. */
export function onHide(handler: () => void) {
  whileShown(() => {}, handler)
}

/** Whether the user sees the page. */
function useShown() {
  const page = useStackPage()
  const active = shallowRef(true) // false in a tab that the page keeps alive behind another one
  onActivated(() => (active.value = true))
  onDeactivated(() => (active.value = false))
  return computed(() => inForeground.value && topPage.value?.id === page.id && active.value)
}

function whileShown(show: () => void, hide: () => void) {
  const shown = useShown()
  onMounted(() => {
    if (shown.value) show()
    watch(
      [shown, day, linesBack, lateChanges],
      ([isShown], [wasShown]) => {
        if (isShown) show()
        else if (wasShown) hide()
      },
      { flush: 'post' },
    )
  })
}

/**
 * Asks again and again, from `start` until `stop` or the end of the page. The pause begins when a round is over,
 * and a round that fails is followed by the next. One that is due while nobody sees the page waits for the user.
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
/** The user pulls the page down. The sign of refreshing stays until the answer settles. */
export const onPullDownRefresh = (handler: () => unknown) => register(pullHandlersOf(useStackPage()), handler)

/**
 * After a server has refused what the page sent: somebody else may have taken that step before. Without a refusal, after
 * the user has given up a sheet whose answer got lost: the step may be taken.
 */
export const onRefusal = (handler: (refusal?: unknown) => unknown) =>
  register(useStackPage().refusalHandlers, handler)

export const bottomHandlersOf = perPage(() => new Set<() => void>())
export const onReachBottom = (handler: () => void) => register(bottomHandlersOf(useStackPage()), handler)

/** Before the user leaves by a back control or the back key. Answer true to stay. The last one is asked first. */
export const onBackPress = (handler: () => boolean | void) => register(useStackPage().backHandlers, handler)

/**
 * What a back control or the back key does on this page, once nothing typed can get lost: it opens the list, or ends the
 * editing. Where it answers false, the user goes back to the page below.
 *
 *     insteadOfBack(() => backTo('/marketing/crm/workLog/index'))
 */
export const insteadOfBack = (act: () => unknown) => register(useStackPage().waysBack, act)

/** The longest time between the two taps of a double tap, in milliseconds. Some phones don't count taps. */
export const doubleTap = { limit: 300 }
/** The longest distance between the two taps, in pixels. */
const longestWay = 20
/** Controls on which each quick tap counts, such as a stepper. */
const countingEach = '[data-each-tap]'

const none = { timeStamp: -Infinity, clientX: 0, clientY: 0 }
let last = none

/** The second half of a double tap does nothing. */
function stopSecondHalf(event: MouseEvent) {
  const { detail: count, timeStamp, clientX, clientY, target } = event
  if (!count) return // it comes from a key
  const passed = timeStamp - last.timeStamp // 0 where the browser repeats a label's tap for its input
  const isSoon = passed > 0 && (count > 1 || passed < doubleTap.limit)
  const isNear = Math.hypot(clientX - last.clientX, clientY - last.clientY) < longestWay
  if (isSoon && isNear && !(target as Element).closest(countingEach)) {
    event.preventDefault()
    event.stopImmediatePropagation()
  } else last = { timeStamp, clientX, clientY }
}

const controls = 'button, a, label, article, li, [role], [tabindex]'
const layers = '.van-popup, .van-overlay, .page'
/** The last tapped control of each page and popup. Weak, since an element would keep its closed page in memory. */
const lastControls = new WeakMap<Element, WeakRef<Element>>()
function noteControl({ target }: Event) {
  const control = (target as Element).closest(controls)
  const layer = control?.closest(layers)
  if (layer) lastControls.set(layer, new WeakRef(control!))
}
const lastOn = (layer: Element | null) => (layer ? lastControls.get(layer)?.deref() : undefined)
/** Whether the control was the last one tapped on its page or popup. Only this button shows that the page is sending. */
export const isLastTapped = (control: Element) => lastOn(control.closest(layers)) === control
/** The control of the visible page that has opened the sheet over it, if the page still has it. */
export function openerOfSheet() {
  const control = lastOn(document.querySelector('.page:not(.covered)'))
  return control?.isConnected ? control : undefined
}

/** A button keeps its width while a loading sign replaces its text. */
function keepWidth({ target }: Event) {
  const button = (target as Element).closest<HTMLElement>('.van-button:not(.van-button--loading)')
  button?.style.setProperty('--width', `${button.offsetWidth}px`)
}

/** Returns a function that removes the listeners. */
export function watchTaps() {
  const listeners = [stopSecondHalf, noteControl, keepWidth] as ((event: Event) => void)[]
  for (const listener of listeners) addEventListener('click', listener, true)
  return () => {
    for (const listener of listeners) removeEventListener('click', listener, true)
    last = none
  }
}

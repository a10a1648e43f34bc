import { outOfSight } from './popups'

const controls = 'button, a, label, article, li, [role], [tabindex]'

/** The longest time between the two taps of a double tap, in milliseconds. Some phones don't count taps. */
export const doubleTap = { limit: 300 }

const states = ['aria-expanded', 'aria-pressed', 'aria-checked']
const textOf = (control: Element) =>
  [
    control.getAttribute('aria-label') ?? control.textContent,
    ...states.map(state => control.getAttribute(state)),
  ].join()
/** How many buttons have this text. */
const countOf = (text: string) =>
  [...document.getElementsByTagName('button')].filter(one => textOf(one) === text).length

// Weak references, since an element would keep its closed page in memory.
let onPage: WeakRef<Element> | undefined
/** The last tapped control on a page itself, not in a popup: the one that opened the popup. */
export const lastOnPage = () => onPage?.deref()
/** The last tapped control of each page and popup. */
const lastOn = new WeakMap<Element, WeakRef<Element>>()
const layerOf = (control: Element) => control.closest('.van-popup, .van-overlay, .page') ?? document.body
/** Whether the control was the last one tapped in its page or popup. */
export const isLastTapped = (control: Element) => lastOn.get(layerOf(control))?.deref() === control

let secondTap: MouseEvent | undefined
/** Whether the current tap is the second one of a double tap. It sends nothing. */
export const isSecondTap = () => Boolean(secondTap?.eventPhase)

interface Tap {
  time: number
  x: number
  y: number
  control?: WeakRef<Element>
  text: string
  count: number
  /** Whether the tap has added a button with the same text, such as by adding a row. */
  adds?: boolean
}
const none: Tap = { time: -Infinity, x: 0, y: 0, text: '', count: 0 }
let last = none

/**
 * Stops the second tap of a double tap if it would hit something else than the first: another button at the same place, the
 * same one with a new state, or the button of the next row after the first tap has deleted one. A row is also added only
 * once.
 */
function stopSecondTap(event: MouseEvent) {
  const { detail: nth, timeStamp: time, clientX: x, clientY: y } = event
  const target = event.target as Element
  const control = target.closest(controls) ?? target
  const layer = layerOf(control)
  lastOn.set(layer, new WeakRef(control))
  if (layer.matches('.page')) onPage = new WeakRef(control)
  if (!nth) return // the tap came from a key
  const text = textOf(control)
  const since = time - last.time // a tap on a label is repeated for its input, at the same time
  const isSecond =
    since > 0 && (nth > 1 || since < doubleTap.limit) && Math.hypot(x - last.x, y - last.y) < 20
  const count = countOf(text)
  const isOther =
    control !== last.control?.deref() ||
    text !== last.text ||
    count < last.count ||
    (last.adds ?? count > last.count) || // a slow phone may handle both taps at once
    control.closest(outOfSight)
  secondTap = isSecond ? event : undefined
  if (isSecond && isOther) {
    event.preventDefault()
    event.stopImmediatePropagation()
    return
  }
  const tap: Tap = (last = { time, x, y, control: new WeakRef(control), text, count })
  setTimeout(() => (tap.adds = countOf(text) > count))
}

/** A button keeps its width while a loading sign replaces its text. */
function keepWidth({ target }: Event) {
  const button = (target as Element).closest<HTMLElement>('.van-button:not(.van-button--loading)')
  button?.style.setProperty('--width', `${button.offsetWidth}px`)
}

/** Returns a function that ends this. */
export function watchTaps() {
  addEventListener('click', keepWidth, true)
  addEventListener('click', stopSecondTap, true)
  return () => {
    removeEventListener('click', keepWidth, true)
    removeEventListener('click', stopSecondTap, true)
    last = none
  }
}

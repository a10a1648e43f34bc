import { outOfSight } from './popups'

const controls = 'button, a, label, article, li, [role], [tabindex]'

/** Taps that follow sooner, in milliseconds, are one double tap. Not every phone counts them itself. */
export const doubleTap = { limit: 300 }

const states = ['aria-expanded', 'aria-pressed', 'aria-checked']
const textOf = (control: Element) =>
  [
    control.getAttribute('aria-label') ?? control.textContent,
    ...states.map(state => control.getAttribute(state)),
  ].join()
/** So many buttons say the same. */
const namesakes = (text: string) =>
  [...document.getElementsByTagName('button')].filter(one => textOf(one) === text).length

// All are held weakly: each element leads to its whole page, which may have closed since.
let onPage: WeakRef<Element> | undefined
/** What was tapped last on a page itself: it has led to whatever lies over that now. */
export const lastOnPage = () => onPage?.deref()
/** By page, and by sheet or dialog over it. */
const lastOn = new WeakMap<Element, WeakRef<Element>>()
const layerOf = (control: Element) => control.closest('.van-popup, .van-overlay, .page') ?? document.body
/** Whether nothing else was tapped since on the same page, or in the same sheet. */
export const isLastTapped = (control: Element) => lastOn.get(layerOf(control))?.deref() === control

let second: MouseEvent | undefined
/** Whether a tap is being handled that the user has made twice by mistake. What it sends goes out only once. */
export const isSecondTap = () => Boolean(second?.eventPhase)

interface Tap {
  time: number
  x: number
  y: number
  control?: WeakRef<Element>
  text: string
  count: number
  /** Whether it has added a button like its own. It shows before any load can have added one. */
  adds?: boolean
}
const none: Tap = { time: -Infinity, x: 0, y: 0, text: '', count: 0 }
let last = none

/**
 * The second half of a double tap was meant for what the first has hit, and not for what has taken its place. Nor does
 * it undo what the first has ticked or unfolded, or do again what a sheet on its way out has done. Where the first has
 * deleted a row, its button may be the same one, but stand for the next row by now. Where it has added a row with such a
 * button, one is enough.
 */
function meet(event: MouseEvent) {
  const { detail: nth, timeStamp: time, clientX: x, clientY: y } = event
  const target = event.target as Element
  const control = target.closest(controls) ?? target
  const layer = layerOf(control)
  lastOn.set(layer, new WeakRef(control))
  if (layer.matches('.page')) onPage = new WeakRef(control)
  if (!nth) return // a key has done it
  const text = textOf(control)
  const since = time - last.time // a label's tap comes once more, at the same time, for its input
  const isSecond =
    since > 0 && (nth > 1 || since < doubleTap.limit) && Math.hypot(x - last.x, y - last.y) < 20
  const count = namesakes(text)
  const isOther =
    control !== last.control?.deref() ||
    text !== last.text ||
    count < last.count ||
    (last.adds ?? count > last.count) || // a busy phone hears both taps at once
    control.closest(outOfSight)
  second = isSecond ? event : undefined
  if (isSecond && isOther) {
    event.preventDefault()
    event.stopImmediatePropagation()
    return
  }
  const tap: Tap = (last = { time, x, y, control: new WeakRef(control), text, count })
  setTimeout(() => (tap.adds = namesakes(text) > count))
}

/** A button that shows that it is working, in place of its text, keeps its width. */
function keepWidth({ target }: Event) {
  const button = (target as Element).closest<HTMLElement>('.van-button:not(.van-button--loading)')
  button?.style.setProperty('--width', `${button.offsetWidth}px`)
}

/** Answers with the function that ends it, and forgets the last tap. */
export function watchTaps() {
  addEventListener('click', keepWidth, true)
  addEventListener('click', meet, true)
  return () => {
    removeEventListener('click', keepWidth, true)
    removeEventListener('click', meet, true)
    last = none
  }
}

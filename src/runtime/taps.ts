const controls = 'button, a, label, article, li, [role], [tabindex]'

/** Taps that follow sooner, in milliseconds, are one double tap. Not every phone counts them itself. */
export const doubleTap = { limit: 300 }

let last = { time: -Infinity, x: 0, y: 0, control: document.body as Element, name: '' }

/** The second half of a double tap was meant for what the first has hit, and not for what has taken its place. */
function meet(event: MouseEvent) {
  const { detail: nth, timeStamp: time, clientX: x, clientY: y } = event
  if (!nth) return // a key has done it
  const target = event.target as Element
  const control = target.closest(controls) ?? target
  const name = control.getAttribute('aria-label') ?? control.textContent
  const since = time - last.time // a label's tap comes once more, at the same time, for its input
  const isSecond =
    since > 0 && (nth > 1 || since < doubleTap.limit) && Math.hypot(x - last.x, y - last.y) < 20
  if (isSecond && (control !== last.control || name !== last.name)) {
    event.preventDefault()
    event.stopImmediatePropagation()
  } else last = { time, x, y, control, name }
}

export const watchTaps = () => addEventListener('click', meet, true)

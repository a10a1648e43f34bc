/** The share of its way that a glide has covered after the share `t` of its time. */
const getInertiaIntervalFactor = (t: number, k = 4) => (t <= 0 ? 0 : t >= 1 ? 1 : 1 - Math.exp(-k * t))

function getInertiaIntervalValue(t: number, from: number, to: number, k = 4) {
  const factor = getInertiaIntervalFactor(t, k)
  return factor * to + (1 - factor) * from
}

/** Glides from one value to another. Returns the timer, which the caller clears. */
export function startInertiaAnim(
  from: number,
  to: number,
  duration: number,
  callback: (value: number, finished: boolean) => void,
  k = 6,
) {
  const start = Date.now()
  return setInterval(() => {
    const t = (Date.now() - start) / duration
    callback(getInertiaIntervalValue(t, from, to, k), t >= 1)
  }, 20)
}

/** How far a drag of so many pixels glides on. */
export function glideDistance(dragged: number, milliseconds: number) {
  const speed = milliseconds > 0 ? dragged / milliseconds : 0
  return Math.abs(speed) > 0.1 ? speed * Math.abs(dragged / 10 + 200 * speed) * 2 : 0
}

/** These hear only fingers. */
const dragged = '.van-picker-column, .van-slider, .van-swipe, .van-swipe-cell'
type Finger = Pick<PointerEvent, 'clientX' | 'clientY'>
/** Tells them of a finger, or that it has gone. */
export const touch = (target: EventTarget, type: string, ...touches: Finger[]) =>
  target.dispatchEvent(Object.assign(new Event(type, { bubbles: true, cancelable: true }), { touches }))

/** Below it, a hand has only trembled during a click. */
const least = 5

/** A mouse turns the wheels of a date, and draws a row aside for its buttons, as a finger does. */
export function dragByMouse() {
  let held: PointerEvent | undefined
  let hasMoved = false
  const pass = (type: string, ...touches: Finger[]) => held?.target && touch(held.target, type, ...touches)

  addEventListener('pointerdown', event => {
    hasMoved = false
    const isLeft = event.pointerType === 'mouse' && event.button === 0
    held = isLeft && (event.target as Element).closest(dragged) ? event : undefined
    pass('touchstart', event)
  })
  addEventListener('pointermove', event => {
    hasMoved ||=
      held !== undefined && Math.hypot(event.clientX - held.clientX, event.clientY - held.clientY) > least
    if (hasMoved) pass('touchmove', event)
  })
  addEventListener('pointerup', () => {
    pass('touchend')
    held = undefined
  })
  // The browser would take a picture along.
  addEventListener('dragstart', event => held && event.preventDefault())
  function endDrag(event: MouseEvent) {
    if (hasMoved && event.detail) event.stopPropagation() // unlike a key's, it is no click
    hasMoved = false
  }
  addEventListener('click', endDrag, { capture: true })
}

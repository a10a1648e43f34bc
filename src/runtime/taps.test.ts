import { expect, onTestFinished, test, vi } from 'vitest'
import { watchTaps } from './taps'

watchTaps()

let timeStamp = 1e9
const tap = (control: Element, later: number, { detail = 1, clientX = 0 } = {}) => {
  const event = new MouseEvent('click', { detail, clientX, bubbles: true })
  control.dispatchEvent(Object.defineProperty(event, 'timeStamp', { value: (timeStamp += later) }))
}

test.each<[string, number, Parameters<typeof tap>[2], string, number]>([
  ['the second half of a double tap', 80, {}, '', 0],
  ['the slow second half of one that the phone has counted', 400, { detail: 2 }, '', 0],
  ['a later tap', 400, {}, '', 1],
  ['a tap elsewhere', 80, { clientX: 100 }, '', 1],
  ["a key's", 80, { detail: 0 }, '', 1],
  ["a label's tap that the browser repeats for its input", 0, {}, '', 1],
  ['a quick tap on a stepper', 80, {}, 'data-each-tap', 1],
])('%s counts or not', (_, later, how, attribute, count) => {
  const place = document.body.appendChild(document.createElement('div'))
  onTestFinished(() => place.remove())
  place.innerHTML = `<p ${attribute}><button>保存</button></p>`
  tap(place.querySelector('button')!, 5000)
  // The first tap has put another button in its place, for which the second isn't meant.
  place.querySelector('p')!.innerHTML = '<button>删除</button>'
  const heard = vi.fn()
  place.addEventListener('click', heard)
  tap(place.querySelector('button')!, later, how)
  expect(heard).toHaveBeenCalledTimes(count)
})

import { expect, onTestFinished, test, vi } from 'vitest'
import { isSecondTap, watchTaps } from './taps'

watchTaps()

let time = 1e9
/** A tap so many milliseconds after the last one. */
function tap(control: Element, later: number) {
  const event = new MouseEvent('click', { detail: 1, bubbles: true })
  Object.defineProperty(event, 'timeStamp', { value: (time += later) })
  control.dispatchEvent(event)
}

test.each([
  ['what has taken its place', '提交', '<button>删除</button>', ['提交']],
  ['what it says now', '编辑', '保存', ['编辑']],
  ['what it has unfolded', '筛选', 'aria-expanded=true', ['筛选']],
  ['what is on its way out', '呼叫', 'class=van-fade-leave-active', ['呼叫']],
  ['the same once more', '加一', '加一', ['加一', '加一']],
])('the second half of a double tap is not meant for %s', (_, name, next, heard) => {
  const place = document.createElement('div')
  document.body.append(place)
  onTestFinished(() => place.remove())
  const seen: string[] = []
  let isSecond = false
  place.innerHTML = `<button>${name}</button>`
  place.addEventListener('click', () => {
    seen.push(place.textContent)
    expect(isSecondTap()).toBe(isSecond)
    if (next.startsWith('<')) place.innerHTML = next
    else if (next.includes('='))
      place.firstElementChild!.setAttribute(...(next.split('=') as [string, string]))
    else place.firstElementChild!.textContent = next
  })

  tap(place.firstElementChild!, 5000)
  isSecond = true
  tap(place.firstElementChild!, 80)
  expect(seen).toEqual(heard)
  isSecond = false
  tap(place.firstElementChild!, 5000)
  expect(seen).toHaveLength(heard.length + 1)
})

const addRow = (list: Element) => list.append(list.firstElementChild!.cloneNode(true))

test.each([
  [
    'deletes one row, though the next one has taken over its button',
    (list: Element) => list.lastElementChild!.remove(),
    1,
  ],
  ['adds one row', addRow, 1],
  ['adds one row on a busy phone, which hears both taps at once', addRow, 1, 0],
  [
    'counts twice in a list whose next rows are coming',
    (list: Element) => void setTimeout(() => addRow(list), 20),
    2,
  ],
])('a double tap %s', async (_, change, count, pause = 40) => {
  const list = document.createElement('div')
  document.body.append(list)
  onTestFinished(() => list.remove())
  list.innerHTML = '<button>一</button>'.repeat(3)
  const heard = vi.fn(() => change(list))
  list.addEventListener('click', heard)
  tap(list.firstElementChild!, 5000)
  if (pause) await new Promise(resolve => setTimeout(resolve, pause))
  tap(list.firstElementChild!, 80)
  expect(heard).toHaveBeenCalledTimes(count)
})

import { expect, onTestFinished, test } from 'vitest'
import { doubleTap, isSecondTap, watchTaps } from './taps'

watchTaps()

const wait = (milliseconds: number) => new Promise(resolve => setTimeout(resolve, milliseconds))

test.each([
  ['what has taken its place', '提交', '<button>删除</button>', ['提交']],
  ['what it says now', '编辑', '保存', ['编辑']],
  ['what it has unfolded', '筛选', 'aria-expanded=true', ['筛选']],
  ['what is on its way out', '呼叫', 'class=van-fade-leave-active', ['呼叫']],
  ['the same once more', '加一', '加一', ['加一', '加一']],
])('the second half of a double tap is not meant for %s', async (_, name, next, heard) => {
  const place = document.createElement('div')
  document.body.append(place)
  onTestFinished(() => place.remove())
  const seen: string[] = []
  place.innerHTML = `<button>${name}</button>`
  place.addEventListener('click', () => {
    seen.push(place.textContent)
    expect(isSecondTap()).toBe(seen.length === 2 && doubleTap.limit > 0)
    if (next.startsWith('<')) place.innerHTML = next
    else if (next.includes('='))
      place.firstElementChild!.setAttribute(...(next.split('=') as [string, string]))
    else place.firstElementChild!.textContent = next
  })
  const tap = (detail = 1) =>
    place.firstElementChild!.dispatchEvent(new MouseEvent('click', { detail, bubbles: true }))

  await wait(5)
  doubleTap.limit = 0
  tap()
  await wait(5)
  doubleTap.limit = Infinity // a busy machine may need longer than a finger
  tap()
  expect(seen).toEqual(heard)
  doubleTap.limit = 0
  await wait(5)
  tap()
  expect(seen).toHaveLength(heard.length + 1)
  doubleTap.limit = 300
})

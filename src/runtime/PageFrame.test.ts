import { PullRefresh } from 'vant'
import { expect, test, vi } from 'vitest'
import { defineComponent } from 'vue'
import { lookElsewhere, mountPage, switchApps } from '@/testing/page'
import { onPullDownRefresh } from './lifecycle'
import { announceLoad } from './loads'

const Page = defineComponent({
  setup: () => onPullDownRefresh(() => {}),
  template: `
    <p id="page" />
    <div style="overflow-y: auto"><p id="list" /></div>
    <div class="van-popup"><p id="popup" /></div>`,
})

test.each([
  ['page', 0, true],
  ['list', 0, true],
  ['list', 30, false],
  ['popup', 0, false],
])('a finger on the %s, scrolled by %i, can pull the page: %s', async (place, scrolled, can) => {
  const page = await mountPage(Page)
  const touched = page.get(`#${place}`)
  touched.element.parentElement!.scrollTop = scrolled
  await touched.trigger('touchstart')
  expect(page.findComponent(PullRefresh).props('disabled')).toBe(!can)
})

test('what has failed to load is asked for again when the user is back, or pulls', async () => {
  const retry = vi.fn()
  const page = await mountPage(
    defineComponent(() => {
      announceLoad({ status: 'failed', retry })
      return () => null
    }),
  )
  await lookElsewhere(() => expect(retry).not.toHaveBeenCalled())
  expect(retry).toHaveBeenCalledTimes(1)

  await switchApps()
  expect(retry).toHaveBeenCalledTimes(2)
  page.findComponent(PullRefresh).vm.$emit('refresh')
  expect(retry).toHaveBeenCalledTimes(3)
})

test('pictures that are still on their way give way to the next page, and come when the user is back', async () => {
  const page = await mountPage(
    defineComponent({ template: '<img src="/there.jpg" /><img src="/awaited.jpg" />' }),
  )
  const pictures = page.findAll('img')
  const asked = () => pictures.map(one => one.attributes('src'))
  Object.defineProperty(pictures[1].element, 'complete', { value: false })
  await lookElsewhere(() => expect(asked()).toEqual(['/there.jpg', undefined]))
  expect(asked()).toEqual(['/there.jpg', '/awaited.jpg'])
  page.unmount()
  expect(asked()).toEqual(['/there.jpg', undefined])
})

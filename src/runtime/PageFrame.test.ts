import { PullRefresh } from 'vant'
import { expect, test } from 'vitest'
import { defineComponent } from 'vue'
import { mountPage } from '@/testing/page'
import { onPullDownRefresh } from './lifecycle'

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

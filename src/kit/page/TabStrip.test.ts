import { expect, it } from 'vitest'
import { defineComponent, h, nextTick, ref } from 'vue'
import { mountPage } from '@/testing/page'
import TabStrip from './TabStrip.vue'

it('with a value, the tab that has it is chosen, wherever it stands', async () => {
  const value = ref<number | string>()
  const items: { name: string; value?: number | string }[] = [
    { name: '全部' },
    { name: '草稿', value: 0 },
    { name: '已关闭', value: 7 },
  ]
  const props = () => ({ items, value: value.value, 'onUpdate:value': (one: any) => (value.value = one) })
  const page = await mountPage(defineComponent(() => () => h(TabStrip, props())))
  const chosen = () => page.get('[aria-selected=true]').text()
  expect(chosen()).toBe('全部')
  await page.findAll('[role=tab]')[1].trigger('click')
  expect([value.value, chosen()]).toEqual([0, '草稿'])
  value.value = '7'
  await nextTick()
  expect(chosen()).toBe('已关闭')
  await page.get('[role=tab]').trigger('click')
  expect(value.value).toBeUndefined()
})

it('under a strip at the top, another tab begins at its beginning', async () => {
  const items = [{ name: '画像详情' }, { name: '目标结果汇总' }]
  const page = await mountPage(() => h('div', { class: 'page-top' }, h(TabStrip, { items })))
  const scroller = page.get('.page-scroll').element
  const tapAt = async (index: number) => {
    scroller.scrollTop = 300
    await page.findAll('[role=tab]')[index].trigger('click')
    return scroller.scrollTop
  }
  expect([await tapAt(0), await tapAt(1)]).toEqual([300, 0])
})

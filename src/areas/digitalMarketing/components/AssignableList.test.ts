import { flushPromises } from '@vue/test-utils'
import { expect, it } from 'vitest'
import { defineComponent, h, reactive } from 'vue'
import { mountPage } from '@/testing/page'
import AssignableList from './AssignableList.vue'

const leadOf = (id: string) => ({ id, name: `客户${id}`, phone: '13900000000' })

it('keeps the leads that were marked when another one comes, but not "全选"', async () => {
  const list = reactive({ rows: [leadOf('1'), leadOf('2')], total: 2, status: 'nomore' })
  const whole = async () => ({ list: list.rows })
  const common = { list: list as never, whole, card: () => ({}), empty: '', endAfter: 0 }
  const page = await mountPage(defineComponent(() => () => h(AssignableList, common)))
  const tick = async (name: string) => {
    const box = page
      .findAll('[role=checkbox]')
      .find(one => (one.attributes('aria-label') ?? one.text()) === name)
    await box!.trigger('click')
    await flushPromises()
  }
  const comes = async (id: string) => {
    list.rows.unshift(leadOf(id))
    list.total++
    await flushPromises()
  }

  await tick('客户2')
  await comes('3')
  expect(page.text()).toContain('已选 1 条')
  await tick('全选')
  expect(page.text()).toContain('已选 3 条')
  await comes('4')
  expect(page.text()).toContain('已选 0 条')
})
